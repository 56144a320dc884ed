#pragma once

#include "platform/facade/facade.h"

namespace game {

class EventsDataProxy;

/// The rating event's talk with the server. Points stay due until the server has confirmed them, and only one
/// report is on its way at a time, so that none is lost and none counts twice.
class EventReporter final : public platform::Object {
public:
    explicit EventReporter(EventsDataProxy& events) : events_(&events) {}

    void fetchEvent();
    void refreshBots();
    /// Shows the points counted so far, and these on top, and tells the server what it does not know.
    void report(int morePoints = 0);
    /// Reports the last points, then asks for the result.
    void finish();

private:
    void onReported(const platform::Value& answer);
    void onReportLost();
    void askForResult();
    void onResult(const platform::Value& answer);

    platform::Weak<EventsDataProxy> events_;
    bool reporting_ = false;
    int reportedUpTo_ = 0;
    bool finishWaits_ = false;
};

// On the notifications of `EventsDataProxy`.
struct SendEventDataProgressCommand final : platform::SimpleCommand {
    void execute(const platform::Notification& notification) override;
};
struct SendEventFinishCommand final : platform::SimpleCommand {
    void execute(const platform::Notification& notification) override;
};
struct CacheGetEventInfoCommand final : platform::SimpleCommand {
    void execute(const platform::Notification& notification) override;
};
struct SendEventUpdateBotsCommand final : platform::SimpleCommand {
    void execute(const platform::Notification& notification) override;
};

}  // namespace game

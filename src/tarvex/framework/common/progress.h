#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/app/timers.h"
#include "platform/core/callback.h"
#include "platform/core/place.h"
#include "platform/facade/notification.h"

namespace tarvex {

class Progress;

/// What a finished operation hands to its listeners. It exists only during their call.
class Result {
public:
    Result(const Result&) = delete;
    Result& operator=(const Result&) = delete;

    const platform::Body& data() const { return data_; }
    const platform::Body& userData() const { return userData_; }
    /// The data of the handle's children by their descriptions.
    const std::map<std::string, platform::Body, std::less<>>& resultsList() const { return resultsList_; }

private:
    friend class Progress;
    Result() = default;
    platform::Body data_;
    platform::Body userData_;
    std::map<std::string, platform::Body, std::less<>> resultsList_;
};

/// The handle by which an asynchronous operation reports its end. The caller makes it, says what is to happen
/// then, and hands it over; whoever does the work holds it and finishes it, once.
///
/// A handle with children shows the weighted mean of their times and ends with the last of them, unless it is
/// held open: `setFinishWithChildren(false)`, start the children, `setFinishWithChildren(true)`.
///
/// Where an answer will never come, `fail` ends the handle: listeners stay silent, parents count it as done.
/// A handle that everybody has let go of fails by itself.
class Progress final : public platform::Object {
public:
    using ReadyListener = platform::Callback<const Result&>;
    using VarianceListener = platform::Callback<double>;
    static constexpr std::string_view noDescription = "Без описания";

    explicit Progress(std::string_view description = noDescription);
    ~Progress() override;
    static platform::Ref<Progress> get(ReadyListener onReady = {}, platform::Body userData = {},
                                       std::string_view description = {});

    /// Given to the ready listeners.
    platform::Body userData;

    void addReadyListener(const ReadyListener& listener);
    void addProgressVarianceListener(const VarianceListener& listener);
    /// Sends the notification at the end, after all listeners.
    void addCompleteNotification(std::string_view name, platform::Body body = {});

    /// Attaches a child, a new one when none is given, and returns it.
    platform::Ref<Progress> concat(platform::Ref<Progress> child = {}, double weight = 1);
    /// Takes over the other's ready listeners, parents and children. The other is not used afterwards.
    void merge(Progress& other);

    void finishProcess(platform::Body resultData = {});
    void fail(std::string_view reason);
    /// Replaces what `finishProcess` is given.
    void forceResultData(platform::Body data);

    double time() const;
    void setTime(double time);
    bool finishWithChildren() const { return finishWithChildren_; }
    void setFinishWithChildren(bool on, platform::Place where = platform::Place::here());

    /// Finished, failed or merged: the handle takes nothing any more.
    bool inPool() const { return state_ == State::done; }
    int id() const { return id_; }
    const std::string& description() const { return description_; }

    /// Fails the handles that were let go of since the last call; the main loop does so once a step.
    static void failDropped();

private:
    enum class State { running, finishing, done };
    struct Child {
        int id;
        double weight;
        Progress* running;  // null once it is done; the child itself clears it
    };
    struct Merged {
        ReadyListener listener;
        platform::Body userData;
    };
    struct Notification {
        std::string name;
        platform::Body body;
    };

    void check() const;
    void recomputeTime();
    void tellParents(const platform::Body& data);
    void childFinished(const std::string& description, const platform::Body& data);
    void childGone(int id);
    bool hasChild(int id) const;
    void warnOfHoldingOpen(const platform::Place& where);
    void end();

    int id_;
    std::string description_;
    State state_ = State::running;
    double time_ = 0;
    bool finishWithChildren_ = true;
    int childrenCount_ = 0;
    std::vector<Child> children_;
    std::vector<platform::Ref<Progress>> parents_;
    platform::ListenerList<const Result&> ready_;
    platform::ListenerList<double> variance_;
    std::vector<Merged> merged_;
    std::vector<Notification> notifications_;
    std::map<std::string, platform::Body, std::less<>> resultsList_;
    platform::Body forcedData_;
    platform::Timers::Id openCheck_ = 0;
};

}  // namespace tarvex

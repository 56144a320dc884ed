#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>

#include "platform/core/callback.h"

namespace platform {

/// Where a real service would show a page of its own, a stand-in shows a sheet.
struct PracticeSheet {
    enum class Kind { purchase, video, login, invitation, share, letter, otherGame };

    Kind kind;
    /// The words of an invitation or a post.
    std::string subject{};
    /// Of a purchase.
    double price = 0;
};

/// Shows the sheets of all stand-ins, one at a time. Their look and words are the game's.
class PracticeSheets final : public Object {
public:
    /// Whether the player has agreed, or has seen the video to its end.
    using Outcome = Callback<bool>;
    using Presenter = Callback<const PracticeSheet&, Outcome>;

    explicit PracticeSheets(Presenter presenter) : presenter_(std::move(presenter)) {}

    /// The outcome is told once, in a later step.
    void show(PracticeSheet sheet, Outcome outcome);

    /// Where this gives an outcome, the sheet is not shown. For tests.
    static inline std::function<std::optional<bool>(const PracticeSheet&)> preset;
    /// A real service lets the player wait for its page. For tests.
    static inline double comesAfterMs = 0;

private:
    struct Waiting {
        PracticeSheet sheet;
        Outcome outcome;
    };
    void showFirstLater();
    void showFirst();
    void onOutcome(bool agreed);

    Presenter presenter_;
    std::deque<Waiting> waiting_;
};

}  // namespace platform

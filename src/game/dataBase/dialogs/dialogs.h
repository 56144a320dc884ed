#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "platform/app/timers.h"
#include "platform/core/geometry.h"

namespace game {

struct DialogConditionType {
    /// That level is the open one.
    static constexpr std::string_view BEFORE_LEVEL = "beforeLevel";
    /// That level has just been passed.
    static constexpr std::string_view AFTER_LEVEL = "afterLevel";
};

/// A scene of the story: two speakers, a line each. Its topic is also a step of the tutorial, which remembers
/// that it has been seen.
struct DialogData {
    // It waits until no window is visible, and the first also holds new ones back. Any other word: it does
    // not.
    static constexpr std::string_view WINDOWS_BREAK = "break";
    static constexpr std::string_view WINDOWS_AFTER = "after";

    struct Speaker {
        std::string urn;
        platform::Matrix transform;
    };

    std::string topic;
    /// The notification at which its condition is tested.
    std::string event;
    std::string conditionType;
    std::string condition;
    Speaker leftSpeaker;
    Speaker rightSpeaker;
    std::vector<std::string> kits;
    std::string windows;
    bool shown = false;
};

/// One line of a mini dialog, of "hero" or "raven".
struct Replica {
    std::string speaker;
    std::string textAlias;
};
using MiniDialogData = std::vector<Replica>;

/// What the birds say: the scenes of the story, and the small talk on the map.
class DialogsProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads the first "dialog" that comes.
    void updateData(const platform::Value& data);

    /// Opens the first scene that is due at this event, unless one is on the screen.
    void checkEvent(std::string_view event);
    /// After how long a scene ends by itself. Without a time it stays until it is tapped.
    std::optional<int> secondsToEnd() const { return secondsToEnd_; }

    int minDialogsCount() const { return static_cast<int>(miniDialogs_.size()); }
    /// They take turns, also from one run to the next. Empty when there are none.
    MiniDialogData getNextMiniDialog();

private:
    bool isDue(const DialogData& dialog) const;
    bool isLatest(const DialogData& dialog) const;
    void saveStep();

    std::vector<DialogData> dialogs_;
    bool blockRead_ = false;
    std::optional<int> secondsToEnd_;
    std::vector<MiniDialogData> miniDialogs_;
    int step_ = 0;
    platform::Timers::Id pendingSave_ = 0;
};

}  // namespace game

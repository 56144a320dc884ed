#include "game/views/map/mini_dialogs.h"

#include <algorithm>

#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/texts.h"

namespace game {

using platform::DisplayObject;
using platform::make;
using platform::Rect;
using Side = DialogCloud::Side;

namespace {

constexpr double nextLineMs = 3000, askAgainMs = 100, fadeAfterSeconds = 4, fadeSeconds = 1.5;
constexpr double ravenIsGoneBeyondX = 1000;
constexpr Rect stageArea{0, 0, stageSize.x, stageSize.y};

/// Where a cloud may stand: a point of the speaker's bounds, in parts of them, and how it hangs there.
struct Perch {
    platform::Point at;
    Side side;
    Side direction;
    double midOffset;
};
constexpr Perch perches[]{
    {{0.5, 0}, Side::bottom, Side::right, 0},  // overhead leaves no doubt who speaks
    {{1, 0}, Side::left, Side::bottom, 1},    {{1, 0.5}, Side::left, Side::bottom, 0},
    {{1, 1}, Side::left, Side::top, -1},      {{0.5, 1}, Side::top, Side::left, 0},
    {{0, 1}, Side::right, Side::top, 1},      {{0, 0.5}, Side::right, Side::bottom, 0},
};

double areaOf(const Rect& rect) { return rect.width * rect.height; }

}  // namespace

void MiniDialogs::startMiniDialog() {
    if (!std::exchange(started_, true)) whenFree(&MiniDialogs::begin);
}

/// Nobody chats under a window, or while the map moves to a lesson. It asks a moment later, because the end
/// of one such thing is often the beginning of the next.
void MiniDialogs::whenFree(void (MiniDialogs::*action)()) {
    platform::Timers::after(askAgainMs,
                            {this, [this, action] { isStageFree() ? (this->*action)() : whenFree(action); }});
}

void MiniDialogs::begin() {
    choose();
    if (lines_.empty() || !isUp<LobbyGUI>()) return;
    send(GameNotifications::FILL_LOBBY_GUI_ELEMENTS,
         make<FillLobbyGUIElementsVO>(dontCover_, tarvex::Progress::get({this, &MiniDialogs::sayNext})));
}

DisplayObject* MiniDialogs::speaker(std::string_view name) const {
    for (const auto& child : map_->children()) {
        if (child->name() == name && child->x() <= ravenIsGoneBeyondX) return child.get();
    }
    return nullptr;
}

void MiniDialogs::choose() {
    DialogsProxy& dialogs = proxy<DialogsProxy>();
    for (int tries = dialogs.minDialogsCount(); tries > 0 && lines_.empty(); --tries) {
        const MiniDialogData drawn = dialogs.getNextMiniDialog();
        if (std::ranges::all_of(drawn, [this](const Replica& line) { return speaker(line.speaker); }))
            lines_.assign(drawn.begin(), drawn.end());
    }
}

void MiniDialogs::sayNext() {
    if (lines_.empty()) return;
    const Replica line = lines_.front();
    lines_.pop_front();
    cloud_ = make<DialogCloud>(
        line.speaker == "raven" ? DialogCloud::RED : DialogCloud::BLUE,
        DialogCloud::Options{.maxWidth = 240, .symbolsPerSecond = 1000},
        platform::Callback<DialogCloud&>{this, [this, line](DialogCloud& cloud) { place(cloud, line); }});
}

void MiniDialogs::place(DialogCloud& cloud, const Replica& line) {
    const DisplayObject* const talker = speaker(line.speaker);
    if (!talker) return;
    cloud.setName("cloud_" + std::to_string(lines_.size()));
    cloud.setText(localized(line.textAlias));
    map_->addChild(&cloud);

    const Rect bird = talker->bounds();
    const auto hang = [&](const Perch& perch) {
        cloud.setPosition({bird.x + perch.at.x * bird.width, bird.y + perch.at.y * bird.height});
        cloud.options.pointerSide = perch.side;
        cloud.options.pointerDirection = perch.direction;
        cloud.options.pointerMidOffset = perch.midOffset;
        cloud.update();
        return overlapOf(cloud, *talker);
    };
    hang(*std::ranges::min_element(perches, {}, hang));
    dontCover_->emplace_back(&cloud);

    cloud.setScale(0.4);
    platform::Tween::to(&cloud, 0.2, {{"scale", 1}});
    platform::Tween::to(&cloud, fadeSeconds, {{"alpha", 0}})
        ->delay(fadeAfterSeconds)
        ->onComplete({&cloud, [&cloud] { cloud.removeFromParent(true); }});
    platform::Timers::after(nextLineMs - askAgainMs, {this, [this] { whenFree(&MiniDialogs::sayNext); }});
}

/// The largest piece of it that covers something, or that is off the stage.
double MiniDialogs::overlapOf(const DialogCloud& cloud, const DisplayObject& talker) const {
    constexpr double unreadable = 4;  // times as bad as hiding something for a moment
    const Rect own = cloud.getBounds(nullptr);
    double worst = unreadable * std::round(areaOf(own) - areaOf(own.intersection(stageArea)));
    const auto mind = [&](const DisplayObject* other) {
        if (other && other != &talker && other->stage() && other->visible())
            worst = std::max(worst, areaOf(own.intersection(other->getBounds(nullptr))));
    };
    for (const auto& other : *dontCover_) mind(other.get());
    for (const char* name : {"hero", "raven", "player"}) mind(speaker(name));
    const Rect onMap = cloud.getBounds(map_.get());
    for (const Rect& sight : sights_) worst = std::max(worst, areaOf(onMap.intersection(sight)));
    return worst;
}

}  // namespace game

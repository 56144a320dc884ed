#include "game/views/map/mini_dialogs.h"

#include <algorithm>

#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/views/lobby/lobby_gui.h"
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

constexpr double pauseMs = 2900, fadeAfterSeconds = 4, fadeSeconds = 1.5;
constexpr double landWidth = 1000;  // whoever is not on this map waits beside it

/// Where a cloud may stand: a point of the speaker's bounds, in parts of them, and how it hangs there.
struct Perch {
    double width;  // at most
    platform::Point at;
    Side side;
    double midOffset;
};

/// All round the speaker, in wide lines and in narrower ones. The first is the best: overhead leaves no doubt
/// who speaks.
std::vector<Perch> allPerches() {
    std::vector<Perch> perches;
    for (const double width : {240, 170, 140}) {
        for (const Side side : {Side::bottom, Side::left, Side::right, Side::top}) {
            const bool across = side == Side::top || side == Side::bottom;
            const double edge = side == Side::left || side == Side::top ? 1 : 0;
            for (const double along : {0.5, 0.2, 0.8}) {
                const platform::Point at =
                    across ? platform::Point{along, edge} : platform::Point{edge, along};
                for (const double midOffset : {0.0, 0.5, -0.5, 1.0, -1.0})
                    perches.push_back({width, at, side, midOffset});
            }
        }
    }
    return perches;
}

/// The way that the pointer's tip bends: towards the speaker.
Side bendOf(const Perch& perch) {
    if (perch.side == Side::bottom) return Side::right;
    if (perch.side == Side::top) return Side::left;
    return perch.midOffset < 0 ? Side::top : Side::bottom;
}

bool breaksWords(const DialogCloud& cloud, const std::string& text) {
    std::string lines;
    for (const std::string& line : cloud.lines()) lines += (lines.empty() ? "" : " ") + line;
    return lines != text;
}

/// In as few lines as the width allows, and those as short as whole words let them be: none stands alone.
void write(DialogCloud& cloud, const std::string& text, double width) {
    constexpr double step = 8;
    const auto linesAt = [&](double wide) {
        cloud.options.maxWidth = wide;
        cloud.setText(text);
        return cloud.lines().size();
    };
    const std::size_t least = linesAt(width);
    while (width > step && linesAt(width - step) == least && !breaksWords(cloud, text)) width -= step;
    linesAt(width);
}

void fadeAway(DisplayObject& cloud, double seconds, double delay = 0) {
    platform::Tween::to(&cloud, seconds, {{"alpha", 0}})
        ->delay(delay)
        ->onComplete({&cloud, [&cloud] { cloud.removeFromParent(true); }});
}

}  // namespace

void MiniDialogs::startMiniDialog() {
    if (!std::exchange(started_, true)) whenStageRests({this, &MiniDialogs::begin});
}

void MiniDialogs::begin() {
    choose();
    if (isUp<LobbyGUI>()) sayNext();
}

DisplayObject* MiniDialogs::speaker(std::string_view name) const {
    for (const auto& child : map_->children()) {
        if (child->name() == name && child->x() >= 0 && child->x() <= landWidth) return child.get();
    }
    return nullptr;
}

/// What one says alone is about the time when everything is won.
void MiniDialogs::choose() {
    const LevelData* const reached = world().lastUnlockedLevel();
    const bool allWon = reached && reached->isPassed() && !reached->next();
    DialogsProxy& dialogs = proxy<DialogsProxy>();
    for (int tries = dialogs.minDialogsCount(); tries > 0 && lines_.empty(); --tries) {
        const MiniDialogData drawn = dialogs.getNextMiniDialog();
        const auto isHere = [this](const Replica& line) { return speaker(line.speaker); };
        if ((drawn.size() > 1 || allWon) && std::ranges::all_of(drawn, isHere))
            lines_.assign(drawn.begin(), drawn.end());
    }
}

void MiniDialogs::sayNext() {
    if (lines_.empty()) return;
    const Replica line = lines_.front();
    lines_.pop_front();
    cloud_ = make<DialogCloud>(
        line.speaker == "raven" ? DialogCloud::RED : DialogCloud::BLUE,
        DialogCloud::Options{.symbolsPerSecond = 1000},
        platform::Callback<DialogCloud&>{this, [this, line](DialogCloud& cloud) { place(cloud, line); }});
}

void MiniDialogs::place(DialogCloud& cloud, const Replica& line) {
    const DisplayObject* const talker = speaker(line.speaker);
    if (!talker) return;
    cloud.setName("cloud_" + std::to_string(lines_.size()));
    map_->addChild(&cloud);
    hang(cloud, localized(line.textAlias), talker->bounds());
    makeRoomFor(cloud);
    said_.emplace_back(&cloud);

    cloud.setScale(0.4);
    platform::Tween::to(&cloud, 0.2, {{"scale", 1}});
    fadeAway(cloud, fadeSeconds, fadeAfterSeconds);
    platform::Timers::after(pauseMs, {this, [this] { whenStageRests({this, &MiniDialogs::sayNext}); }});
}

/// Where it hides least, and can be read.
void MiniDialogs::hang(DialogCloud& cloud, const std::string& text, const Rect& bird) const {
    // He is about to tap one of them, and the others have a face or a count: worse than hiding a marker.
    constexpr double unwanted = 10, aBrokenWord = 1e6, aPlaceFurther = 10;
    // What the edge of the stage would cut moves towards the speaker, as long as the pointer still meets him.
    constexpr double furthestAside = 28;
    Sights faces = birdsOver(*map_);
    std::ranges::copy(neverHidden_, std::back_inserter(faces));
    Sights others = sights_;
    for (const auto& said : said_) {
        if (said->stage()) others.push_back(said->getBounds(map_.get()));
    }
    const RoomForWords room(*map_, std::move(others));
    double width = 0;
    hangBest(allPerches(), aPlaceFurther, [&](const Perch& perch) {
        if (std::exchange(width, perch.width) != perch.width) write(cloud, text, width);
        cloud.setPosition({bird.x + perch.at.x * bird.width, bird.y + perch.at.y * bird.height});
        cloud.options.pointerSide = perch.side;
        cloud.options.pointerDirection = bendOf(perch);
        cloud.options.pointerMidOffset = perch.midOffset;
        cloud.update();
        const double aside = room.wayOntoStage(cloud.getBounds(map_.get()));
        cloud.setX(cloud.x() + std::clamp(aside, -furthestAside, furthestAside));
        const Rect words = cloud.getBounds(map_.get());
        return room.lossAt(words) + unwanted * hiddenBy(words, {}, faces) +
               (breaksWords(cloud, text) ? aBrokenWord : 0);
    });
}

/// What was said before goes early where the answer would stand upon it.
void MiniDialogs::makeRoomFor(const DialogCloud& answer) const {
    constexpr double seconds = 0.2;
    const Rect place = answer.getBounds(map_.get());
    for (const auto& other : said_) {
        if (!other->stage() || !place.intersects(other->getBounds(map_.get()))) continue;
        platform::Tween::killAllOf(other.get());
        fadeAway(*other, seconds);
    }
}

}  // namespace game

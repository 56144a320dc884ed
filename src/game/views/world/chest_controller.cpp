/*
 * Dresses an episode's chest by the stars the player has, and hides it when the chest data says it
 * is not to be seen or has been opened. The constructor calls refresh(), which sets the visibility
 * at each call but dresses the chest once, as soon as its data is found. It then has either a hint
 * and a rattle, or a tap that opens the reward window.
 */
#include "game/views/world/chest_controller.h"

#include "game/dataBase/chests/chests.h"
#include "game/proxies.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/chests/chest_reward_window.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;

namespace {

constexpr double rattleEveryMs = 10000;
constexpr double clipFps = 30;

const ChestProxy& chests() { return proxy<ChestProxy>(); }

}  // namespace

ChestController::ChestController(Composition2D& chest, std::string episodeAlias, int countStars)
    : chest_(&chest), episodeAlias_(std::move(episodeAlias)), countStars_(countStars) {
    refresh();
}

const ChestData* ChestController::data() const { return chests().getChestByEpisodeAlias(episodeAlias_); }

// While data() finds nothing, dressed_ stays false, so a later call can still dress the chest.
void ChestController::refresh() {
    chest_->setVisible(chests().checkVisible(episodeAlias_) && !chests().isOpened(episodeAlias_));
    // The stars do not change while a screen stands, so a chest is shut or open for good.
    if (!data() || std::exchange(dressed_, true)) return;
    chest_->child<tarvex::Text2D>("textPanel.txt").setText(fractionText(countStars_, data()->starsNeed));
    // Reaching the number is enough: of 20 stars needed, 20 open it and 19 do not.
    if (countStars_ < data()->starsNeed) {
        showClosed();
    } else {
        showOpen();
    }
}

void ChestController::showClosed() {
    chest_->child<Composition2D>("mcChest").gotoLabel("close");
    // Comes before dataText(), which looks this component up and does nothing when there is none,
    // as on an open chest.
    chest_->addComponent<HintComponent>();
    dataText();
    platform::Timers::every(rattleEveryMs, {this, &ChestController::rattle});
}

void ChestController::rattle() { playOnce(chest_->child<Composition2D>("mcChest.close"), clipFps); }

void ChestController::showOpen() {
    chest_->child<Composition2D>("mcChest").gotoLabel("open");
    playOnce(chest_->child<Composition2D>("mcChest.open"), clipFps);
    chest_->addComponent<TapComponent>(
        platform::Callback<>{this, [this] { openWindow<ChestRewardMediator>(episodeAlias_); }});
}

void ChestController::dataText() {
    auto* hint = chest_->getComponent<HintComponent>();
    if (hint && data()) hint->setText(localized("chest_tooltip", {data()->starsNeed}));
}

}  // namespace game

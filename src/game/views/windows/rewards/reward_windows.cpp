/*
 * Shows rewards as a row or as one large prize, and greets on the birthday. The windows keep what
 * their constructors get and draw it in fill(). FiveRewardsMediator and GoodJobMediator also hold
 * Prizes, which they send flying from leaving(), while their parts still stand to give the
 * starting points. GameRewardMediator only shows its row.
 */
#include "game/views/windows/rewards/reward_windows.h"

#include <algorithm>

#include "game/screens.h"
#include "game/views/prizes.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

namespace {

/// "coins_03" of "kits/….kit/kit$ui$coins$coins_03", "spiral_bubble" of "compositions/spiral_bubble.json".
std::string lastWordOf(std::string_view link) {
    // Without a separator the search gives npos, and adding 1 wraps to 0, so the whole link stays.
    // In "compositions/spiral_bubble.json" the slash is at 12, 13 characters go, and the rest is
    // cut at its first dot.
    link.remove_prefix(link.find_last_of("/$") + 1);
    return std::string(link.substr(0, link.find('.')));
}

}  // namespace

// ---- A row of rewards ----

RewardListWindow::RewardListWindow(std::string_view name, Products rewards)
    : GameWindow(name, Priority::PRIORITY_NORMAL), rewards_(std::move(rewards)) {
    backdrop = Backdrop::never;
    closingSound = false;
}

void RewardListWindow::fill() { showRewards(part("container"), rewards_); }

GameRewardMediator::GameRewardMediator(Products rewards) : RewardListWindow(NAME, std::move(rewards)) {
    ceremonious = true;
    openingSound = {};
}

FiveRewardsMediator::FiveRewardsMediator(Products rewards)
    : RewardListWindow(NAME, rewards), prizes_(platform::make<Prizes>(std::move(rewards))) {
    openingSound = {};
}

void FiveRewardsMediator::leaving() { prizes_->flyFrom(takeRewards(part("container"))); }

void screens::openRewardList(const Products& rewards) {
    // An empty list opens no window at all.
    if (!rewards.empty()) openWindow<GameRewardMediator>(rewards);
}

void screens::openSupportGift(const Products& rewards) {
    if (!rewards.empty()) openWindow<FiveRewardsMediator>(rewards);
}

// ---- One prize ----

GoodJobMediator::GoodJobMediator(std::string iconLink, std::string description, std::string title,
                                 platform::Ref<Prizes> prizes)
    : GameWindow(NAME, Priority::PRIORITY_HIGH),
      iconLink_(std::move(iconLink)),
      description_(std::move(description)),
      title_(std::move(title)),
      prizes_(std::move(prizes)) {
    openingSound = PRIZE_APPEARS;
}

GoodJobMediator::~GoodJobMediator() = default;

void GoodJobMediator::fill() {
    setText("txtTitle.txt", title_.empty() ? localized("window_fortune_get_reward_title") : title_);
    setText("txt.txtDescription", description_);

    // A small icon would blur at this size.
    if (const std::string great = lastWordOf(iconLink_); part("prizeBox").hasLabel(great)) {
        part("prizeBox").gotoLabel(great);
    } else {
        tarvex::Render::getView(iconLink_, {this, &GoodJobMediator::onIcon});
    }
}

void GoodJobMediator::leaving() {
    // Prizes are optional; without them the window just closes.
    if (prizes_) prizes_->flyFrom({part("prizeBox").localToGlobal({})});
}

void GoodJobMediator::onIcon(const tarvex::Result& result) {
    const auto icon = viewFrom(result);
    if (!icon) return;
    auto& place = part("prizeBox.booster");
    place.addChild(icon);
    // Measured after adding and before scaling, in the coordinates of the place, since the sums
    // below start from the unscaled size.
    const platform::Rect ink = icon->getBounds(&place);
    if (ink.width <= 0) return;
    // The longer side becomes 0.8 of the frame's width: with a frame of 200 and a picture of 100
    // by 50, the scale is 1.6.
    const double scale =
        0.8 * part<platform::DisplayObject>("prizeBox.frame").width() / std::max(ink.width, ink.height);
    icon->setScale(scale);
    // Brings the middle of the visible picture to the origin. If it starts at x 10 and is 100
    // wide, its middle is at 60, and a scale of 1.6 gives x -96.
    icon->setPosition({-(ink.x + ink.width / 2) * scale, -(ink.y + ink.height / 2) * scale});
}

// ---- The birthday ----

HappyBirthdayMediator::HappyBirthdayMediator() : GameWindow(NAME, Priority::PRIORITY_NORMAL) {
    openingSound = Sounds::SOUND_INGAME_APPTITLE;
}

}  // namespace game

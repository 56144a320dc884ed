/*
 * Turns products into icons and amounts on tiles and in reward rows, and fills progress grooves. A
 * row has one labelled panel for each number of rewards it can show, and the label is also the
 * panel's name. `showRewards` picks the label, and `takeRewards` later finds the same panel by it,
 * so the row must stay on that label in between.
 */
#include "game/views/widgets/reward_row.h"

#include <algorithm>

#include "game/views/widgets/product_icon.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Ref;
using tarvex::Composition2D;
using tarvex::Text2D;

std::string amountText(const IProduct& product) {
    const std::string type = product.type();
    // Here the count is a length of time, not a number of pieces.
    if (type == InfinityLifeProduct::TYPE || type == InfinityBalloonsProduct::TYPE)
        return minutesText(product.count());
    if (type == DiscountProduct::TYPE) return wholeTimeText(product.count());
    return 'x' + std::to_string(product.count());
}

void showIcon(Composition2D& place, const Ref<IProduct>& product) {
    // Each has a holder of its own, so that an icon that is still on its way goes with it.
    constexpr const char* name = "iconHolder";
    if (auto* former = place.getExemplarByName(name)) place.removeChild(former, true);
    const auto holder = platform::make<tarvex::Sprite2D>();
    holder->setName(name);
    place.addChild(holder);
    ProductIcon::getIcon(product, holder);
}

void showReward(Composition2D& tile, const Ref<IProduct>& reward) {
    showIcon(tile.child<Composition2D>("icon"), reward);
    tile.child<Text2D>("amount").setText(amountText(*reward));
}

void showRewards(Composition2D& row, const Products& rewards) {
    const auto panelFor = [](std::size_t count) { return "panel_" + std::to_string(count); };
    // The limit comes from the labels of the row: with panels up to 4, five rewards go down to
    // `panel_4`. An empty list stops at 0 at once, hides the row and logs nothing.
    std::size_t shown = rewards.size();
    while (shown > 0 && !row.hasLabel(panelFor(shown))) --shown;
    row.setVisible(shown > 0);
    if (shown < rewards.size())
        tarvex::log::errorWithoutStackTrace("Окно не предусмотрено более чем на 4 награды. Нет мест.");
    if (shown == 0) return;

    // The label comes first, so that the row stands at the panel that is then filled.
    row.gotoLabel(panelFor(shown));
    auto& panel = row.child<Composition2D>(panelFor(shown));
    for (std::size_t i = 0; i < shown; ++i) {
        showIcon(panel.child<Composition2D>("container_" + std::to_string(i)), rewards[i]);
        panel.child<Text2D>("boosterCount_" + std::to_string(i)).setText(amountText(*rewards[i]));
    }
}

std::vector<platform::Point> takeRewards(Composition2D& row) {
    std::vector<platform::Point> places;
    // A hidden row is one that `showRewards` found nothing for, so there is no panel to ask.
    if (!row.visible()) return places;
    auto& panel = row.child<Composition2D>(row.currentLabel());
    for (int i = 0;; ++i) {
        // Containers are numbered from 0 without gaps; the first one missing ends the list.
        auto* const place = panel.getExemplarByName("container_" + std::to_string(i));
        if (!place) return places;
        places.push_back(place->localToGlobal({}));
        place->setVisible(false);
    }
}

void showProgress(Composition2D& groove, int done, int total) {
    // A total of 0 or less brings `done` to 0, so the division below is not reached.
    done = std::clamp(done, 0, std::max(total, 0));
    const long long last = groove.totalFrames() - 1;
    // The least bit of progress shows, and only all of it fills the groove.
    const long long frame = done == 0 ? 0 : std::max(1LL, last * done / total);
    groove.goTo(static_cast<int>(frame));
    groove.forEachExemplar([&](platform::DisplayObject& child) {
        if (auto* text = dynamic_cast<Text2D*>(&child)) text->setText(fractionText(done, total));
    });
}

}  // namespace game

#include "game/views/lobby/news_icons.h"

#include "game/dataBase/tutorial/tutorial.h"
#include "game/proxies.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/news/news_window.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/components/tween_component.h"

namespace game {

NewsIcons::NewsIcons(LobbyGUI& gui) : LobbyPiece(gui) {}

namespace {

/// A letter that was read in an earlier run has been put away.
bool isPutAway(const NewsData& item) {
    const TutorialStepData* const step = proxy<TutorialProxy>().getStepData(item.alias);
    return step && !step->active && !item.isShowed;
}

}  // namespace

void NewsIcons::refresh() {
    for (const NewsData& item : proxy<NewsProxy>().fillNewsList()) {
        if (item.icoReference.empty() || !item.isPossible() || isPutAway(item) ||
            !icons_.try_emplace(item.alias).second)
            continue;
        if (!item.icoKitReference.empty()) kits_.hold({item.icoKitReference});
        const auto onIcon = [this, item](const tarvex::Result& loaded) { place(item, viewFrom(loaded)); };
        tarvex::Render::getView(item.icoReference, {this, onIcon});
    }
    arrange();
}

/// Over the maps each hangs where its letter says. On the planet the next continent is there: so they stand
/// in a row between offers and discount.
void NewsIcons::arrange() const {
    constexpr platform::Point first{464, 787};
    constexpr double pitch = 96;
    double row = 0;
    for (const auto& [alias, icon] : icons_) {
        if (!icon.view) continue;
        icon.view->setPosition(isOver(LobbyMode::planet) ? first - platform::Point{pitch * row++, 0}
                                                         : icon.overMaps);
    }
}

void NewsIcons::place(const NewsData& item, const platform::Ref<platform::DisplayObject>& icon) {
    auto* const owner = dynamic_cast<tarvex::IExtendable*>(icon.get());
    if (!owner) return;
    icon->setName(item.alias);
    icons_[item.alias] = {icon, item.icoPosition};
    arrange();
    add(icon);
    onTap(*icon, {this, [alias = item.alias] { openWindow<NewsMediator>(alias); }});
    if (auto* clip = dynamic_cast<tarvex::Composition2D*>(icon.get())) bringToLife(*clip);
    if (item.icoTweenConfigs.size() > 0) owner->addComponent<tarvex::TweenComponent>(item.icoTweenConfigs);
}

}  // namespace game

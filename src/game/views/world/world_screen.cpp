/*
 * Carries a screen from its registration through loading and building to its removal. Registration
 * opens a progress under which the derived class requests its views; when that completes, the
 * screen is built, the switch's handle is ended and opened() follows. The views that arrive are
 * kept as blueprints by link, from which makeView() makes a new copy at each call.
 */
#include "game/views/world/world_screen.h"

#include <utility>

#include "game/callers.h"
#include "game/lookup.h"
#include "game/screens.h"
#include "game/views/stage.h"
#include "game/views/widgets/living.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Progress;

WorldScreen::WorldScreen(std::string_view name, Ref<Progress> built, int layer)
    : name_(name), layer_(layer), built_(std::move(built)) {}

void WorldScreen::closeAll(std::initializer_list<const platform::Class*> but) {
    platform::View& mediators = platform::Facade::instance().view;
    for (const auto all = mediators.all(); const auto& each : all) {
        if (dynamic_cast<WorldScreen*>(each.get()) && !contains(but, &each->exactClass()))
            mediators.del(*each);
    }
}

void screens::closeMetaScreens() { WorldScreen::closeAll(); }

void WorldScreen::onRegister() {
    const auto loading = Progress::get({this, &WorldScreen::onLoaded}, {}, name_);
    const auto passOn = [this](double time) {
        constexpr double shareOfLoading = 0.9;  // the rest is the building
        // A loading time of 0.5 reaches the handle as 0.45. A handle that is back in its pool is
        // left alone.
        if (built_ && !built_->inPool()) built_->setTime(time * shareOfLoading);
    };
    loading->addProgressVarianceListener({this, passOn});
    // This small child stays open while load() makes its requests, and is finished even if load()
    // throws or asks for nothing, so that onLoaded() can still come.
    const Ref<Progress> asking = loading->concat({}, 0.01);
    platform::guarded(name_, [&] { load(*loading); });
    asking->finishProcess();
}

void WorldScreen::onLoaded() {
    const bool stands = platform::guarded(name_, [this] { build(); });
    tellBuilt();
    // Ending the handle runs the switch's code, which may have removed this screen; hence the
    // second test.
    if (stands && alive()) opened();
}

// The exchange leaves null behind, so dispose() does not end the same handle again.
void WorldScreen::tellBuilt() { endHandle(std::exchange(built_, nullptr)); }

void WorldScreen::requestView(const std::string& link, Progress& loading) {
    if (link.empty()) return;
    const auto keep = [this, link](const tarvex::Result& result) {
        // The result may come after requestView() has returned, so the link is captured by value.
        blueprints_[link] = result.data().object<tarvex::ViewDefinition>();
    };
    tarvex::Render::getView(link, {this, keep}, loading.concat());
}

Ref<Composition2D> WorldScreen::makeView(const std::string& link) const {
    tarvex::ViewDefinition* const blueprint = findIn(blueprints_, link);
    const Ref<Composition2D> made = blueprint ? blueprint->getNew<Composition2D>() : nullptr;
    if (!made) {
        tarvex::log::warning(name_, " has to do without \"", link, "\".");
        return make<Composition2D>();
    }
    bringToLife(*made);
    return made;
}

void WorldScreen::show(const Ref<platform::DisplayObject>& root) { showOnStage(root, name_, layer_); }

void WorldScreen::beforeRemoval() { takeOffStage(name_); }

void WorldScreen::dispose() {
    scripts->dispose();
    input.release();
    blueprints_.clear();
    // A screen that goes before it was built still ends its handle here.
    tellBuilt();
    Mediator::dispose();
}

}  // namespace game

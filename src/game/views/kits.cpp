/*
 * Counts the holders of each kit and makes graphics memory follow the counts. A `Kits` owns
 * guards, the proxy owns the switches they turn on, and freeing is one sweep over all links, run
 * after a load and after a release.
 */
#include "game/views/kits.h"

#include "game/views/content_names.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/textures_proxy.h"

namespace game {

using platform::Facade;
using tarvex::Progress;
using tarvex::Render;

void Kits::hold(const std::vector<std::string>& links, const platform::Callback<>& then) {
    KitsProxy* const kits = &KitsProxy::instance();

    // Their holder may have gone by the time that they are there.
    const auto onLoaded = [kits, then] {
        // Runs before the sweep, so that a kit it takes up again is not freed.
        then();
        kits->freeUnused();
    };
    const auto loaded = Progress::get({kits, onLoaded});
    const auto asking = loaded->concat();  // so that it also ends where nothing is missing
    for (const std::string& link : links) held_.push_back(kits->holders_[link].hold());
    for (const std::string& link : links) {
        if (!Render::isGroupActive(link)) Render::loadContentToGPU(link, {}, loaded->concat());
    }
    // Ended after the loop, so that a load that is done at once cannot end the whole early.
    asking->finishProcess();
}

void Kits::release() {
    if (held_.empty()) return;
    held_.clear();
    // `get` rather than `instance()`, so that a late release does not register a new proxy.
    if (auto* kits = Facade::instance().model.get<KitsProxy>()) kits->freeUnused();
}

KitsProxy& KitsProxy::instance() {
    auto& model = Facade::instance().model;
    if (!model.has<KitsProxy>()) model.reg<KitsProxy>();
    return *model.get<KitsProxy>();
}

void KitsProxy::holdShared() {
    instance().shared_.hold({Content::UI_COMMON, Content::UI_BACK_COMMON, Content::WINDOWS_FRONT_PANEL,
                             Content::WINDOWS_BACK_PANEL});
}

void KitsProxy::freeUnused() {
    const auto* textures = model().get<tarvex::TexturesProxy>();
    if (!textures) return;
    // Gathered first, because erasing inside the loop over `holders_` would break its iterator.
    std::vector<std::string> unused;
    for (const auto& [link, holders] : holders_) {
        // A kit still loading keeps its entry, and the sweep at the end of its load finds it.
        if (!holders.on() && Render::isGroupActive(link)) unused.push_back(link);
    }
    for (const std::string& link : unused) {
        holders_.erase(link);
        if (!textures->getUnionFor(link)) Render::clearContent(link);
    }
}

}  // namespace game

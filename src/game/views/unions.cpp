/*
 * Registers a named union of content links once and loads its kits to the graphics card, reporting
 * through a progress handle. `onRegister` has to read the settings before `loadUnion` can find a
 * list in them. `loadUnion` passes the joined links to `loadKits`, which needs no settings and so
 * can also be called by itself.
 */
#include "game/views/unions.h"

#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/missing_part.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::Ref;
using tarvex::Progress;
using tarvex::Render;

void UnitedGroupsMediator::onRegister() {
    settings_ = model().get<tarvex::AppProxy>()->getTypeConfig("unions");
}

void UnitedGroupsMediator::loadUnion(const std::string& name, const Ref<Progress>& progress,
                                     const std::vector<std::string>& extraLinks) const {
    if (!settings_.isObject()) tarvex::tellOfMissingPart("settings/unions.json");
    if (!settings_.has(name) && !Render::isUnionExists(name)) {
        throw platform::ThrowError("В конфигурации \"unions.json\" нет записи об объединении \"" + name +
                                   '"');
    }
    std::vector<std::string> links;
    for (const platform::Value& link : settings_[name].items()) links.push_back(link.asText());
    // The extra links go in backwards because `loadKits` walks the list from its end: with a, b in
    // the settings and x, y extra, the list is a, b, y, x and the loading order x, y, b, a.
    links.insert(links.end(), extraLinks.rbegin(), extraLinks.rend());
    loadKits(name, links, progress);
}

void UnitedGroupsMediator::loadKits(const std::string& name, const std::vector<std::string>& links,
                                    Ref<Progress> progress) {
    if (!progress) progress = Progress::get();
    // One child of our own keeps the handle open, and ends it where there is nothing to load.
    const Ref<Progress> asking = progress->concat({}, 0.01);
    if (!Render::isUnionExists(name)) {
        Render::registerUnion(name, links);
        for (auto link = links.rbegin(); link != links.rend(); ++link) {
            // Links in other formats are registered with the union but not loaded here.
            if (tarvex::LinkageFormat::isLibrary(*link))
                Render::loadContentToGPU(*link, {}, progress->concat());
        }
    }
    asking->finishProcess();
}

}  // namespace game

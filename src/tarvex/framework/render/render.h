#pragma once

#include <string>
#include <vector>

#include "platform/core/class.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// The one door to everything that is drawn. Each operation takes a listener, a handle of the caller's, or
/// both; what is asked for before the stage exists is done as soon as it does.
///
///     Render::getView("compositions/map.json", {this, &Map::onReady});
///     …
///     void Map::onReady(const Result& result) {
///         if (auto* map = result.data().object<ViewDefinition>()) layer->addChild(map->getNew());
///     }
///
/// Every request is answered. Where a picture cannot be had, the answer is a text or nothing at all: test it.
class Render {
public:
    using Receiver = Progress::ReadyListener;

    /// The blueprint of an item of a graphics library (which somebody loads with `loadContentToGPU`), of a
    /// picture, a composition or a particle effect. A picture goes into `contentGroup` when one is named.
    /// `factory` is for special cases: see `Factory`.
    static void getView(const std::string& link, const Receiver& receiver = {},
                        platform::Ref<Progress> progress = {}, const platform::Class* factory = nullptr,
                        const std::string& contentGroup = {});
    /// A whole graphics library. The answer is the `TexturesProxy`.
    static void loadContentToGPU(const std::string& libraryLink, const Receiver& receiver = {},
                                 platform::Ref<Progress> progress = {},
                                 const platform::Class* factory = nullptr);
    /// Answers with the group once it is on the GPU. Loads nothing.
    static void waitFor(const std::string& groupName, const Receiver& receiver = {},
                        platform::Ref<Progress> progress = {});
    /// These libraries will share their textures. Load each of them; the answer, the union's name, comes when
    /// all are there.
    static void registerUnion(const std::string& unionName, const std::vector<std::string>& groups,
                              const Receiver& receiver = {}, platform::Ref<Progress> progress = {});

    static int usersCountOf(const std::string& groupName);
    /// Frees the GPU. Views stay, and show their pictures again when the content is loaded again.
    static void clearContent(const std::string& groupName);
    static void clearUnion(const std::string& unionName);
    static bool isUnionExists(const std::string& unionName);
    static bool isGroupActive(const std::string& groupName);

private:
    friend class StageRenderMediator;
    static void callDeferred();
};

}  // namespace tarvex

/*
 * Brings a composition from its link to a finished answer. A whole blueprint in the library needs
 * just the check that its groups are active; otherwise the file's content is taken from the
 * request or loaded, sent to the build command, and the outcome passed on. Both ways end in
 * answer(), which ends `progress_`.
 */
#include "tarvex/framework/render/controller/composition_factory.h"

#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/compositions/compositions_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/sample.h"

namespace tarvex {

using platform::Facade;
using platform::Log;
using platform::make;
using platform::Ref;

void CompositionFactory::build(const FactoryVO& request) {
    link_ = request.urn;
    progress_ = request.progress ? request.progress : Progress::get();
    // Loading and building are children of this handle, and their end must not finish it before
    // answer() has the data.
    progress_->setFinishWithChildren(false);
    const auto& library = *Facade::instance().model.get<CompositionsProxy>();
    if (library.hasDefinition(link_)) {
        definition_ = library.getDefinition(link_);
        checkGraphics();
    } else if (request.content) {
        hand(request.content);
    } else {
        Sample::requestContent(link_, {this, &CompositionFactory::onLoaded}, progress_->concat());
    }
}

void CompositionFactory::onLoaded(const Result& result) { hand(result.data()); }

void CompositionFactory::hand(const platform::Body& content) {
    const platform::Value& data = loadedData(content);
    const Ref<Progress> built = progress_->concat();
    // Attached before sending, because the build may end within send().
    built->addReadyListener({this, &CompositionFactory::onBuilt});
    Facade::instance().send(RenderNotifications::BUILD_COMPOSITION,
                            make<BuildCompositionVO>(data.isSet() ? data : content.value(), built));
}

// An incomplete build leaves the file's content in place, since a later request has to read it
// again.
void CompositionFactory::onBuilt(const Result& result) {
    // A whole blueprint stands for the file, which takes many times its room.
    if (Facade::instance().model.get<CompositionsProxy>()->hasDefinition(link_)) Sample::clearContent(link_);
    answer(result.data());
}

void CompositionFactory::checkGraphics() {
    auto& textures = *Facade::instance().model.get<TexturesProxy>();
    // The method is called again through `waiting` until one pass finds the groups active
    // together, so the list has to start empty.
    groups_.clear();
    definition_->fillAllRequiredGroups(groups_);
    if (textures.checkGroupsActivation(groups_)) return answer(definition_);

    // A group may have gone again when the last one has come.
    const Ref<Progress> waiting = Progress::get({this, &CompositionFactory::checkGraphics});
    // Groups that are already active may answer inside the loop; the handle may finish only after
    // the last one is attached.
    waiting->setFinishWithChildren(false);
    for (const std::string& group : groups_) textures.waitForGroupActive(group, waiting->concat());
    waiting->setFinishWithChildren(true);
}

void CompositionFactory::longTimeReason() const {
    if (!definition_) return;  // the command that builds it says what it waits for
    std::string missing;
    for (const std::string& group : groups_) {
        if (!Facade::instance().model.get<TexturesProxy>()->checkGroupsActivation({group}))
            missing += group + "\n";
    }
    if (missing.empty()) {
        Log::warning("10 секунда как не удается собрать композицию \"" + link_ +
                     "\", весь требуемый контент в GPU, причина не известна.");
    } else {
        Log::warning("10 секунд не удается собрать композицию \"" + link_ +
                     "\" потому что в GPU не хватает следующего контента:\n" + missing);
    }
}

}  // namespace tarvex

/*
 * Turns the JSON of a composition into a blueprint and keeps it under its file link. A build
 * request first collects the kits and inner compositions it depends on, asks for the inner ones,
 * and reads the data once the shared handle of these parts ends. Storing the blueprint answers the
 * waiting listeners, and the requester hears after them. Running builds record in `building_`
 * which compositions they wait for; that is how a composition that contains itself is noticed
 * instead of waiting forever.
 */
#include "tarvex/framework/render/compositions/compositions_proxy.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/render/compositions/composition_reader.h"
#include "tarvex/framework/render/controller/definition_requests.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"

namespace tarvex {

using platform::make;
using platform::Notification;
using platform::Ref;
using platform::ThrowError;
using platform::Value;

namespace {

// Text whose parsing gives an absent value is kept as text. BuildCompositionCommand::build() then
// finds no object and uses that very text as its error message.
Value parsed(Value composition) {
    if (!composition.isText()) return composition;
    Value read = platform::parseJson(composition.asText());
    return read.isAbsent() ? composition : read;  // the loader's word for a missing file stays what it is
}

}  // namespace

BuildCompositionVO::BuildCompositionVO(Value composition, Ref<Progress> handle)
    : json(parsed(std::move(composition))), progress(std::move(handle)) {}

void CompositionsProxy::onRegister() {
    control().reg<GetCompositionCommand>(RenderNotifications::GET_COMPOSITION);
    control().reg<BuildCompositionCommand>(RenderNotifications::BUILD_COMPOSITION);
}

void CompositionsProxy::addDefinition(const std::string& name, const Ref<CompositionDefinition>& definition) {
    // Stored before anyone is answered, so a listener that asks the library again from its
    // callback already finds the blueprint.
    definitions_.insert_or_assign(name, definition);
    std::vector<Ref<Progress>> waiting;
    // Taking the list out of the map keeps the loop below independent of listeners that callbacks
    // add meanwhile.
    if (auto found = listeners_.extract(name)) waiting = std::move(found.mapped());
    for (; !waiting.empty(); waiting.pop_back()) endHandle(waiting.back(), definition);
}

Ref<CompositionDefinition> CompositionsProxy::getDefinition(std::string_view name) const {
    const auto found = definitions_.find(name);
    return found == definitions_.end() ? nullptr : found->second;
}

void CompositionsProxy::addBuildListener(const std::string& compositionName, const Ref<Progress>& progress) {
    if (const Ref<CompositionDefinition> definition = getDefinition(compositionName)) {
        endHandle(progress, definition);
    } else {
        listeners_[compositionName].push_back(progress);
    }
}

// Follows the waiting links depth first: if a.json waits for b.json and b.json for c.json,
// waitsFor("a.json", "c.json") is true by way of b.json. The recursion ends because requestParts()
// refuses a link that would close a circle before it is recorded.
bool CompositionsProxy::waitsFor(const std::string& link, const std::string& other) const {
    const auto found = building_.find(link);
    return found != building_.end() &&
           std::any_of(found->second.begin(), found->second.end(),
                       [&](const std::string& part) { return part == other || waitsFor(part, other); });
}

void BuildCompositionCommand::execute(const Notification& notification) {
    request_ = notification.body<BuildCompositionVO>();
    if (!request_) {
        complete();
        throw ThrowError("Тело оповещения BuildCompositionCommand должно быть объектом BuildCompositionVO");
    }
    // A key of "compositions/map" becomes "compositions/map.json", the form under which the
    // library stores blueprints.
    link_ = request_->json.text("key") + ".json";
    if (request_->json.isObject()) {
        requestParts();
    } else {
        build();
    }
}

void BuildCompositionCommand::requestParts() {
    auto& library = *model().get<CompositionsProxy>();
    auto& textures = *model().get<TexturesProxy>();
    parts_ = Progress::get({this, &BuildCompositionCommand::build}, {}, "Композиция \"" + link_ + "\"");
    // Off while children are still being added, so that a part that ends at once cannot start
    // build() halfway through the loop.
    parts_->setFinishWithChildren(false);
    bool waits = false;
    for (const auto& [name, exemplar] : request_->json["exemplars"].fields()) {
        const std::string type = exemplar.text(CompositionFieldKeys::STR_TYPE);
        if (type == kitElementType) {
            const std::string kit = exemplar.text(CompositionFieldKeys::STR_KIT);
            // A kit used by several exemplars is noted and waited for once; checkDispose() reads
            // the same list later.
            if (kit.empty() || std::find(kits_.begin(), kits_.end(), kit) != kits_.end()) continue;
            kits_.push_back(kit);
            if (textures.checkGroupsActivation({kit})) continue;
            textures.waitForGroupActive(kit, parts_->concat());
            waits = true;
        } else if (type == compositionType) {
            const std::string link = exemplar.text(CompositionFieldKeys::STR_ITEM_NAME) + ".json";
            std::set<std::string>& pending = library.building_[link_];
            if (library.hasDefinition(link) || pending.contains(link)) continue;
            // If A holds B and B holds A, the build of A waits for B; when B is then prepared,
            // waitsFor(A, B) is true and B goes on without waiting for A. Without this test both
            // would wait for each other endlessly.
            if (link == link_ || library.waitsFor(link, link_)) {
                platform::Log::error("The composition \"" + link_ + "\" contains itself by way of \"" + link +
                                     "\".");
                continue;
            }
            // Recorded before the request goes out, because the inner build may start within
            // send() and checks this entry for circles.
            pending.insert(link);
            send(RenderNotifications::CREATE_DEFINITION, make<CreateDefinitionVO>(link, parts_->concat()));
            waits = true;
        }
    }
    if (waits) {
        parts_->setFinishWithChildren(true);
    } else {
        build();
    }
}

void BuildCompositionCommand::build() {
    auto& library = *model().get<CompositionsProxy>();
    auto& textures = *model().get<TexturesProxy>();
    bool lacksKits = false;
    const CompositionParts parts{[&](const std::string& kit, const std::string& item) -> Ref<ViewDefinition> {
                                     const ContentGroup* group = textures.getGroup(kit);
                                     // The kit may be gone or given up by now. The empty image
                                     // lets the reading go on, and the flag makes hasDefinition()
                                     // false, so the next request builds the composition again.
                                     if (!group || group->givenUp()) {
                                         lacksKits = true;
                                         return make<ImageDefinition>();
                                     }
                                     if (Ref<ViewDefinition> found = textures.getDefinition(item, kit))
                                         return found;
                                     if (Debug::ENABLE) {
                                         platform::Log::error("В композиции \"" + request_->json.text("key") +
                                                              "\" экземпляр \"" + item +
                                                              "\" отсутсвует в наборе \"" + kit + "\"");
                                     }
                                     // Empty now; should the item come later, its texture finds this
                                     // blueprint.
                                     const auto empty = make<ImageDefinition>();
                                     textures.addDefinition(empty, item, kit);
                                     return empty;
                                 },
                                 [&](const std::string& link) -> Ref<ViewDefinition> {
                                     const Ref<CompositionDefinition> inside = library.getDefinition(link);
                                     // The lack passes upward: a composition around an incomplete
                                     // one counts as incomplete too.
                                     if (inside && inside->lacksKits) lacksKits = true;
                                     return inside;
                                 }};

    // Held locally because the request is still needed after complete().
    const Ref<BuildCompositionVO> request = request_;
    platform::Body answer;
    try {
        if (!request->json.isObject()) throw ThrowError(request->json.asText("A composition without data."));
        Ref<CompositionDefinition> definition = library.getDefinition(link_);
        // Another command may have built the same link during the wait; its whole blueprint is
        // then reused.
        if (!library.hasDefinition(link_)) {
            definition = readComposition(request->json, parts);
            // Copied after readComposition(), whose lookups set the flag, and before
            // addDefinition(), whose listeners may test it.
            definition->lacksKits = lacksKits;
            library.addDefinition(link_, definition);
        }
        answer = definition;
    } catch (const std::exception& error) {
        platform::reportCaught("composition", error.what());
        answer = std::string(error.what());
    }
    complete();
    endHandle(request->progress, answer);
}

void BuildCompositionCommand::checkDispose() {
    std::string missing;
    for (const std::string& kit : kits_) {
        if (!model().get<TexturesProxy>()->checkGroupsActivation({kit})) missing += "\n" + kit;
    }
    const auto& library = *model().get<CompositionsProxy>();
    if (const auto found = library.building_.find(link_); found != library.building_.end()) {
        for (const std::string& link : found->second) {
            if (!library.hasDefinition(link)) missing += "\n" + link;
        }
    }
    platform::Log::warning("Композиция \"" + request_->json.text("key") +
                           "\" не может быть создана, так как не хватает следующих элементов:" + missing);
}

void BuildCompositionCommand::dispose() {
    // A leftover entry would make later circle tests believe that this link still waits for its
    // parts.
    if (auto* library = model().get<CompositionsProxy>()) library->building_.erase(link_);
    Command::dispose();
}

void GetCompositionCommand::execute(const Notification& notification) {
    const Ref<GetCompositionVO> body = notification.body<GetCompositionVO>();
    if (!body) {
        complete();
        throw ThrowError("Объект из оповещения дожен быть GetCompositionVO.");
    }
    // Tests getDefinition(), not hasDefinition(), so a blueprint that lacks kits is handed out as
    // it is. Otherwise the caller's handle travels on with the new request and this command can
    // end at once.
    if (const auto definition = model().get<CompositionsProxy>()->getDefinition(body->compositionURN)) {
        endHandle(body->progress, definition);
    } else {
        send(RenderNotifications::CREATE_DEFINITION,
             make<CreateDefinitionVO>(body->compositionURN, body->progress));
    }
    complete();
}

}  // namespace tarvex

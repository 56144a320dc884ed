/*
 * Serves requests for content by address: from the cache, by joining a reading under way, or by
 * creating a data object of the fitting type and letting it load. ContentProxy holds the cache,
 * the types, the queue and the count of requests in flight, and the request commands change these
 * directly. A command passes from execute, perhaps by way of the queue, to start and load, and its
 * reading ends in onRead and finish. Each started request must reach finish exactly once, or the
 * count stays wrong and the queue is not moved on.
 */
#include "tarvex/framework/data/loading/content_proxy.h"

#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/data/loading/connection_check.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Ref;

/// One request, from its place in the queue to its answer.
class ContentRequestCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void start();
    void checkDispose() override { log::warning("Не удаетсья загрузить\"", request_->url, "\""); }
    bool survivesReload() const override { return true; }

private:
    ContentProxy& content() const { return *model().get<ContentProxy>(); }
    void load(const Ref<Progress>& reading);
    void onRead(const Result& result);
    void finish(const platform::Body& answer);

    Ref<ContentRequestVO> request_;
    Ref<Progress> progress_;
    // The object this command created itself; null when the answer came from the cache or from
    // another command's reading.
    Ref<BaseData> data_;
    std::string key_;
};

void ContentRequestCommand::execute(const platform::Notification& notification) {
    request_ = &bodyOf<ContentRequestVO>(notification, "Notification body must be ContentRequestVO object.");
    progress_ = request_->progress ? request_->progress : Progress::get();
    // The reading that start() attaches must not end this progress; finish() does so with the
    // answer.
    progress_->setFinishWithChildren(false);
    ContentProxy& proxy = content();
    // While others are queued a request joins them even with multiloading on, which keeps the
    // order of arrival.
    if (!proxy.queue_.empty() || (!proxy.multiloading && proxy.isLoading())) {
        proxy.queue_.emplace_back(this, &ContentRequestCommand::start);
    } else {
        start();
    }
}

/// Whatever goes wrong here is answered, so that nobody waits for ever.
void ContentRequestCommand::start() {
    // Counted before any answer is possible, because finish() takes one off for cached answers
    // too.
    ++content().inFlight_;
    // Cleared as it is called, so the same request object cannot report its start twice.
    std::exchange(request_->onLoadingStarted, nullptr)();
    const Ref<BaseData> cached = content().getContent(request_->url);
    // An entry that is cached but still loading is not answered here; load() joins its reading.
    if (cached && cached->dataLoadingComplete()) {
        finish(cached);
        return;
    }
    const Ref<Progress> reading = progress_->concat(Progress::get({this, &ContentRequestCommand::onRead}));
    // If load throws, the reading is ended with a text. That is no BaseData, so onRead answers
    // FILE_NOT_FOUND.
    if (!platform::guarded("content request", [&] { load(reading); }))
        endHandle(reading, "the request failed");
}

void ContentRequestCommand::load(const Ref<Progress>& reading) {
    const std::string& url = request_->url;
    if (!request_->dataType && url.find('.') == std::string::npos) {
        throw platform::ThrowError("В ссылке на файл не указан его тип.\"" + url + "\"");
    }
    if (const Ref<BaseData> cached = content().getContent(url)) {
        if (const Ref<Progress> running = cached->getProgressObject(); running && !running->inPool()) {
            // The reading under way answers this one too, so no second data object is made.
            running->merge(*reading);
            return;
        }
    }
    // A type named by the request goes before the one found from the address.
    const platform::Class* type = request_->dataType ? request_->dataType : content().typeOf(url);
    data_ = type && type->create ? platform::refCast<BaseData>(type->create()) : nullptr;
    if (!data_) {
        throw platform::ThrowError("Формат загружаемых данных не предусмотрен в ContentProxy.\"" + url +
                                   "\"");
    }
    const std::string file = data_->rebuildURL(url);
    key_ = request_->cacheKey.empty() ? file : request_->cacheKey;
    // Entered before loading begins, so that a request made meanwhile can find it and join. If the
    // reading fails, onRead takes it out again, which is why key_ is kept.
    if (data_->cacheIt()) content().addContent(key_, data_);

    const AppProxy* app = model().get<AppProxy>();
    bool absolute = false;
    // An address with a scheme of its own is complete and gets an empty base; a bare "img/a.png"
    // is given the storage address.
    for (const std::string_view scheme : {"http://", "https://", "file://", "app:/"}) {
        absolute = absolute || file.find(scheme) != std::string::npos;
    }
    // Revision 12 gives "?revision=12"; without an AppProxy, a revision or the request's consent
    // nothing is added.
    const std::string revision =
        app && app->revision() && request_->useRevision ? "?revision=" + *app->revision() : std::string();
    data_->internalLoad(file, app && !absolute ? app->storageURL() : std::string(), revision, reading,
                        request_->addition);
}

// On failure only the command that created the entry removes it: a merged one has no data_, and an
// entry replaced in the meantime no longer equals data_.
void ContentRequestCommand::onRead(const Result& result) {
    if (!result.data().object<BaseData>()) {
        log::warningch("load", "FILE NOT FOUND: ", request_->url);
        // Gone before anybody is answered: who asks again reads again.
        if (data_ && content().getContent(key_) == data_) content().content_.erase(key_);
        finish(ResponseType::FILE_NOT_FOUND);
        return;
    }
    // Sent before the answer, so listeners can work on the data first. Answers from the cache in
    // start() do not pass here.
    send(BaseNotifications::EDIT_LOADED_CONTENT, result.data());
    finish(result.data());
}

void ContentRequestCommand::finish(const platform::Body& answer) {
    ContentProxy& proxy = content();
    // Lowered before the answer goes out, because whoever receives it may make a new request at
    // once, and execute asks whether anything is loading.
    --proxy.inFlight_;
    endHandle(progress_, answer);
    if (!proxy.queue_.empty()) {
        // Taken off the queue before the call: a request answered from the cache finishes inside
        // next() and comes back here for the one after it.
        const platform::Callback<> next = std::move(proxy.queue_.front());
        proxy.queue_.pop_front();
        next();
    } else if (proxy.isLoading()) {
        send(BaseNotifications::LOADING_STACK_COMPLETED);
    }
    complete();
}

void ContentProxy::onRegister() {
    control().reg<ContentRequestCommand>(BaseNotifications::CONTENT_REQUEST);
    control().reg<CheckConnectionCommand>(BaseNotifications::CHECK_CONNECTION);
    addDataType<DataIMAGE>();
    addDataType<DataJSON>();
    addDataType<DataLibrary>();
    addDataType<DataTEXT>();
    addDataType<DataParticle>();
    addDataType<DataAMF>();
    addDataType<DataSound>();
}

// The extension may stand anywhere in the address, so a query behind it does no harm. The first
// match wins.
const platform::Class* ContentProxy::typeOf(std::string_view url) const {
    for (const auto& [extension, type] : types_) {
        if (url.find(extension) != std::string_view::npos) return type;
    }
    return nullptr;
}

// An entry already under this name is replaced without being disposed of.
void ContentProxy::addContent(std::string_view urn, const Ref<BaseData>& data) {
    content_.insert_or_assign(std::string(urn), data);
}

Ref<BaseData> ContentProxy::getContent(std::string_view urn) const {
    const auto found = content_.find(urn);
    return found == content_.end() ? nullptr : found->second;
}

void ContentProxy::removeContent(std::string_view urn) {
    const auto found = content_.find(urn);
    if (found == content_.end()) return;
    // Our own reference keeps the data alive while it is disposed of, when the cache no longer
    // offers it.
    const Ref<BaseData> data = std::move(found->second);
    content_.erase(found);
    data->dispose();
}

void ContentProxy::setContentsFromAMF(const DataAMF& bundle) { unpack({}, bundle.data); }

// Joins nested keys with slashes until the path matches a known type, and stores the node there as
// one file: "levels" holding "1.json" becomes "levels/1.json". The root has an empty path and is
// only walked through.
void ContentProxy::unpack(const std::string& path, const platform::Value& node) {
    if (!path.empty() && typeOf(path)) {
        addContent(path, platform::make<DataJSON>(node, path));
        return;
    }
    for (const auto& [key, inner] : node.fields()) unpack(path.empty() ? key : path + "/" + key, inner);
}

}  // namespace tarvex

/*
 * Runs one file read from start to end. internalLoad keeps the link and the handle and calls load,
 * which by default goes through read to a loader; its answer comes to onAnswer, which passes the
 * bytes to the subclass's onRead. completeLoading, ioError and dispose take progress_ out before
 * ending it, so the handle is already gone from the object when its listeners run.
 */
#include "tarvex/framework/data/loading/types/base_data.h"

#include <utility>

#include "tarvex/framework/common/callers.h"
#include "tarvex/utils/log.h"

namespace tarvex {

void BaseData::internalLoad(std::string url, std::string_view storageURL, std::string_view revision,
                            platform::Ref<Progress> progress, platform::Body addition) {
    url_ = std::move(url);
    progress_ = std::move(progress);
    addition_ = std::move(addition);
    load(std::string(storageURL) + url_ + std::string(revision));
}

void BaseData::internalComplete(std::string url) {
    url_ = std::move(url);
    complete_ = true;
}

void BaseData::dispose() {
    closeStream();
    // Whoever removes content that still loads has no more need of it: that is no error.
    endHandle(std::exchange(progress_, nullptr), "the content was removed while it loaded");
    complete_ = false;
    addition_ = {};
    Object::dispose();
}

void BaseData::closeStream() {
    if (loader_) std::exchange(loader_, nullptr)->close();
}

void BaseData::read(const std::string& address) {
    loader_ = platform::make<platform::UrlLoader>();
    loader_->complete.add({this, &BaseData::onAnswer});
    // A total of 0 gives no fraction and is not reported; 50 of 200 bytes reports 0.25.
    loader_->progress.add({this, [this](std::int64_t done, std::int64_t all) {
                               if (all > 0) onProgress(static_cast<double>(done) / static_cast<double>(all));
                           }});
    loader_->failOnStatus = true;
    platform::UrlRequest request;
    request.url = address;
    loader_->load(std::move(request));
}

void BaseData::onProgress(double time) {
    if (progress_ && !progress_->inPool()) progress_->setTime(time);
}

void BaseData::onAnswer(platform::UrlAnswer& answer) {
    // Cleared before onRead, which may start another read: clearing it afterwards would drop that
    // read's loader.
    loader_ = nullptr;
    if (!answer) {
        onReadError(answer.error);
        return;
    }
    try {
        onRead(answer.bytes);
    } catch (const std::exception& error) {
        ioError(error.what());
    }
}

void BaseData::completeLoading() {
    complete_ = true;
    endHandle(std::exchange(progress_, nullptr), platform::Ref<BaseData>(this));
}

// Leaves complete_ alone, so after a failed first read dataLoadingComplete() is still false.
void BaseData::ioError(std::string_view reason) {
    log::write(log::Level::error, "Loading", {"Ошибка загрузки файла \"", url_, "\"\n", std::string(reason)});
    endHandle(std::exchange(progress_, nullptr), reason);
}

}  // namespace tarvex

#pragma once

#include <string>
#include <string_view>

#include "platform/app/bytes.h"
#include "platform/app/url_loader.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// What one loaded file becomes. The content loader makes it, has it read its file, and answers with it.
///
/// A type lists its extensions (`static constexpr std::array<std::string_view, N> EXTENSIONS`, dots included)
/// and overrides `onRead`, or `load` when it reads in a way of its own. Every read ends in `completeLoading`
/// or `ioError`.
class BaseData : public platform::Object {
public:
    /// The link as it was requested, without folder and revision.
    const std::string& url() const { return url_; }
    bool dataLoadingComplete() const { return complete_; }
    /// The handle of the running read; none once it has ended.
    const platform::Ref<Progress>& getProgressObject() const { return progress_; }

    /// Whether the content loader keeps the object for later requests.
    virtual bool cacheIt() const { return true; }
    /// The link of the file that is really read.
    virtual std::string rebuildURL(std::string_view url) const { return std::string(url); }

    /// For the content loader: reads `storageURL` + `url` + `revision`.
    void internalLoad(std::string url, std::string_view storageURL, std::string_view revision,
                      platform::Ref<Progress> progress, platform::Body addition = {});
    /// For objects that are filled in memory instead of read.
    void internalComplete(std::string url);
    /// A read that still runs is answered as failed.
    void dispose() override;

protected:
    virtual void load(const std::string& address) { read(address); }
    /// The whole file. An error thrown here fails the read.
    virtual void onRead(platform::Bytes& bytes) = 0;
    virtual void onReadError(const std::string& reason) { ioError(reason); }
    virtual void onProgress(double time);

    /// Reads the bytes and goes on with `onRead` or `onReadError` in a later step.
    void read(const std::string& address);
    void closeStream();
    void completeLoading();
    void ioError(std::string_view reason);
    /// What the requester added for this type.
    const platform::Body& addition() const { return addition_; }

private:
    void onAnswer(platform::UrlAnswer& answer);

    std::string url_;
    bool complete_ = false;
    platform::Ref<Progress> progress_;
    platform::Body addition_;
    platform::Ref<platform::UrlLoader> loader_;
};

}  // namespace tarvex

#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>

#include "platform/facade/facade.h"
#include "tarvex/framework/data/loading/types/base_data.h"

namespace tarvex {

struct ResponseType {
    static constexpr std::string_view CONNECTION_LOST = "Connection lost";
    static constexpr std::string_view FILE_NOT_FOUND = "File not found";
};

class DataAMF;

/// The body of "ContentRequest". Its handle ends with the loaded data object, or with the text "File not
/// found".
class ContentRequestVO final : public platform::Object {
public:
    explicit ContentRequestVO(std::string requestedUrl, platform::Ref<Progress> handle = {})
        : url(std::move(requestedUrl)), progress(std::move(handle)) {}

    std::string url;  // relative to the content, or absolute
    platform::Ref<Progress> progress;
    const platform::Class* dataType = nullptr;  // by the link's extension when null
    bool useRevision = true;
    std::string cacheKey;                   // the link when empty
    platform::Callback<> onLoadingStarted;  // when the request leaves the queue
    platform::Body addition;                // handed to the data object
};

/// Every file that the game reads comes through here: each is read once, and all who ask share it.
class ContentProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Types are found by the extensions that they list; a later type takes an extension over.
    template <class T>
    void addDataType() {
        static_assert(std::is_base_of_v<BaseData, T>);
        for (const std::string_view extension : T::EXTENSIONS) {
            types_.insert_or_assign(std::string(extension), &platform::classOf<T>());
        }
    }

    void addContent(std::string_view urn, const platform::Ref<BaseData>& data);
    /// The object may still be loading.
    platform::Ref<BaseData> getContent(std::string_view urn) const;
    template <class T>
    platform::Ref<T> getContent(std::string_view urn) const {
        return platform::refCast<T>(getContent(urn));
    }
    void removeContent(std::string_view urn);
    /// Takes the files of a bundle into the cache.
    void setContentsFromAMF(const DataAMF& bundle);

    bool isLoading() const { return inFlight_ > 0; }
    /// Off, requests wait for each other.
    bool multiloading = true;

private:
    friend class ContentRequestCommand;
    const platform::Class* typeOf(std::string_view url) const;
    void unpack(const std::string& path, const platform::Value& node);

    std::map<std::string, platform::Ref<BaseData>, std::less<>> content_;
    std::map<std::string, const platform::Class*, std::less<>> types_;
    std::deque<platform::Callback<>> queue_;
    int inFlight_ = 0;
};

}  // namespace tarvex

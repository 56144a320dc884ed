#pragma once

#include <set>
#include <string>
#include <vector>

#include "platform/app/timers.h"
#include "platform/core/value.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// Every graphics library exists twice: as drawings, and as a file of pictures drawn beforehand. This decides
/// which of the two is loaded.
class HBRVars final : public platform::Proxy {
public:
    /// The decision is made at all. Otherwise links stay as they are.
    static inline bool ENABLE = false;
    /// Always the pictures drawn beforehand, as the game does. Otherwise a library is drawn on the device
    /// until its pictures have been fetched once in the background.
    static inline bool DIRECT_HBR_LOADING = false;

    static constexpr std::string_view HBR_COMPLETE = "hbrComplete";
    static constexpr std::string_view LIBRARY_COMPLETE = "libraryComplete";
    static constexpr std::string_view ACTUAL_REVISION = "revision";
    static constexpr std::string_view HBR_LOCAL_DATA = "hbrData";
    static constexpr std::string_view UNION_PREFIX = "union_";
    static constexpr std::string_view GROUP_PREFIX = "group_";

    /// The link to load: the given one, or that of the pictures.
    std::string factoryControl(const std::string& link, bool loadHBRVersion = false);

private:
    struct Download {
        std::string group;
        platform::Ref<Progress> progress;
    };

    void openRecord();
    void save();
    void setState(const std::string& key, std::string_view state);
    void watchUnion(const std::string& unionName);
    void watchGroup(const std::string& groupName);
    void fetch(const std::string& groupName, platform::Ref<Progress> progress);
    void startDownload();
    void onDownloaded(const Result& result);

    platform::Value record_;
    std::set<std::string> libraryForms_;  // keys whose drawings are in use in this run
    std::vector<Download> waiting_;       // the last one is next
    Download running_;
    platform::Timers::Id writing_ = 0;
};

}  // namespace tarvex

/*
 * Chooses, for a link to a graphics library, between the drawings and the pictures drawn
 * beforehand, and fetches missing pictures in the background, one library at a time.
 * factoryControl consults a record kept on the device. Where the pictures are not recorded as
 * complete, it hands out the drawings and queues the download once those have loaded. A finished
 * download is noted in the record, so that a later run can take the pictures. The record has to be
 * opened before any other step reads or changes it.
 */
#include "tarvex/framework/render/hbr_vars.h"

#include <algorithm>

#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/datas/data_hbr.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/sample.h"

namespace tarvex {

using platform::Ref;
using platform::Value;

namespace {

constexpr double writeDelayMs = 5000;

std::string keyOf(std::string_view prefix, const std::string& name) { return std::string(prefix) + name; }

}  // namespace

std::string HBRVars::factoryControl(const std::string& link, bool loadHBRVersion) {
    if (!ENABLE || !LinkageFormat::isLibrary(link)) return link;
    openRecord();
    if (!loadHBRVersion) {
        const std::string library = LinkageFormat::format(link)->libraryLink;
        const ContentUnion* const itsUnion = model().get<TexturesProxy>()->getUnionFor(library);
        // A library in a union goes by the union's key, so the libraries of one union change form
        // together.
        const std::string key =
            itsUnion ? keyOf(UNION_PREFIX, itsUnion->name()) : keyOf(GROUP_PREFIX, library);
        // A group is never filled from both forms in one run.
        if (libraryForms_.contains(key) || record_.text(key) != HBR_COMPLETE) {
            // The insertion fails for a key already seen, so the download is arranged once per
            // run. The key stays after the download has ended, and later calls in this run still
            // get the drawings.
            if (!libraryForms_.insert(key).second) return link;
            if (itsUnion) {
                watchUnion(itsUnion->name());
            } else {
                watchGroup(library);
            }
            return link;
        }
    }
    return LinkageFormat::toHybrid(link);
}

void HBRVars::openRecord() {
    if (record_.isObject()) return;
    auto& store = *model().get<LocalDataProxy>();
    record_ = store.getData(HBR_LOCAL_DATA);
    const std::string revision = model().get<AppProxy>()->revision().value_or("");
    // A record of another revision is dropped whole, and its pictures count as not fetched.
    if (!record_.isObject() || record_.text(ACTUAL_REVISION) != revision) {
        record_ = Value::object({{std::string(ACTUAL_REVISION), revision}});
        save();
    }
}

void HBRVars::setState(const std::string& key, std::string_view state) {
    record_.set(key, state);
    save();
}

void HBRVars::save() {
    model().get<LocalDataProxy>()->setData(record_, HBR_LOCAL_DATA);
    // Each change restarts the delay: changes at 0 and 3000 ms lead to a single flush at 8000 ms.
    platform::Timers::cancel(writing_);
    writing_ =
        platform::Timers::after(writeDelayMs, {this, [this] { model().get<LocalDataProxy>()->flush(); }});
}

void HBRVars::watchGroup(const std::string& groupName) {
    model().get<TexturesProxy>()->addGroupLoadingProgress(
        groupName, Progress::get({this, [this, groupName] { fetch(groupName, Progress::get()); }}));
}

void HBRVars::watchUnion(const std::string& unionName) {
    const auto onActive = [this, unionName] {
        const ContentUnion* const active = model().get<TexturesProxy>()->getUnion(unionName);
        if (!active) return;
        const std::string key = keyOf(UNION_PREFIX, unionName);
        const auto groups = active->groupNames();
        setState(key, LIBRARY_COMPLETE);
        const auto all =
            Progress::get({this, [this, key, groups] {
                               // Asks the record, since a download may have failed: with one group
                               // short, the union stays at LIBRARY_COMPLETE.
                               const auto isHere = [this](const std::string& group) {
                                   return record_.text(keyOf(GROUP_PREFIX, group)) == HBR_COMPLETE;
                               };
                               if (std::all_of(groups.begin(), groups.end(), isHere))
                                   setState(key, HBR_COMPLETE);
                           }});
        // A group fetched in an earlier run finishes its child inside the loop. While this is off,
        // such a child cannot end the whole before the other groups are added.
        all->setFinishWithChildren(false);
        for (const std::string& group : groups) fetch(group, all->concat());
        all->setFinishWithChildren(true);
    };
    model().get<TexturesProxy>()->addUnionActiveListener(unionName, Progress::get({this, onActive}));
}

void HBRVars::fetch(const std::string& groupName, Ref<Progress> progress) {
    const std::string key = keyOf(GROUP_PREFIX, groupName);
    if (record_.text(key) == HBR_COMPLETE) {
        progress->finishProcess();
        return;
    }
    setState(key, LIBRARY_COMPLETE);
    waiting_.push_back({groupName, std::move(progress)});
    // A set progress marks a download under way. If A is downloading while B and C are queued, C
    // is taken next and B last.
    if (!running_.progress) startDownload();
}

void HBRVars::startDownload() {
    running_ = waiting_.empty() ? Download{} : waiting_.back();
    if (!running_.progress) return;
    waiting_.pop_back();
    Sample::requestContent(LinkageFormat::toHybrid(running_.group), {this, &HBRVars::onDownloaded}, {},
                           &platform::classOf<DataHBR>(), true, DataHBR::BACKGROUND_LOADING_MODE);
}

void HBRVars::onDownloaded(const Result& result) {
    // Emptied before anyone is told: a listener of the progress may call fetch, which then starts
    // a download itself. The check at the end keeps a second one from starting beside it.
    const Download done = std::exchange(running_, {});
    // What could not be fetched is fetched in the next run.
    if (result.data().object<DataHBR>()) {
        setState(keyOf(GROUP_PREFIX, done.group), HBR_COMPLETE);
        done.progress->finishProcess();
    } else {
        done.progress->fail("The file of \"" + done.group + "\" could not be fetched.");
    }
    if (!running_.progress) startDownload();
}

}  // namespace tarvex

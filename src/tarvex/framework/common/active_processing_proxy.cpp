/*
 * Lets requests with the same key share one running process. mergeProcessing joins a new handle to
 * the one that running finds; otherwise it stores the new handle weakly and adds a ready listener
 * that clears the entry. An entry whose handle is gone, pooled or finishing counts as absent, so
 * the next request may overwrite it.
 */
#include "tarvex/framework/common/active_processing_proxy.h"

#include "platform/app/timers.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace tarvex {

Progress* ActiveProcessingProxy::running(std::string_view processKey) const {
    const auto found = processes_.find(processKey);
    Progress* progress = found == processes_.end() ? nullptr : found->second.progress.get();
    if (!progress || progress->inPool()) return nullptr;
    // A process that has reached 1 and finishes with its children is no longer joined; a new
    // request starts work of its own.
    const bool finishing = progress->time() == 1 && progress->finishWithChildren();
    return finishing ? nullptr : progress;
}

bool ActiveProcessingProxy::mergeProcessing(const platform::Ref<Progress>& progress,
                                            std::string_view processKey) {
    if (Progress* first = running(processKey)) {
        first->merge(*progress);
        Process& process = processes_.find(processKey)->second;
        // The zero test keeps it to one timer for each process, however many requests join.
        if (Debug::ENABLE && !first->finishWithChildren() && process.warning == 0) {
            process.warning = platform::Timers::after(
                5000, {this, [this, key = std::string(processKey)] {
                           if (hasProcessing(key))
                               log::warning("Смерженные процессы \"", key,
                                            "\" уже 5 секунд ждут завершение основного!");
                       }});
        }
        return true;
    }
    Process& process = processes_[std::string(processKey)];
    // The key may still hold an old entry with a waiting timer, whose id is lost once the entry is
    // overwritten.
    platform::Timers::cancel(process.warning);
    process = {progress, 0};
    progress->addReadyListener({this, [this, key = std::string(processKey), weak = process.progress] {
                                    const auto found = processes_.find(key);
                                    // By now the key may belong to a newer process, and that entry
                                    // must stay.
                                    if (found == processes_.end() ||
                                        found->second.progress.get() != weak.get())
                                        return;
                                    platform::Timers::cancel(found->second.warning);
                                    processes_.erase(found);
                                }});
    return false;
}

bool ActiveProcessingProxy::hasProcessing(std::string_view processKey) const {
    return running(processKey) != nullptr;
}

void ActiveProcessingProxy::dispose() {
    for (const auto& [key, process] : processes_) platform::Timers::cancel(process.warning);
    Proxy::dispose();
}

}  // namespace tarvex

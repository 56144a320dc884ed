#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// Joins requests for the same slow thing: the second one waits for the first instead of starting it again.
class ActiveProcessingProxy final : public platform::Proxy {
public:
    /// True: a process of this key runs and answers this handle too; the caller does nothing more with it.
    /// False: the handle is the running process now, and the caller starts the work and finishes it.
    bool mergeProcessing(const platform::Ref<Progress>& progress, std::string_view processKey);
    bool hasProcessing(std::string_view processKey) const;
    void dispose() override;

private:
    struct Process {
        platform::Weak<Progress> progress;
        platform::Timers::Id warning = 0;
    };
    Progress* running(std::string_view processKey) const;

    std::map<std::string, Process, std::less<>> processes_;
};

}  // namespace tarvex

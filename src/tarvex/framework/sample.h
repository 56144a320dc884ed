#pragma once

#include <string_view>

#include "platform/app/native_stage.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// The framework's front door.
class Sample {
public:
    /// Starts the framework, once. The command runs at every "StartupComplete" (the start and each reload of
    /// the game); the progress ends with the first one.
    static void startCore(const platform::Ref<platform::NativeStage>& stage,
                          const platform::Class* onCompleteCommand = nullptr,
                          platform::Ref<Progress> progress = {});

    /// Asks for a file of the content or the network. The listener's `result.data()` is the loaded object, or
    /// a text that says what went wrong. A file that is loaded already is answered inside the call.
    static void requestContent(std::string_view url, const Progress::ReadyListener& onReady = {},
                               platform::Ref<Progress> progress = {},
                               const platform::Class* dataType = nullptr, bool useRevision = true,
                               platform::Body addition = {});
    static void clearContent(std::string_view url);

    /// For tests, which start more than once in a run.
    static void forgetStart();
};

}  // namespace tarvex

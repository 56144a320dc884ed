#pragma once

#include <string>
#include <string_view>

#include "platform/core/callback.h"

namespace platform {

/// The programs beside the game.
class OtherApps {
public:
    virtual ~OtherApps() = default;

    /// When it cannot be started, `onError` is told why, in a later step.
    virtual void startApp(std::string_view applicationId, Callback<const std::string&> onError) = 0;
    /// A web page in the browser; false when nothing was opened.
    virtual bool openPage(const std::string& url) = 0;
    /// A new letter in the mail program; false when nothing was opened.
    virtual bool writeMail(std::string_view address, std::string_view body) = 0;
};

}  // namespace platform

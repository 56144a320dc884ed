#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/value.h"

namespace platform {

/// The web page that the game is embedded in. A desktop has none.
class HostingPage {
public:
    virtual ~HostingPage() = default;

    /// Calls a function of the page, given by its name or as script text, and gives what that returns.
    virtual Value call(std::string_view function, const Value::List& arguments) = 0;
    /// The page may call this by its name from now on, between two steps.
    virtual void addCallback(std::string_view name, Callback<const Value&> withArguments) = 0;
    /// The domains whose pages may call in, secure and plain alike.
    virtual void allowOrigins(const std::vector<std::string>& domains) = 0;
    /// What the page has handed to the game at its start: an object of texts.
    virtual Value startParameters() const = 0;
    /// The page's own address, and that of the page which has led to it.
    virtual std::string address() const = 0;
    virtual std::string referrer() const = 0;
    /// So that the page's dialogs can be seen.
    virtual void leaveFullScreen() = 0;
};

}  // namespace platform

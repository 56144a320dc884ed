#pragma once

#include <vector>

#include "platform/facade/facade.h"

namespace tarvex {

/// The start of the framework, once a run: settings, saved data, the services of the stage. Its last step
/// sends "StartupComplete", with which the game begins.
class StartupBaseCommand final : public platform::MacroCommand {
public:
    /// The game's proxies that must be there when the saved data is read.
    static inline std::vector<const platform::Class*> gameProxies;
    /// Of the content to read; set when the game was started with one.
    static inline std::string revision;

    void dispose() override;

protected:
    void initialize() override;
};

}  // namespace tarvex

#pragma once

#include <string_view>
#include <vector>

#include "platform/facade/facade.h"

namespace game {

/// What the game consists of, in tables: each start and each reload goes through them.
class Registrations {
public:
    /// Registers everything that is not there.
    static void fill();
    /// Ends the screens, and the data that the next `fill` makes anew.
    static void clearForReload();

private:
    struct ProxyRow {
        const platform::Class& type;
        bool survivesReload;
    };
    struct CommandRow {
        std::string_view notification;
        const platform::Class& type;
    };
    template <class Proxy>
    static ProxyRow anew() {
        return {platform::classOf<Proxy>(), false};
    }
    template <class Proxy>
    static ProxyRow once() {
        return {platform::classOf<Proxy>(), true};
    }
    template <class Command>
    static CommandRow on(std::string_view notification) {
        return {notification, platform::classOf<Command>()};
    }
    using Classes = std::vector<const platform::Class*>;

    static const std::vector<ProxyRow>& proxies();
    static const Classes& mediators();
    static const std::vector<CommandRow>& commands();
    static const std::vector<CommandRow>& deviceCommands();
    static const std::vector<CommandRow>& pageCommands();
    static const Classes& endedByReload();
};

}  // namespace game

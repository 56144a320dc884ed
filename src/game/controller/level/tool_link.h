#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "game/controller/level/tool_messages.h"
#include "platform/app/loopback_socket.h"
#include "platform/facade/facade.h"

namespace game {

/// The link to a level designer's tool on this machine: each level that the tool sends starts at once, in
/// test mode. A game that runs from a developer's folder calls the tool by itself, any other at the console's
/// "ss". It never calls again unasked, and outlives a reload.
class LocalConnectionMediator final : public platform::Mediator {
public:
    static constexpr std::uint16_t PORT = 5555;

    void onRegister() override;
    void dispose() override;

    /// The design is JSON. Under an alias that no map knows it is played as the test level.
    void startDesign(const std::string& levelAlias, std::string_view levelData);
    /// The same with the file "levels/ALIAS.json", read afresh.
    void startLevel(const std::string& levelAlias);

private:
    struct Design {
        std::string alias;
        platform::Value level;
    };

    void connect(const std::string& port);
    void onData(std::string_view bytes);
    void play(Design design);
    void startWhenFree();

    platform::Ref<platform::LoopbackSocket> socket_;
    ToolMessageReader reader_;
    std::optional<Design> next_;  // only the newest waits
    platform::Timers::Id waiting_ = 0;
};

}  // namespace game

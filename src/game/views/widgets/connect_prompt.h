#pragma once

#include "tarvex/framework/render/views/view.h"

namespace game {

class GameWindow;

/// Lets the window close in peace, and then sends the notification that logs the player in or out. His input
/// is off meanwhile.
void closeAndSwitchNetwork(GameWindow& window, std::string_view notification);

/// Makes a `connectPrompt` or a `connectStrip` of the layouts work: it is seen only by a player who is not
/// connected, with the coins that he would get. Its button closes the window, then logs him in.
///
///     part("connect").addComponent<ConnectFB>(*this);
class ConnectFB final : public tarvex::ComponentBase {
public:
    explicit ConnectFB(GameWindow& window);
    ~ConnectFB() override;

private:
    void init() override;
    void connect();

    platform::Weak<GameWindow> window_;
};

}  // namespace game

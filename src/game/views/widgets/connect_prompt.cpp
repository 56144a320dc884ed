/*
 * Offers a connection to the network, and changes the login only after the window has had time to
 * close. A tap passes through `connect` to `closeAndSwitchNetwork`, which starts a command and
 * closes the window. The command holds the input for two seconds, then sends the notification
 * whose name it was given.
 */
#include "game/views/widgets/connect_prompt.h"

#include "game/dataBase/common/user_control.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/widgets/living.h"
#include "game/views/windows/game_window.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

namespace {

/// Outlives the window, and keeps the screen below still until it sends the notification that it was run
/// with.
class SwitchNetworkCommand final : public platform::Command {
    void execute(const platform::Notification& notification) override {
        constexpr double pauseMs = 2000;
        // Kept in a field because `proceed` needs the name after this call has returned.
        wish_ = notification.name();
        input_.take(*this);
        platform::Timers::after(pauseMs, {this, &SwitchNetworkCommand::proceed});
    }

    void proceed() {
        // The input is given back before the notification goes out, so whoever handles it does not
        // find this lock still held.
        input_.release();
        send(wish_);
        complete();
    }

    std::string wish_;
    InputLock input_;
};

}  // namespace

void closeAndSwitchNetwork(GameWindow& window, std::string_view notification) {
    // Started before the closing, while the window can still lend its `control()`.
    window.control().run(platform::classOf<SwitchNetworkCommand>(), {notification, {}, {}});
    window.close();
}

ConnectFB::ConnectFB(GameWindow& window) : window_(&window) {}
ConnectFB::~ConnectFB() = default;

void ConnectFB::init() {
    auto& prompt = *view<tarvex::Composition2D>();
    const OfflineProxy& state = OfflineProxy::get();
    prompt.setVisible(!FBConnectManager::isFBConnected());
    prompt.child("reward").setVisible(!state.isFBRewardRecived);
    prompt.child<tarvex::Text2D>("reward.txtCoins").setText('+' + std::to_string(coinsForConnecting(state)));
    makeButton(prompt.child("btn_fb_connect"), {this, &ConnectFB::connect});
}

void ConnectFB::connect() {
    // The closing window can still be tapped; without this check a second tap would start a second
    // command and send the notification twice.
    if (!window_ || window_->isClosing() || !CommonProxy::userControlEnable()) return;
    closeAndSwitchNetwork(*window_, GameNotifications::LOGIN_FB_AND_RELOAD);
}

}  // namespace game

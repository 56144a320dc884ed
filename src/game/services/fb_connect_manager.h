#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/services/social_network.h"

namespace game {

/// The game's way to the social network. Every callback is called once, in a later step; where there is no
/// network, with a failure.
class FBConnectManager {
public:
    using Reply = platform::SocialNetwork::Reply;
    /// Sent with the flag whenever that is set.
    static constexpr std::string_view NEW_STATUS = "newFBConectionStatus";

    static void init();

    /// Whether the player is logged in. It outlasts a reload of the game.
    static bool isFBConnected();
    static void setFBConnected(bool connected);

    /// Both call back with the flag when it is set next; of several callers only the last one hears.
    static void loginFacebook(platform::Callback<bool> callBack = {});
    static void logoutFacebook(platform::Callback<bool> callBack = {});

    /// The player's profile, with the first page of his friends in it.
    static void getMeFacebook(Reply callBack = {});
    static void customGraphRequest(std::string_view url, Reply callBack = {},
                                   const platform::Value& params = {}, std::string_view permission = {});

    static void gameRequestFacebook(const std::string& message, const std::vector<std::string>& targets,
                                    Reply callBack = {});
    /// To friends who do not play yet.
    static void gameInviteFacebook(const std::string& message, Reply callBack = {});
    static void facebookShareDialog(const platform::Value& params, Reply callBack = {});
};

}  // namespace game

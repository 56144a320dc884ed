/*
 * Starts the social layer with the first start command still registered, the page's before the
 * device's, and then deletes that registration so that the same command cannot be started twice.
 * With neither to start, the caller is called back at once.
 */
#include "game/social/social_start.h"

#include "game/httpProtocol/connection.h"
#include "game/social/mobile/social_login.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/social/web/web_start.h"

namespace game {

void startSocialNetwork(const platform::Callback<>& onReady) {
    auto& game = platform::Facade::instance();
    const auto start = [&](std::string_view name, const platform::Class& command) {
        game.send(name, platform::make<InitSocialApiVO>(tarvex::Progress::get(onReady)));
        // Comes after the send, which still needs the name to be registered.
        game.control.del(name, command);
    };
    if (game.control.has(SocialCommands::INIT_SOCIAL_API)) {
        start(SocialCommands::INIT_SOCIAL_API, platform::classOf<InitSocialAPICommand>());
    } else if (canReachFriends() && game.control.has(SocialCommands::INIT_SOCIAL_MOB_API)) {
        start(SocialCommands::INIT_SOCIAL_MOB_API, platform::classOf<InitFBUserDataCommand>());
    } else {
        onReady();
    }
}

}  // namespace game

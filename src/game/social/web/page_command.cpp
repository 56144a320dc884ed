#include "game/social/web/page_command.h"

#include "tarvex/utils/log.h"

namespace game {

void PageCommand::whenRefused(std::string_view function, platform::Callback<> then) {
    bridge().addEventListener(SocialReplies::REQUEST_ERROR,
                              {this, [function, then](const SocialEvent& error) {
                                   if (!error.methodName.empty() && function.ends_with(error.methodName))
                                       then();
                               }});
}

void PageCommand::logReply(std::string_view words, const SocialEvent& reply) {
    tarvex::log::infoch(SOCIAL_CHANNEL, words, reply.data());
}

}  // namespace game

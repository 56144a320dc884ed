/*
 * Turns a refusal from the page, or its silence, into a plain callback on which a waiting command
 * can go on.
 */
#include "game/social/web/page_command.h"

#include "platform/app/timers.h"
#include "tarvex/utils/log.h"

namespace game {

void PageCommand::whenRefused(std::string_view function, platform::Callback<> then) {
    bridge().addEventListener(SocialReplies::REQUEST_ERROR,
                              {this, [function, then](const SocialEvent& error) {
                                   // The error may carry just the tail of the name: "b" matches
                                   // "a.b". An empty name is the tail of any string and would
                                   // match every waiting command.
                                   if (!error.methodName.empty() && function.ends_with(error.methodName))
                                       then();
                               }});
}

void PageCommand::whenUnanswered(std::initializer_list<std::string_view> functions,
                                 const platform::Callback<>& then) {
    constexpr double patienceMs = 15'000;
    for (const std::string_view function : functions) whenRefused(function, then);
    // One limit for all the functions together, counted from this call.
    platform::Timers::after(patienceMs, then);
}

void PageCommand::logReply(std::string_view words, const SocialEvent& reply) {
    tarvex::log::infoch(SOCIAL_CHANNEL, words, reply.data());
}

}  // namespace game

#pragma once

#include "game/callers.h"
#include "game/orlun/integration/social_controller.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/social/social_module.h"

namespace game {

/// A command that speaks to the hosting page, or waits for one that does.
class PageCommand : public platform::Command {
protected:
    static SocialController& bridge() { return SocialController::instance(); }
    SocialModuleMediator& module() const { return *view().get<SocialModuleMediator>(); }

    template <class T>
    static T& bodyOf(const platform::Notification& notification,
                     const char* complaint = "Передан не правильный параметр") {
        return game::bodyOf<T>(notification, complaint);
    }

    /// A page that cannot serve a call says so in place of its reply, and names only the function.
    void whenRefused(std::string_view function, platform::Callback<> then);
    /// For look-ups, which no player keeps open: refused, or not answered in full within a quarter of a
    /// minute.
    void whenUnanswered(std::initializer_list<std::string_view> functions, const platform::Callback<>& then);
    static void logReply(std::string_view words, const SocialEvent& reply);
};

// Each registers the commands of one subject.
void registerPageFriends(platform::Control& control);
void registerPageDialogs(platform::Control& control);
void registerPageChecks(platform::Control& control);

}  // namespace game

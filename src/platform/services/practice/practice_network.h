#pragma once

#include <functional>
#include <vector>

#include "platform/services/practice/sheets.h"
#include "platform/services/practice/stand_in.h"
#include "platform/services/social_network.h"

namespace platform {

/// A social network of a few made-up members, without accounts. Nothing that is sent or posted goes anywhere.
class PracticeNetwork final : public SocialNetwork, private StandIn {
public:
    struct Member {
        std::string id;
        std::string name;
        std::string avatar;  // a link into the content
        std::string gender;
        std::string birthday;  // "03/15/1990"; may be empty
        /// One who does not play can be invited, and plays from the next start on.
        bool plays = true;
    };
    struct Circle {
        Member player;
        std::vector<Member> friends;
    };

    /// The circle is asked for at every use: its names are in the language of the moment.
    PracticeNetwork(std::function<Circle()> circle, Ref<PracticeSheets> sheets);

    void start(std::string_view appId, Callback<Login> onLogin) override;
    bool isAuthenticated() const override { return kept().flag("loggedIn"); }
    void login(std::string_view readPermissions) override;
    void logout() override;

    void ownProfile(std::string_view fields, Reply reply) override;
    void graph(std::string_view path, const Value& params, std::string_view permission, Reply reply) override;
    void gameRequestDialog(const GameRequest& request, Reply reply) override;
    void shareDialog(const Value& params, Reply reply) override;

private:
    void tell(Login state);
    /// True when the player is not logged in; the caller then hears of that.
    bool refuses(const Reply& reply);
    Value friendsPage() const;
    SocialReply invite();

    std::function<Circle()> circle_;
    Ref<PracticeSheets> sheets_;
    Callback<Login> onLogin_;
    const bool invitedBefore_;
    bool isLoggingIn_ = false;
};

}  // namespace platform

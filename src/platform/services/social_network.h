#pragma once

#include <string>
#include <string_view>

#include "platform/core/callback.h"
#include "platform/core/value.h"

namespace platform {

struct SocialReply {
    enum class Outcome { finished, cancelled, failed };

    Outcome outcome = Outcome::failed;
    /// The answer of the graph, or the result of a dialog: its "to" lists who a request went to. The own
    /// profile is an object of the fields asked for ("id", "link", "first_name", "friends" …).
    Value data{};
    std::string error{};

    explicit operator bool() const { return outcome == Outcome::finished; }
};

/// The player's account, his friends, and the dialogs that reach them. Every call is answered once, in a
/// later step; dialogs are shown one at a time.
class SocialNetwork {
public:
    enum class Login { loggedIn, loggedOut, cancelled, failed };
    using Reply = Callback<const SocialReply&>;

    struct GameRequest {
        std::string message;
        std::string recipients{};  // ids, joined by ","
        std::string filter{};      // whom the dialog offers, when there are no recipients
    };

    virtual ~SocialNetwork() = default;

    /// A login of an earlier run that still holds is told as `loggedIn`.
    virtual void start(std::string_view appId, Callback<Login> onLogin) = 0;
    virtual bool isAuthenticated() const = 0;
    virtual void login(std::string_view readPermissions) = 0;
    virtual void logout() = 0;

    /// The fields are joined by ",".
    virtual void ownProfile(std::string_view fields, Reply reply) = 0;
    /// A GET; the path may carry a query.
    virtual void graph(std::string_view path, const Value& params, std::string_view permission,
                       Reply reply) = 0;
    virtual void gameRequestDialog(const GameRequest& request, Reply reply) = 0;
    /// With "message", "link" and "redirect_url".
    virtual void shareDialog(const Value& params, Reply reply) = 0;
};

}  // namespace platform

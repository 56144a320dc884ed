#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/app/files.h"
#include "platform/core/date.h"
#include "platform/core/value.h"
#include "server/message.h"

namespace practice {

using platform::Value;

class State;

/// One request as a feature sees it. What it changes is saved before the answer leaves.
class Call {
public:
    Call(State& state, std::string_view feature, const Value& sent, std::int64_t time, bool again);

    const Value& body;
    /// Seconds since 1970.
    const std::int64_t now;
    /// The same as the request just before: the game has not heard the answer, and tries again.
    const bool isRetry;

    /// The feature's own memory: an object, empty at first. A damaged file may have put anything into it.
    Value& kept();
    /// The player's state as last pushed; empty before the first push. The next login gets it back.
    Value& snapshot();
    /// The number of the level that the player had reached then; 1 before the first push.
    int level();
    int moonLevel();
    /// Whether the player has ever logged in with his friends.
    bool hasLoggedIn() const;
    const std::string& sessionKey() const;

    /// Every login answer carries the value under this key, until a push follows one that did.
    void owe(std::string_view key, Value value);
    /// What is still owed under the key.
    const Value& owed(std::string_view key) const;

    /// The number of the day by the local calendar.
    std::int64_t today() const { return platform::localDay(now * 1000); }
    /// In [0, 1), and always the same for this player, subject and number.
    double chance(std::string_view subject, std::int64_t number = 0) const;

    /// A JSON file of the game's content: "settings/social.json". Absent when there is none.
    const Value& content(std::string_view file) const;
    /// "offline/cms.json".
    const Value& rules() const { return content("offline/cms.json"); }
    /// The player's friends, also the one who does not play yet.
    const Value& birds() const { return content("settings/practice.json")["friends"]; }
    bool isBird(const Value& id) const;
    const platform::Path& folder() const;

private:
    State& state_;
    std::string_view feature_;
};

bool lists(const Value& list, const Value& item);

/// 12 for "level_12" or "moon_12"; 1 for what is no level.
int numberOfLevel(const std::string& alias);

/// The codes that the rules answer with.
enum class Error { postDataRequired = 1, userNotFound = 3, noTemplate = 6, alreadyReceived = 22 };
Value refusal(Error code);

/// A request of the game: JSON in, JSON out.
struct Request {
    struct Field {
        std::string_view key;
        Value::Kind kind;
    };

    std::string_view name;
    Value (*answer)(Call&);
    /// A body without them is refused. "key", where it is sent, is always held against the session's.
    std::vector<Field> needs{};
    /// Only for one that "settings/requests.json" does not list.
    std::string_view path{};
};

/// Anything else that can be asked. A path that ends in "/" stands for all below it.
struct Address {
    std::string_view path;
    Response (*answer)(Call&, const Message&);
};

/// One file's share of the server. A new one gets a row in features.cpp.
struct Feature {
    std::string_view name;
    std::vector<Request> requests{};
    std::vector<Address> addresses{};
    /// Adds its keys to the answer of a login.
    void (*onLogin)(Call&, Value& answer) = nullptr;
    /// Sees a push in `body`; `snapshot()` is still the one before.
    void (*onPush)(Call&) = nullptr;
};

const std::vector<Feature>& features();

}  // namespace practice

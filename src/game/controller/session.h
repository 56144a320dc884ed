#pragma once

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// On "auth", whose body is a handle: logs the player in, at the game's server when he is connected and it
/// answers, else on the device, and hands his whole state and the rules data to the proxies. The handle ends
/// after "DataUpdated".
class AuthMobileCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void dispose() override;

private:
    void chooseRoad();
    void loginLocally();
    void onServerAnswer(const platform::Value& answer);
    void onMerged(const platform::Value& answer);
    void onLoggedIn(const platform::Value& clientState);
    void handOut(const platform::Value& rules);
    void onHandedOut();

    platform::Ref<tarvex::Progress> progress_;
    platform::Value request_;
    platform::Value mainAnswer_;
};

/// A login that comes late: the start had to do without the server, or the server has refused this session
/// since. It waits for the map, the planet or the moon, and asks the server there. What the answer tells is
/// merged into the running game; where it changes the player's world, the game starts anew with it.
class LateLoginCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void askInLobby();
    void onServerAnswer(const platform::Value& answer);
    void onMerged(const platform::Value& answer);
    void onHandedOut();

    static inline platform::Weak<LateLoginCommand> running_;
    bool isFirst_ = false;
};

/// The body of "mergeProgress": the server's login answer, and who gets the final one.
struct MergeProgressVO final : platform::Object {
    MergeProgressVO(platform::Value answer, platform::Callback<const platform::Value&> onMerged)
        : data(std::move(answer)), callBack(std::move(onMerged)) {}
    const platform::Value data;
    const platform::Callback<const platform::Value&> callBack;
};

/// Merges the server's login answer into the local state, pushes the result, and logs in from it.
class MergeProgressCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// On "BindNewFbId": the first social account on a device takes over its state; another one begins anew.
class BindNewFbidCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game

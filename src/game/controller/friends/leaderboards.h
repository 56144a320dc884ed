#pragma once

#include <string>
#include <string_view>

#include "game/httpProtocol/request.h"
#include "platform/facade/facade.h"

namespace game {

/// The body of "RequestEpisodeFriendsProgress".
struct RequestEpisodeFriendsVO final : platform::Object {
    explicit RequestEpisodeFriendsVO(std::string_view episode, platform::Ref<tarvex::Progress> handle = {},
                                     int starCount = 0)
        : episodeAlias(episode), progress(std::move(handle)), stars(starCount) {}

    const std::string episodeAlias;
    const platform::Ref<tarvex::Progress> progress;
    const int stars;  // 0: those that the player has earned there
};

/// Brings the friends' results. They are only nice to have: the caller's handle finishes after two seconds at
/// the latest, also when they are lost, and an answer that comes later is still handed to the proxies. When
/// none comes, the game asks again, for the screen that is up then.
class LeaderBoardCommand : public platform::Command {
protected:
    void request(const platform::Class& board, std::string_view name, platform::Value data,
                 platform::Ref<tarvex::Progress> progress);
    /// The server has answered, and its answer has been handed on.
    virtual void onTold() {}

private:
    void letCallerGoOn();
    void finish();
    void onLost();

    platform::Ref<tarvex::Progress> progress_;
    static inline platform::Weak<LeaderBoardCommand> triesAgain_;
};

class RequestEpisodeFriendsCommand final : public LeaderBoardCommand {
public:
    void execute(const platform::Notification& notification) override;
};

/// On "RequestMoonFriendsProgress", with a handle or nothing.
class RequestMoonFriendsCommand final : public LeaderBoardCommand {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onTold() override;
};

/// Asks for the results of the friends on the screen that is up.
void askForFriendsResults();

}  // namespace game

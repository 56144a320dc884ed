/*
 * Starts the social layer inside a hosting page and reports when the player and the friends are
 * in. InitSocialAPICommand registers the page commands, listens for both results and then sends
 * INIT_API. InitApiCommand connects the bridge, reads the player's profile, and sends first
 * PLAYER_INFO_LOADED and then GET_FRIENDS_INFO. The two results set playerDone_ and friendsDone_,
 * and endWhenDone() closes the handle once both are set.
 */
#include "game/social/web/web_start.h"

#include "game/callers.h"
#include "game/dataBase/drive_data.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/social/web/page_command.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Notification;
using platform::Ref;
using platform::Value;
using tarvex::AppProxy;
using tarvex::log;
using tarvex::Progress;
using tarvex::TickersMediator;

namespace {

// Starting from 0, about a hundred ticks fill the bar.
constexpr double progressPerFrame = 0.01;

/// Connects the bridge and reads the player's own profile. The body is the settings "social". The start goes
/// on without a page that is silent; what that tells later is handed on then.
class InitApiCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        settings_ = notification.value();
        // The bridge and what it knows outlive a reload.
        if (!module().bridge) {
            module().bridge = make<SocialController>(true);
            bridge().init(view().get<tarvex::RootStageMediator>()->stage(),
                          idsOf(model().get<AppProxy>()->getValue("pageOrigins")));
            // Registered together with the bridge, because readProfile() uses it without a check.
            model().reg<PlayerInfoProxy>();
        }
        whenUnanswered({ConnectorConstants::REQUEST_PROFILES}, {this, &InitApiCommand::letStartGoOn});
        bridge().requestProfiles({bridge().selfUid()}, SocialProfile::maskOf(settings_),
                                 {this, &InitApiCommand::finish});
    }

    void letStartGoOn() {
        // The refusal, the time limit and finish() all lead here; the first sends the player and
        // asks for the friends, the rest do nothing.
        if (std::exchange(startHasGoneOn_, true)) return;
        send(ApiCommands::PLAYER_INFO_LOADED, readProfile());
        send(ApiCommands::GET_FRIENDS_INFO, settings_);
    }

    void finish() {
        // In time, the flag is still false: nothing is transferred and letStartGoOn() sends the
        // profile. Late, the start has gone on with a poorer profile, so the full one goes out
        // through transferData() and letStartGoOn() returns at once.
        if (startHasGoneOn_) transferData(Value::object({{"playerData", readProfile()->data()}}));
        letStartGoOn();
        complete();
    }

    Ref<PlayerInfoProxy> readProfile() {
        // front() needs an entry for the player's own id, even when the page has not answered yet.
        const SocialProfile& profile = *bridge().knownProfiles({bridge().selfUid()}).front();
        const Ref<PlayerInfoProxy> player = model().get<PlayerInfoProxy>();
        static_cast<SocialDetails&>(*player) = profile.details();
        player->uid = profile.uid;
        player->namePlayer = profile.text(SocialProfile::FIRST_NAME);
        player->religion = profile.text(SocialProfile::RELIGION);
        // Anything but MALE, an untold value included, becomes FEMALE, so later code meets two
        // values.
        if (player->sex != SocialGender::MALE) player->sex = SocialGender::FEMALE;
        log::infoch(SOCIAL_CHANNEL, "player info success = ", player->data());
        return player;
    }

    Value settings_;
    bool startHasGoneOn_ = false;
};

}  // namespace

void InitSocialAPICommand::execute(const Notification& notification) {
    const auto& start = bodyOf<InitSocialApiVO>(
        notification, "Тело оповещения \"InitSocialAPI\" должно быть экземпляром InitSocialApiVO.");
    progress_ = start.progress;
    // The mediator holds the bridge, so one left from an earlier start is kept, and the bridge
    // with it.
    if (!view().has<SocialModuleMediator>()) view().reg<SocialModuleMediator>();
    registerPageFriends(control());
    registerPageDialogs(control());
    registerPageChecks(control());

    auto& module = *view().get<SocialModuleMediator>();
    // Both listeners must be in place before INIT_API is sent, since it sets off the sends they
    // wait for.
    module.addResponceListener({this, &InitSocialAPICommand::onPlayerInfo}, ApiCommands::PLAYER_INFO_LOADED);
    module.addResponceListener({this, &InitSocialAPICommand::takeFriends}, ApiCommands::FRIENDS_INFO_LOADED);
    if (progress_) view().get<TickersMediator>()->subscribe({this, &InitSocialAPICommand::simulateProgress});

    control().reg<InitApiCommand>(ApiCommands::INIT_API);
    send(ApiCommands::INIT_API, model().get<AppProxy>()->getTypeConfig("social"));
    // The name is needed for this one send; the command already started goes on waiting for the
    // page.
    control().del<InitApiCommand>();
}

/// The page tells nothing of how far it is.
void InitSocialAPICommand::simulateProgress() {
    // The sum is held at 1, as repeated steps of 0.01 do not add up exactly.
    if (progress_->time() < 1) progress_->setTime(std::min(progress_->time() + progressPerFrame, 1.0));
}

void InitSocialAPICommand::onPlayerInfo() {
    if (!model().get<AppProxy>()->isLocal()) return takePlayer();
    // A local run first loads the profile from a file, and takePlayer() follows when that handle
    // ends.
    send(GameNotifications::DRIVE_DATA,
         make<DriveDataVO>("dev/profile.json", Progress::get({this, &InitSocialAPICommand::takePlayer})));
}

void InitSocialAPICommand::takePlayer() {
    const Ref<PlayerProxy> player = model().get<PlayerProxy>();
    auto& info = *model().get<PlayerInfoProxy>();
    // An id the game already has wins over the page's, so the update below cannot change it.
    if (!player->id().empty()) info.uid = player->id();
    player->updateProfile(info.data());
    send(tarvex::BaseNotifications::BIND_FB_ID, player->id());
    send(SocialCommands::PLAYER_INFO_LOADED, player);
    playerDone_ = true;
    endWhenDone();
}

// Runs for the first telling of friends; late ones go through addLateFriends() instead.
void InitSocialAPICommand::takeFriends(const platform::Body& info) {
    const Ref<FriendsProxy> friends = model().get<FriendsProxy>();
    friends->updateData(friendsBlock(info.object<FriendsInfoProxy>()->generateVectorFriendsAll()));
    send(SocialCommands::FRIENDS_INFO_LOADED, friends);
    friendsDone_ = true;
    endWhenDone();
}

void InitSocialAPICommand::endWhenDone() {
    // Two flags, because the order is not fixed: in a local run the friends may arrive while the
    // profile file is still loading.
    if (!playerDone_ || !friendsDone_) return;
    endHandle(progress_);
    complete();
}

}  // namespace game

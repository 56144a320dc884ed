/*
 * Asks the page for the player's groups, likes and reposts and folds the answers into
 * PlayerInfoProxy. A check is started by its SocialCommands name, begins to listen for an
 * ApiCommands completion, and then sends the ApiCommands request that a ListCommand passes to the
 * bridge. The reply comes back as that completion, read() stores it, and the result goes on to the
 * listeners and into the handle. The add button has a request of its own, whose reply is logged
 * and not stored.
 */
#include "game/callers.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/social/web/page_command.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

// Whether the player is in the game's group, has liked it, or has reposted it. Each check is two commands:
// one asks the page, the other waits for that and keeps what it has found.

namespace game {

using platform::Body;
using platform::make;
using platform::Notification;
using platform::Value;
using tarvex::AppProxy;
using tarvex::log;

namespace {

/// Which list of likes is meant, in the words of the network.
struct RepostAndLikeVO final : platform::Object {
    explicit RepostAndLikeVO(Value words) : parameters(std::move(words)) {}
    const Value parameters;
};

// The same id goes out in two forms: with "7" the owner is the number 7 and the pageUrl is
// "/app7". An id that does not begin with a number gives owner 0.
Value ofGamesPage(const platform::Model& model, const char* filter) {
    const std::string& app = model.get<CommonConfigsProxy>()->appId();
    return Value::object({{"type", "sitepage"},
                          {"owner", std::atoi(app.c_str())},
                          {"pageUrl", "/app" + app},
                          {"filter", filter}});
}

// ---- Asking the page ----

/// Tells the page's reply under the name `completion`; a refusal, or silence, counts as an empty list.
class ListCommand : public PageCommand {
protected:
    // Both texts are kept unowned until the reply comes, so they must outlive the call; constants
    // and literals do.
    SocialController::Reply replyAs(std::string_view completion, std::string_view function,
                                    const char* logWords) {
        const SocialController::Reply tell{this, [this, completion, logWords](const SocialEvent& reply) {
                                               logReply(logWords, reply);
                                               send(completion, reply.data());
                                               complete();
                                           }};
        // The substitute event goes through the same lambda as a real reply, so the waiting check
        // hears its completion and can end even when the page has refused.
        whenUnanswered({function}, {this, [tell] { tell({SocialReplies::REQUEST_ERROR}); }});
        return tell;
    }
};

class GroupsCommand final : public ListCommand {
    void execute(const Notification&) override {
        bridge().requestUserGroups(replyAs(ApiCommands::GET_GROUPS_INFO_COMPLETE,
                                           ConnectorConstants::REQUEST_USER_GROUPS, "onGroups "));
    }
};

class GetLikeListCommand final : public ListCommand {
    void execute(const Notification& notification) override {
        const auto& list = bodyOf<RepostAndLikeVO>(notification, "Hе передан правильный параметр ");
        bridge().requestLikeList(
            replyAs(ApiCommands::GET_LIKE_LIST_COMPLETE, ConnectorConstants::GET_LIKE_LIST, "onLikes "),
            list.parameters);
    }
};

// Likes and reposts use the same call of the page and differ in the filter within the parameters.
// The separate completion name keeps a reply from reaching the check that waits for the other
// list.
class GetRepostListCommand final : public ListCommand {
    void execute(const Notification& notification) override {
        const auto& list = bodyOf<RepostAndLikeVO>(notification);
        bridge().requestLikeList(
            replyAs(ApiCommands::GET_REPOST_LIST_COMPLETE, ConnectorConstants::GET_LIKE_LIST, "onRepost "),
            list.parameters);
    }
};

class GetAddButtonCommand final : public PageCommand {
    void execute(const Notification&) override {
        // No time limit here, unlike the lists: the player may leave this dialog open for as long
        // as they like.
        whenRefused(ConnectorConstants::VK_ADD_BUTTON, {this, &GetAddButtonCommand::complete});
        bridge().VKAddButton({this, [this](const SocialEvent& reply) {
                                  logReply("onAddButton ", reply);
                                  complete();
                              }});
    }
};

// ---- Keeping what it says ----

/// The body may be a handle; it ends with what the check has found, now or earlier.
class CheckCommand : public PageCommand {
protected:
    // Call it before sending the request, or a reply that comes at once would find nobody
    // listening. Both names are kept as views until then, so they must outlive the call.
    void waitFor(std::string_view completion, std::string_view tellAs, const Notification& started) {
        progress_ = started.body<tarvex::Progress>();
        module().addResponceListener({this,
                                      [this, tellAs](const Body& reply) {
                                          // read() runs before anything is told, so whoever hears
                                          // `tellAs` or the end of the handle already finds the
                                          // new values in PlayerInfoProxy.
                                          const bool found =
                                              read(reply.value(), *model().get<PlayerInfoProxy>());
                                          send(tellAs, reply);
                                          endHandle(progress_, found);
                                          complete();
                                      }},
                                     completion);
    }
    // Stores the reply in `player` and returns whether the thing has been found, counting earlier
    // finds too. It must cope with a reply that has no list, as a refusal arrives in that form.
    virtual bool read(const Value& reply, PlayerInfoProxy& player) = 0;
    const std::string& gamesGroup() const { return model().get<CommonConfigsProxy>()->appGroup(); }

private:
    platform::Ref<tarvex::Progress> progress_;
};

class CheckGroupsCommand final : public CheckCommand {
    void execute(const Notification& notification) override {
        waitFor(ApiCommands::GET_GROUPS_INFO_COMPLETE, SocialCommands::PLAYER_GROUPS_INFO_COMPLETE,
                notification);
        send(ApiCommands::GET_GROUPS_INFO);
    }

    bool read(const Value& reply, PlayerInfoProxy& player) override {
        player.groups = idsOf(reply["groupsList"]);
        // The list is replaced but the flag is only ever raised here. If inGroup is true from
        // before and the page is now silent, groups becomes empty and the result is true | false,
        // still true.
        return player.inGroup |= anyContains(player.groups, gamesGroup());
    }
};

class CheckLikesCommand final : public CheckCommand {
    void execute(const Notification& notification) override {
        waitFor(ApiCommands::GET_LIKE_LIST_COMPLETE, SocialCommands::GET_LIKE_LIST_COMPLETE, notification);
        const auto& app = *model().get<AppProxy>();
        // A network other than these two gets an empty object, so the request goes out with no
        // filter.
        Value list = Value::object();
        if (app.isVK()) list = ofGamesPage(model(), "likes");
        if (app.isOK()) list = Value::object({{"format", "json"}, {"like_id", gamesGroup()}});
        send(ApiCommands::GET_LIKE_LIST, make<RepostAndLikeVO>(list));
    }

    /// One network lists who likes the game, another what the player likes.
    bool read(const Value& reply, PlayerInfoProxy& player) override {
        const auto& app = *model().get<AppProxy>();
        player.likeIds = idsOf(reply["likeList"]);
        // Who is sought depends on whose list it is: the player's id among those who like the
        // game, or the game's group among what the player likes. As with the groups, an empty
        // reply does not undo an earlier find.
        if (app.isVK()) player.wasLiked |= anyContains(player.likeIds, model().get<PlayerProxy>()->id());
        if (app.isFB()) player.wasLiked |= anyContains(player.likeIds, gamesGroup());
        return player.wasLiked;
    }
};

class CheckRepostsCommand final : public CheckCommand {
    void execute(const Notification& notification) override {
        waitFor(ApiCommands::GET_REPOST_LIST_COMPLETE, SocialCommands::GET_REPOST_LIST_COMPLETE,
                notification);
        send(ApiCommands::GET_REPOST_LIST, make<RepostAndLikeVO>(ofGamesPage(model(), "copies")));
    }

    bool read(const Value& reply, PlayerInfoProxy& player) override {
        player.repostIds = idsOf(reply["likeList"]);
        // The log line also makes the call to checkRepost(), after the new ids are stored and
        // before wasReposted is read. Taking the line out would take that call out too.
        log::warning("игрок запостил - ", player.checkRepost());
        return player.wasReposted;
    }
};

// Passes the request on and ends without waiting, since there is no result to keep.
class CheckAddedButtonCommand final : public platform::SimpleCommand {
    void execute(const Notification&) override {
        send(ApiCommands::GET_ADDBUTTON_INFO);
        complete();
    }
};

}  // namespace

// The names go in pairs, and both of a pair are needed: the check under the SocialCommands name
// sends the ApiCommands name and waits for its completion.
void registerPageChecks(platform::Control& control) {
    control.reg<CheckGroupsCommand>(SocialCommands::PLAYER_GROUPS_INFO);
    control.reg<GroupsCommand>(ApiCommands::GET_GROUPS_INFO);
    control.reg<CheckLikesCommand>(SocialCommands::GET_LIKE_LIST);
    control.reg<GetLikeListCommand>(ApiCommands::GET_LIKE_LIST);
    control.reg<CheckRepostsCommand>(SocialCommands::GET_REPOST_LIST);
    control.reg<GetRepostListCommand>(ApiCommands::GET_REPOST_LIST);
    control.reg<CheckAddedButtonCommand>(SocialCommands::PLAYER_ADDBUTTON_INFO);
    control.reg<GetAddButtonCommand>(ApiCommands::GET_ADDBUTTON_INFO);
}

}  // namespace game

/*
 * Answers social requests from a made-up circle of members and two kept flags, "loggedIn" and
 * "invited". Requests for data and dialogs first pass refuses, which answers for them when nobody
 * is logged in. Dialogs show a sheet and reply from its callback; the rest is answered without
 * one. The login callback is stored by start, so start has to come before login and logout.
 */
#include "platform/services/practice/practice_network.h"

#include <sstream>

namespace platform {

namespace {

using Outcome = SocialReply::Outcome;

const SocialReply& cancelled() {
    static const SocialReply reply{.outcome = Outcome::cancelled, .error = "The player has cancelled."};
    return reply;
}

Value profileOf(const PracticeNetwork::Member& member) {
    const Value picture = Value::object({{"data", Value::object({{"url", member.avatar}})}});
    return Value::object({{"id", member.id},
                          {"first_name", member.name},
                          {"last_name", ""},
                          {"gender", member.gender},
                          {"birthday", member.birthday},
                          {"link", ""},
                          {"picture", picture},
                          {"installed", true}});
}

// The same ids stand under both keys, so a reader of either one finds them.
SocialReply sentTo(const Value& ids) {
    return {Outcome::finished, Value::object({{"to", ids}, {"recipients", ids}, {"result", "success"}})};
}

}  // namespace

// The "invited" flag is read once, here. An invitation sent during this run changes what is kept
// but not this copy, so new players join the friends only after the next start.
PracticeNetwork::PracticeNetwork(std::function<Circle()> circle, Ref<PracticeSheets> sheets)
    : StandIn("social"),
      circle_(std::move(circle)),
      sheets_(std::move(sheets)),
      invitedBefore_(kept().flag("invited")) {}

void PracticeNetwork::start(std::string_view, Callback<Login> onLogin) {
    onLogin_ = std::move(onLogin);
    if (isAuthenticated()) tell(Login::loggedIn);
}

void PracticeNetwork::login(std::string_view) {
    // The exchange sets the flag and returns its old value: a second call while the sheet is open
    // shows no other sheet and gets no callback of its own.
    if (std::exchange(isLoggingIn_, true)) return;
    sheets_->show({PracticeSheet::Kind::login},
                  {life(), [this](bool agreed) {
                       // Cleared before the callback, so that a handler can start another login
                       // from within it.
                       isLoggingIn_ = false;
                       if (!agreed) return onLogin_(Login::cancelled);
                       // A login counts only once it has been written; otherwise the game hears of
                       // a failure.
                       onLogin_(keep("loggedIn", true) ? Login::loggedIn : Login::failed);
                   }});
}

void PracticeNetwork::logout() {
    keep("loggedIn", false);
    tell(Login::loggedOut);
}

void PracticeNetwork::tell(Login state) {
    later({life(), [this, state] { onLogin_(state); }});
}

// When this returns true the reply has been given already, so the caller must return without
// answering again.
bool PracticeNetwork::refuses(const Reply& reply) {
    if (!isAuthenticated()) answer(reply, {.error = "The player is not logged in."});
    return !isAuthenticated();
}

Value PracticeNetwork::friendsPage() const {
    Value players = Value::list();
    for (const Member& member : circle_().friends) {
        // With two friends who play and one who does not, the page lists two, and all three once
        // an invitation was kept before this start.
        if (member.plays || invitedBefore_) players.push(profileOf(member));
    }
    return Value::object({{"data", players}});
}

void PracticeNetwork::ownProfile(std::string_view, Reply reply) {
    if (refuses(reply)) return;
    Value profile = profileOf(circle_().player);
    profile.set("friends", friendsPage());
    answer(reply, {Outcome::finished, profile});
}

void PracticeNetwork::graph(std::string_view path, const Value&, std::string_view, Reply reply) {
    if (refuses(reply)) return;
    // A prefix is enough here, so "/me/friends?limit=5" also matches, while the likes need the
    // exact path.
    if (path.starts_with("/me/friends")) return answer(reply, {Outcome::finished, friendsPage()});
    if (path == "/me/likes")
        return answer(reply, {Outcome::finished, Value::object({{"data", Value::list()}})});
    answer(reply, {.error = "There is nothing at " + std::string(path) + '.'});
}

void PracticeNetwork::gameRequestDialog(const GameRequest& request, Reply reply) {
    if (refuses(reply)) return;
    if (request.recipients.empty()) {
        sheets_->show({PracticeSheet::Kind::invitation, request.message},
                      {life(), [this, reply](bool agreed) { reply(agreed ? invite() : cancelled()); }});
        return;
    }
    // The player has chosen them already, and the game asks once for each: no sheet.
    Value ids = Value::list();
    std::istringstream recipients(request.recipients);
    // Ids are split at commas and not trimmed: "12,15" gives two, "12,,15" has an empty one in the
    // middle, and a trailing comma adds none.
    for (std::string id; std::getline(recipients, id, ',');) ids.push(id);
    answer(reply, sentTo(ids));
}

// Runs only after the player has agreed. One flag stands for the whole circle, so all friends who
// do not play yet are invited together.
SocialReply PracticeNetwork::invite() {
    Value ids = Value::list();
    for (const Member& member : circle_().friends) {
        if (!member.plays) ids.push(member.id);
    }
    return keep("invited", true) ? sentTo(ids) : SocialReply{.error = "The invitation could not be kept."};
}

void PracticeNetwork::shareDialog(const Value& params, Reply reply) {
    if (refuses(reply)) return;
    sheets_->show({PracticeSheet::Kind::share, params.text("message")},
                  {life(), [reply](bool agreed) {
                       // Agreement gives a finished reply with an empty object, as there is no
                       // post to name.
                       reply(agreed ? SocialReply{Outcome::finished, Value::object()} : cancelled());
                   }});
}

}  // namespace platform

/*
 * Turns arbitrary bytes into damaged saved states and server answers, and throws when the game
 * does not cope with them. areEdits decides how the bytes are read: as small edits to sound data,
 * or as the data itself. Edited data goes through a whole played game in lookAround, while raw
 * data goes only through the reader or the login merge, which need no Player. Either way the
 * counts must stay sane, and on the server's side progress must not be lost.
 */
#include "support/data_trials.h"

#include <array>
#include <map>
#include <stdexcept>

#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/saved_state.h"
#include "platform/app/url_loader.h"
#include "support/levels.h"
#include "support/wanderer.h"

using namespace game;
using platform::Files;
using platform::UrlLoader;
using platform::Value;
using Bytes = std::span<const std::uint8_t>;

namespace {

constexpr int level = 45;

/// Four bytes: where, and what.
struct Edit {
    static constexpr std::size_t size = 4;

    // Needs at least four bytes, which the loops that make edits check first. The place is
    // big-endian, up to 65535, and is brought into range only in apply.
    explicit Edit(Bytes bytes) : place(bytes[0] * 256u + bytes[1]), kind(bytes[2]), choice(bytes[3]) {}

    std::size_t place;
    std::uint8_t kind;
    std::uint8_t choice;
};

/// The value and everything in it, each ready to be changed.
void collect(Value& value, std::vector<Value*>& all) {
    // The value itself comes before its contents, so the list is never empty and index 0 is the
    // root. The pointers lead into the tree and hold only until its structure changes, which is
    // why each edit collects anew.
    all.push_back(&value);
    for (std::size_t i = 0; i < value.items().size(); ++i) collect(value.edit(i), all);
    for (std::size_t i = 0; i < value.fields().size(); ++i)
        collect(value.edit(std::string(value.fields()[i].first)), all);
}

void apply(const Edit& edit, Value& data) {
    static const Value oddities = platform::parseJson(R"([null, true, false, -1, 0, 1, 0.5, 61, 2147483647,
        -2147483648, 4294967296, 9007199254740992, 1e300, -1e300, "", "7", "NaN", "{0}", "level_0", "level_60",
        "level_999", "level_-1", "moon_10", "moon_99", "episode_1", "episode_5", "moon_episode_2", "coins", "../x",
        [], [null], [[]], [{}], [1, "a"], {}, {"alias": "x", "count": -5}, {"error": 1}])");
    std::vector<Value*> all;
    collect(data, all);
    // In {"coins": 5, "items": [1, 2]} there are five values: the root, 5, the list, 1 and 2.
    // Place 7 gives 7 % 5 = 2, the list.
    Value& target = *all[edit.place % all.size()];
    // Kinds 0, 1 and 2 have one remainder each; the other five all put in an oddity.
    switch (edit.kind % 8) {
        case 0:  // something that belongs elsewhere
            // The trip through JSON makes a copy of its own, which matters when the chosen value
            // contains the target or lies inside it.
            target = platform::parseJson(toJson(*all[(edit.place + 1 + edit.choice) % all.size()]));
            break;
        case 1:
            // An object loses a field, while a list gets one of its records twice. Anything else,
            // or an empty one, stays as it is.
            if (target.isObject() && target.size() > 0)
                target.erase(std::string(target.fields()[edit.choice % target.size()].first));
            if (target.isList() && target.size() > 0) target.push(target.at(edit.choice % target.size()));
            break;
        case 2:
            // A text grows to at most 255 * 8 = 2040 letters; any other value becomes a number
            // from 0 to 255.
            target = target.isText() ? Value(std::string(edit.choice * 8u, 'W')) : Value(int{edit.choice});
            break;
        default:
            target = oddities.at(edit.choice % oddities.size());
    }
}

void require(bool holds, const char* what) {
    if (!holds) throw std::runtime_error(what);
}

/// Whatever of it he is offered.
void tapThrough(Player& player, Wanderer& wanderer, std::initializer_list<const char*> buttons) {
    wanderer.comeToRest();
    for (const char* button : buttons) {
        tapFirstOf(player, {button});
        player.wait(1);
    }
}

// Opens the windows first, then wins a level. The counts are checked in the running game and again
// after a restart an hour later.
void lookAround(Player& player) {
    Wanderer wanderer(player);
    tapThrough(player, wanderer, {"btnQuest", "btnTake"});
    tapThrough(player, wanderer, {"btnEvents", "tabRating"});
    tapThrough(player, wanderer, {"btnFortune", "btnRoll"});
    tapThrough(player, wanderer, {"btnAddMoney", "btnBuy", "practiceSheet.btnYes"});
    tapThrough(player, wanderer, {"btnMoon"});
    wanderer.findALevel();
    winLevel(player);
    wanderer.comeToRest();
    requireSaneCounts(player.state());
    player.restart(3600);
    wanderer.comeToRest();
    requireSaneCounts(player.state());
}

/// With tasks, an event, offers and a gift in it.
Value soundState() {
    Player player({.level = level, .moonLevel = 3, .connected = true, .dailyBonus = true});
    lookAround(player);
    return SavedState::write(player.state(), Player::firstDate);
}

// No game is needed to read a file or to merge a login: of these the fuzzers get many tries.

LocalState stateFrom(const Value& file) {
    static const Value rules =
        platform::parseJson(platform::textOf(*Files::read(Files::contentFolder() / "offline/cms.json")));
    LocalState state;
    state.cms = rules;
    SavedState::read(file, state, Player::firstDate);
    return state;
}

void requireSound(const LocalState& state) {
    requireSaneCounts(state);
    // What was read must also survive being written: the bytes have to parse back into an object.
    require(platform::parseAmf(toAmf(SavedState::write(state, Player::firstDate))).isObject(),
            "the state cannot be saved");
}

void tryFile(Bytes bytes) {
    const test::QuietLog log;
    requireSound(stateFrom(platform::parseAmf(bytes)));
}

void tryLogin(Bytes bytes) {
    // Played and read once, then copied for each try, so that no merge sees what an earlier one
    // left behind.
    static const LocalState before = stateFrom(soundState());
    const test::QuietLog log;
    LocalState state = before;
    const auto unconfirmed = platform::make<ProgressBuffer>();
    mergeLogin(platform::parseJson(platform::textOf(bytes)), state, *unconfirmed, Player::firstDate);
    requireSound(state);
    // A login may move the open level forward but never back, whatever the answer says.
    require(aliasNumber(state.curentOpenLevelAlias) >= aliasNumber(before.curentOpenLevelAlias),
            "progress is lost");
    require(state.getWorldEpisodeData(state.curentOpenLevelAlias).isSet(), "the open level is unknown");
}

}  // namespace

void trySavedState(Bytes bytes) {
    static const Value sound = soundState();
    if (bytes.empty()) return;
    if (!areEdits(bytes)) return tryFile(bytes.subspan(1));

    Value file = sound;
    // The first byte is no part of an edit, and an incomplete edit at the end is dropped: ten
    // bytes make two edits, with one left over.
    for (Bytes rest = bytes.subspan(1); rest.size() >= Edit::size; rest = rest.subspan(Edit::size))
        apply(Edit(rest), file);
    // An odd first byte plays the edited state connected, an even one without a connection.
    Player player({.level = level,
                   .connected = bytes[0] % 2 == 1,
                   .dailyBonus = true,
                   .around = [&](test::Outside&) { Files::replace(Player::stateFile(), toAmf(file)); },
                   .errors = {""}});
    lookAround(player);
}

void tryServerAnswers(Bytes bytes) {
    if (!areEdits(bytes)) return tryLogin(bytes);

    // "auth" stands here twice, so it is picked about twice as often as any other.
    static constexpr std::array requests{"auth",
                                         "auth",
                                         "serverTest",
                                         "mergeProgress",
                                         "paymentMobile",
                                         "acceptMessage",
                                         "questsGetInfoCache",
                                         "smartOffersInfo",
                                         "cacheEventInfo",
                                         "cacheEventReward",
                                         "gainedRating",
                                         "showBotRating",
                                         "leaderBoard",
                                         "moonLeaderBoard"};
    // It comes to its senses: one that disowns the session every time rightly keeps the player out.
    constexpr int mostLies = 5;
    std::map<std::size_t, int> lies;
    const auto spoil = [&](const std::string& url, std::vector<std::uint8_t>& answer) {
        // A record is five bytes: one for the request, four for the edit. Records for the same
        // request add up, as each one parses what the one before has written.
        for (Bytes rest = bytes; rest.size() > Edit::size; rest = rest.subspan(1 + Edit::size)) {
            if (url.find(std::string("/api/") + requests[rest[0] % requests.size()]) == url.npos) continue;
            // The number of bytes left differs for each record and so serves as its key: ten bytes
            // give records 10 and 5. Each spoils its first five matching answers and then leaves
            // them alone.
            if (++lies[rest.size()] > mostLies) continue;
            Value data = platform::parseJson(platform::textOf(answer));
            apply(Edit(rest.subspan(1)), data);
            const std::string text = toJson(data);
            answer.assign(text.begin(), text.end());
        }
    };
    const auto standBetween = [&](test::Outside&) {
        // The initialiser takes the network that was there before the assignment, so the wrapper
        // calls that one and not itself.
        UrlLoader::otherNetwork = [spoil,
                                   server = UrlLoader::otherNetwork](const platform::UrlRequest& request) {
            UrlLoader::LateAnswer late = server(request);
            // The server has already handled the request, so only what the game hears is changed,
            // not what the server knows.
            spoil(request.url, late.answer.bytes);
            return late;
        };
    };
    Player player(
        {.level = level, .connected = true, .dailyBonus = true, .around = standBetween, .errors = {""}});
    lookAround(player);
    player.restart(3 * 86'400);  // the event has ended, and letters have come
    Wanderer(player).findALevel();
    requireSaneCounts(player.state());
    // The level before the open one must still have its stars after all the spoilt answers.
    require(player.state().starsOf(levelAlias(level - 1)) > 0, "a won level is lost");
}

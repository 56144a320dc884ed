// What a player has on two devices, in every order of events, by the game's own functions: goods that are
// merged by rules of their own, and mishaps of which the model in devices_test.cpp knows nothing.

#include <doctest/doctest.h>

#include "devices/real_rules.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "platform/facade/facade.h"
#include "support/folder.h"

using namespace game;
using devices::Event;
using platform::Value;
using real::Device;
using real::Server;
using real::Trial;

namespace {

// Small enough to be counted by hand: of the 20 feathers in haveFeathers, fence leaves 20 - 8 + 3
// = 15, and well then leaves 13. The second episode puts a gate behind level_2. The text serves
// twice, as cms.json for the local server and as the rules of the first world.
const char* const rules = R"({
    "game_config": {"init": {"level": "level_1", "lives": 5}},
    "gameplay_map": {"episodes": [{"alias": "episode_1", "levels": [{"alias": "level_1"}, {"alias": "level_2"}]},
                                  {"alias": "episode_2", "levels": [{"alias": "level_3"}]}]},
    "meta": {"metas": [{"alias": "fence", "feather": 8, "rewards": [{"type": "feather", "count": 3}]},
                       {"alias": "well", "feather": 2, "rewards": []}]}
})";

TimeStamp now() { return platform::Clock::epochMs(); }

/// The same happens on the device and in the ledger.
template <void (*deed)(LocalState&)>
bool both(Device& device, Server& server) {
    // Time is caught up before the deed, so that it meets the goods as they stand now, and once
    // more after it. server.his is the ledger against which isRight later holds the device. The
    // result true says that the deed has taken place; acceptLetter can also decline.
    for (LocalState* state : {&device.state, &server.his})
        state->catchUp(now()), deed(*state), state->catchUp(now());
    return true;
}

/// With this state in the place of the running game's.
void with(LocalState& state, const std::function<void()>& rule) {
    // The game's own functions work on the one state behind OfflineProxy::get(), so the given
    // state is copied in, changed there and copied back. The proxy must be registered, which Local
    // does. The state that was there before is not put back; the next call overwrites it.
    LocalState& local = OfflineProxy::get();
    local = state;
    rule();
    state = local;
}

template <const char* ruin>
void repair(LocalState& state) {
    with(state,
         [] { platform::make<RequestMetaQuestDoneOffline>()->loadData(Value::object({{"alias", ruin}})); });
}
// Named arrays, because a string literal cannot be a template argument.
constexpr char fence[] = "fence", well[] = "well";

/// A life from a friend. The ledger has it as soon as one of the devices has it.
template <bool isAnswered>
bool acceptLetter(Device& device, Server& server) {
    if (!device.hasLetter || !device.waiting.isEmpty()) return false;
    const Value letter = Value::object(
        {{"alias", "accept_life"}, {"friends", Value::list({"1002"})}, {"device", device.state.deviceId}});
    const Value answer = real::ask(server, "acceptMessage", letter);
    // The server has handled the request, but the device does not hear of it: its letter stays,
    // and it may ask again.
    if (!isAnswered) return true;
    device.hasLetter = answer["accepted"].size() == 0;
    // Set and not added, so a letter that both devices try to accept counts once: the 3 lives of
    // haveLives and one more are 4. This holds because the budget of these trials names no half
    // hours in which a life could grow.
    if (!device.hasLetter) server.his.lives = 4;
    with(device.state, [&] {
        platform::make<HTTPRequestVO>(platform::classOf<RequestAcceptMessage>(), letter)
            ->makeAdapter()
            ->response(answer);
    });
    return true;
}

std::string feathersOf(const LocalState& state) { return std::to_string(state.feather); }
std::string repairsOf(const LocalState& state) {
    // A sorted copy, since two states may hold the same repairs in a different order.
    LocalState::Aliases ruins = state.metaQuests;
    std::ranges::sort(ruins);
    return feathersOf(state) + toJson(toValue(ruins));
}
std::string livesOf(const LocalState& state) {
    const TimeStamp minutes = state.livesTimeStamp > 0 ? (now() - state.livesTimeStamp) / 60'000 : 0;
    return std::to_string(state.lives) + " and " + std::to_string(minutes) + " minutes";
}
int unlimitedMinutes(const LocalState& state) {
    // unlimitLivesCount is in seconds. With 3600 of them and half an hour gone, 3600 - 1800 = 1800
    // gives 30 minutes; time that has run out gives 0 and never less.
    const double gone = static_cast<double>(now() - state.unlimitLivesTimeStamp) / 1000;
    return std::max(static_cast<int>(state.unlimitLivesCount - gone) / 60, 0);
}
std::string unlimitedOf(const LocalState& state) { return std::to_string(unlimitedMinutes(state)); }
std::string gateOf(const LocalState& state) {
    const TimeStamp since = state.unlockEpisodeTimeStamp > 0 ? now() - state.unlockEpisodeTimeStamp : 0;
    return state.curentOpenLevelAlias + ", " + std::to_string(state.helpers.size()) + " friends, " +
           std::to_string((state.unlockEpisodeTimeCont * 1000 - static_cast<double>(since)) / 60'000) +
           " minutes";
}
template <std::string (*figures)(const LocalState&)>
bool isSame(const LocalState& has, const LocalState& his) {
    return figures(has) == figures(his);
}

void haveFeathers(LocalState& state) { state.feather = 20; }
constexpr auto gainFeather = both<[](LocalState& state) { ++state.feather; }>;
constexpr auto spendFeather = both<[](LocalState& state) { --state.feather; }>;

void haveLives(LocalState& state) { state.lives = 3, state.livesTimeStamp = now(); }
constexpr auto getLife = both<[](LocalState& state) { ++state.lives; }>;
constexpr auto loseLife = both<[](LocalState& state) { state.earth().charge(now()); }>;

constexpr auto getAnHour = both<[](LocalState& state) {
    state.credit(Value::list({Value::object({{"type", "unlimit_life"}, {"count", 60}})}));
}>;

constexpr double hour = 3600;
void standAtGate(LocalState& state) {
    state.openLevel(2);
    state.lockedEpisodeAlias = "episode_1";
    state.unlockEpisodeTimeCont = 3 * hour, state.unlockEpisodeTimeStamp = now();
}
constexpr auto getHelp = both<[](LocalState& state) {
    // The same friend helps once: a second call finds helpers filled and changes nothing.
    if (state.standsAtGate() && state.helpers.empty()) state.helpers.push_back("1002");
}>;
/// On each of two devices such a video helps, but only once.
constexpr auto watchVideo = both<[](LocalState& state) {
    // A limit and not a subtraction: 3 hours become 1, and a second video leaves it at 1. Half an
    // hour after the start, 30 minutes remain.
    state.unlockEpisodeTimeCont = std::min(state.unlockEpisodeTimeCont, hour);
}>;

// begin prepares the goods, gain and spend are the two deeds from which the orders of events are
// made, and figures puts the goods into words. isRight gets the device's state first and the
// ledger's second. Where isSame would be too strict, the trial states the difference that it
// permits.
const Trial trials[]{
    {.what = "a repair costs its feathers once, and pays its gift once",
     .budget = {.deeds = 2},
     .begin = haveFeathers,
     .gain = both<repair<fence>>,
     .spend = both<repair<well>>,
     .figures = repairsOf,
     .isRight = isSame<repairsOf>},
    {.what = "lives are gained and lost together, give or take what a full set does not grow",
     .budget = {.deeds = 2, .halfHours = 1},
     .begin = haveLives,
     .gain = getLife,
     .spend = loseLife,
     .figures = livesOf,
     .isRight = [](const LocalState& has,
                   const LocalState& his) { return std::abs(has.lives - his.lives) <= 1; }},
    {.what = "unlimited time adds up, but for what has run down on both devices",
     .budget = {.deeds = 2, .troubles = 1, .halfHours = 1},
     .begin = [](LocalState&) {},
     .gain = getAnHour,
     .spend = getAnHour,
     .figures = unlimitedOf,
     .isRight =
         [](const LocalState& has, const LocalState& his) {
             // Two hours from two devices make 120 minutes in the ledger, and 90 after half an
             // hour. If each device held one of them meanwhile, that half hour ran down on both,
             // and 30 + 30 = 60 remain, 30 fewer. Any other difference counts as wrong, also more
             // time than the ledger has.
             const int lost = unlimitedMinutes(his) - unlimitedMinutes(has);
             return lost == 0 || lost == 30;
         }},
    {.what = "a friend's help and a video at the gate count on both devices",
     .budget = {.deeds = 2, .halfHours = 1},
     .begin = standAtGate,
     .gain = getHelp,
     .spend = watchVideo,
     .figures = gateOf,
     .isRight = isSame<gateOf>},
    {.what = "a friend's letter brings one life, whoever accepts it, and whether he hears the answer or not",
     .budget = {.deeds = 2, .troubles = 1},
     .begin = haveLives,
     .gain = acceptLetter<true>,
     .spend = acceptLetter<false>,
     .figures = livesOf,
     .isRight = isSame<livesOf>},
    {.what = "nothing is lost when the server loses its memory",
     .budget = {.deeds = 1, .mishaps = 1},
     .begin = haveFeathers,
     .gain = gainFeather,
     .spend = spendFeather,
     .figures = feathersOf,
     .isRight = [](const LocalState& has, const LocalState& his) { return has.feather >= his.feather; },
     .mishap = Event::forget},
    {.what = "on a full disk the last deed may be lost, and nothing else",
     .budget = {.deeds = 1, .mishaps = 1},
     .begin = haveFeathers,
     .gain = gainFeather,
     .spend = spendFeather,
     .figures = feathersOf,
     .isRight = [](const LocalState& has,
                   const LocalState& his) { return has.feather == 20 || has.feather == his.feather; },
     .mishap = Event::fill},
    {.what = "a device that was restored from another, and has its name, does no harm",
     .budget = {.deeds = 1, .troubles = 1},
     .begin = haveFeathers,
     .gain = gainFeather,
     .spend = spendFeather,
     .figures = feathersOf,
     .isRight = isSame<feathersOf>,
     .isCopied = true},
};

/// The local server, without the game around it.
struct Local {
    Local() {
        platform::Files::setPrivateFolder(folder / "player");
        platform::Files::setContentFolder(folder / "content");
        platform::Files::replace(folder / "content/offline/cms.json", platform::bytesOf(rules));
        model.reg<OfflineProxy>();
    }
    // The proxy goes while the folder still exists, since members are destroyed after this body.
    // The content folder and the clock are set for the whole process, so they are reset here and
    // later tests do not inherit them.
    ~Local() {
        model.del<OfflineProxy>();
        platform::Files::setContentFolder({});
        platform::Clock::setEpochMs(-1);
    }
    test::Folder folder;
    platform::Model& model = platform::Facade::instance().model;
};

void tryAll(int moreTroubles) {
    const Local local;
    // Copied, so that the raised budget stays out of the shared table.
    for (Trial trial : trials) {
        CAPTURE(trial.what);
        trial.budget.troubles = trial.budget.troubles + moreTroubles;
        const real::World first = real::beginning(trial, platform::parseJson(rules));
        const devices::Found found = searchFault(first);
        // way holds the events that lead to a wrong end; it is empty when the search has found
        // none.
        CHECK_MESSAGE(found.way.empty(), told(first, found.way));
    }
}

}  // namespace

TEST_CASE("what is merged by rules of its own is right in every order of events") { tryAll(0); }

TEST_SUITE("long") {
    TEST_CASE("what is merged by rules of its own is right in every order of events, more of it") {
        // One more trouble for each trial: those without one get their first, those with one a
        // second.
        tryAll(1);
    }
}

/*
 * Keeps the state of the gate that bars the way out of an episode and decides when it opens. A
 * transfer fills the proxy through updateData(), and the command after it compares the gate with
 * the map and the number of helpers. Each second the ticker mends the countdown and asks for the
 * opening once the dial stands at 0. The proxy shares two values with the saved offline state: the
 * remaining wait, and the alias of a gate whose opening the player has not yet seen.
 */
#include "game/dataBase/gates/episodes.h"

#include <algorithm>

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/countdown.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::make;
using platform::Value;
using Gate = SrvEpisodeUnlock;

namespace {

/// The local server, which counts to the millisecond, is to be done before the dial.
constexpr int graceSeconds = 2;
// Bounds a wait before it is cast to an integer, as casting a double beyond the type's range is
// undefined. It also keeps the usual remainder within the int that dialSeconds() returns.
constexpr double longestWait = 1e9;

struct UpdateEpisodeUnlockDataCommand final : UpdateCommand<EpisodesProxy> {
    std::string wrongBodyMessage() const override {
        return "Тело оповещения EpisodeUnlockUpdateDataCommand должно быть объектом UpdateDataVO.";
    }
};

}  // namespace

// goalTime_ stays as it is when the time is up, so the request to unlock goes out again each
// second until the gate or its countdown changes.
struct EpisodesTickerCommand final : platform::Command {
    void execute(const platform::Notification&) override {
        if (EpisodesProxy& gate = *model().get<EpisodesProxy>(); gate.goalTime_ != 0) {
            gate.mendCountdown();
            // Settled before the tick is sent, so that nothing its listeners do to the gate can
            // alter the answer.
            const bool due = gate.isLock() && gate.dialSeconds() == 0;
            send(GameNotifications::EPISODE_UNLOCK_TICK);
            if (due)
                send(GameNotifications::UNLOCK_EPISODE,
                     make<EpisodeUnlockVO>(EpisodeUnlockType::UNLOCK_BY_TIME));
        }
        complete();
    }
};

/// Opens a gate that the map has lost, or for which enough friends have come. Without a gate, help is of no
/// use.
struct EpisodeAfterUpdateCommand final : platform::Command {
    void execute(const platform::Notification&) override {
        if (EpisodesProxy& gate = *model().get<EpisodesProxy>(); gate.isLock()) {
            const EpisodeData* const gated = world().getEpisodeByAlias(gate.alias_);
            const EpisodeData* const reached = world().lastUnlockedEpisode();
            // The gate lies further on than this world has reached, say in episode 5 when the last
            // unlocked one is 3. The saved alias must go as well, or recall() would bring the gate
            // back with the next empty block.
            if (gated && reached && gated->order() > reached->order()) {
                gate.celebrated();  // another player has stood before it
                gate.setUnlock();
            } else if (gated && !gated->lock()) {
                // Cleared before the notification, so that a later update does not find the same
                // gate and announce it again.
                gate.setUnlock();
                send(GameNotifications::UNLOCK_EPISODE,
                     make<EpisodeUnlockVO>(EpisodeUnlockType::UNLOCK_BY_UNLOCK));
            } else if (gate.helpers_.size() >= EpisodesProxy::NEED_COUNT_PUZZLES &&
                       !screens::levelIsOnScreen()) {
                openWithFriends(gate);
            }
        }
        // Asks for the proxy's state anew, since the branches above may have just changed it. A
        // gate that is open but not yet celebrated counts as not shut, so its help is dropped too.
        if (!model().get<EpisodesProxy>()->isShut() && !screens::levelIsOnScreen()) dropStaleHelp();
        complete();
    }

    void dropStaleHelp() {
        const auto isStale = [](const MessageItem& message) {
            return message.type == SrvAcceptMessageType::ACCEPT_HELP && !message.isUnderWay;
        };
        for (const auto& message : model().get<MessagesProxy>()->generateItemsList(isStale))
            send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
    }

    void openWithFriends(EpisodesProxy& gate) {
        // Emptied first: with three helpers still in place, an update set off by the transfer
        // below could open the gate a second time.
        gate.helpers_.clear();
        screens::celebrateFriendsHelp(gate.alias_);
        // The offline request makes the answer and the ordinary one reads it, so this opening
        // reaches the proxies by a transfer like other answers.
        const Value answer = make<RequestEpisodeUnlockOffline>()->loadData(nullptr);
        transferData(make<RequestEpisodeUnlock>()->response(answer));
        sendAnalytics(TrackEvent::EPISODE_UNLOCK,
                      make<EpisodeUnlockAddition>(EpisodeUnlockType::UNLOCK_BY_FRIEND,
                                                  world().lastUnlockedEpisode()->alias()));
    }
};

void EpisodesProxy::onRegister() {
    onTransfer<UpdateEpisodeUnlockDataCommand>();
    afterTransfer<EpisodeAfterUpdateCommand>();
    on<EpisodesTickerCommand>(tarvex::BaseNotifications::TICKER_STEP_SECOND);
}

// No block leaves the gate as it was, an empty one means that there is none, and a filled one sets
// or completes it. The countdown changes just when the block has a time, so news of a helper does
// not restart it.
void EpisodesProxy::updateData(const Value& data) {
    const Value& block = data[Gate::BLOCK];
    if (!block.isObject()) return;
    if (block.size() == 0) return recall();

    readKey(block, Gate::ALIAS, alias_);
    if (alias_.empty()) return;  // help that has come too late
    locked_ = true;
    readHelpers(block[Gate::HELPERS]);
    if (double seconds = 0; readKey(block, Gate::TIME_END, seconds)) setCountdown(seconds);
    reportUnknownKeys(block, "EpisodesParser", {Gate::ALIAS, Gate::HELPERS, Gate::TIME_END});
}

/// Who finds no gate any more may still have to see it open: it can have done so while the game was closed.
void EpisodesProxy::recall() {
    // Clears what was known before the saved alias is taken over. With an alias, locked_ is true
    // while the map has already moved on, which is what isToBeCelebrated() looks for.
    setUnlock();
    alias_ = OfflineProxy::get().openedGate;
    locked_ = !alias_.empty();
}

// Adds to the friends already known and skips repeated ids, as the size of this list decides
// whether the gate opens. Entries that are neither text nor number are passed over.
void EpisodesProxy::readHelpers(const Value& ids) {
    for (const Value& entry : ids.items()) {
        if (!entry.isText() && !entry.isNumber()) continue;
        if (std::string id = tarvex::toText(entry); !contains(helpers_, id))
            helpers_.push_back(std::move(id));
    }
}

// Turns a remainder into a moment on the wall clock: 90.7 seconds at 1000 give 1000 + 90 + 2 =
// 1092. Zero or less stops the countdown.
void EpisodesProxy::setCountdown(double seconds) {
    if (seconds > 0) {
        goalTime_ = epochSeconds() + static_cast<std::int64_t>(std::min(seconds, longestWait)) + graceSeconds;
    } else {
        goalTime_ = 0;
    }
}

/// The local server knows the longest that it can last, also after the clock was set back.
void EpisodesProxy::mendCountdown() {
    OfflineProxy& state = OfflineProxy::get();
    // With 600 seconds saved, a dial of up to 603 is left alone; 604 or more means that the clock
    // has moved back, and the goal is set anew.
    if (state.unlockEpisodeTimeCont <= 0 || dialSeconds() <= state.unlockEpisodeTimeCont + graceSeconds + 1)
        return;
    state.catchUp(platform::Clock::epochMs());
    // At least 1, because setCountdown(0) would end the countdown and the ticker would no longer
    // open the gate.
    setCountdown(std::max(state.unlockEpisodeTimeCont, 1.0));
}

// The gate bars the way just as long as its own episode is the last unlocked one; once the next is
// reached, the aliases differ.
bool EpisodesProxy::isShut() const {
    const EpisodeData* const reached = locked_ ? world().lastUnlockedEpisode() : nullptr;
    return reached && reached->alias() == alias_;
}

int EpisodesProxy::price() const { return RequestEpisodeUnlockOffline::price(OfflineProxy::get()); }

bool EpisodesProxy::opensForFriends() const { return hasWay(LockOptionType::FRIEND, 1); }
bool EpisodesProxy::opensByTime() const { return hasWay(LockOptionType::TIME); }

// Asks the map's lock, not the proxy's own state, so the answer is false when the episode is
// unknown or has lost its lock.
bool EpisodesProxy::hasWay(std::string_view type, int order) const {
    const EpisodeData* const gated = world().getEpisodeByAlias(alias_);
    return gated && gated->lock() && gated->lock()->getOption(type, order);
}

// Gives 0 both for a time that is up and for no countdown at all; whoever must tell them apart
// looks at goalTime_ first.
int EpisodesProxy::dialSeconds() const {
    return static_cast<int>(std::max<std::int64_t>(goalTime_ - epochSeconds(), 0));
}

std::string EpisodesProxy::dial() const { return dialText(dialSeconds()); }

// Leaves the saved openedGate alone; celebrated() is what clears that.
void EpisodesProxy::setUnlock() {
    locked_ = false;
    alias_.clear();
    helpers_.clear();
    goalTime_ = 0;
}

void EpisodesProxy::celebrated() {
    OfflineProxy& state = OfflineProxy::get();
    if (state.openedGate.empty()) return;
    state.openedGate.clear();
    state.save();
}

void EpisodesProxy::shortenWait(double seconds) {
    if (goalTime_ == 0) return;
    // The floor is 1 because 0 would mean no countdown. Taking 300 seconds from a gate due in 100
    // puts the goal in the past, so the dial shows 0 and the next tick opens it.
    goalTime_ =
        std::max<std::int64_t>(goalTime_ - static_cast<std::int64_t>(std::min(seconds, longestWait)), 1);
    // The saved remainder must shrink along with the goal, or mendCountdown() would compare the
    // dial with a stale value. It stops at 1, as 0 counts as no wait.
    if (OfflineProxy& state = OfflineProxy::get(); state.unlockEpisodeTimeCont > 0) {
        state.unlockEpisodeTimeCont = std::max(state.unlockEpisodeTimeCont - seconds, 1.0);
        state.save();
    }
}

}  // namespace game

/*
 * Runs the wheel of fortune: the proxy keeps the slots, the cost and the level that opens the
 * wheel, and the command plays one spin. A spin goes from the request to the answer; then the
 * price is taken, the answer is transferred as data, and only after that does the asker's handle
 * end. A refusal fails the handle instead.
 */
#include "game/dataBase/fortune/fortune.h"

#include "game/callers.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/local_state.h"
#include "game/httpProtocol/requests/gifts.h"
#include "game/lookup.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

namespace {

struct UpdateFortuneDataCommand final : UpdateCommand<FortuneProxy> {};

class RequestFortuneSpinCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override {
        // Kept in the command, as its handle is needed after the answer.
        spin_ =
            &bodyOf<RequestFortuneSpinVO>(notification, "Body argument must be RequestFortuneSpinVO object.");
        Value data = Value::object();
        if (spin_->dsAdv) data.set(LocalState::ADV_MARKER, true);
        // Fixed now, so that a cost that changes while the request is under way does not alter
        // this spin. With dsAdv set it costs nothing.
        price_ = spin_->dsAdv ? 0 : model().get<FortuneProxy>()->spinCost();
        sendRequest<RequestFortune>({.data = data,
                                     .onAnswer = {this, &RequestFortuneSpinCommand::onAnswer},
                                     .onFailure = {this, &RequestFortuneSpinCommand::refuse}});
    }

private:
    void onAnswer(const Value& answer) {
        // Nothing has been counted or paid yet, so a refusal leaves the coins alone.
        if (!answer.isObject()) return refuse();
        Quest::add(QuestTaskAlias::FORTUNA_SPIN);
        payPrice();
        transferData(answer, RequestFortune::NAME, {this, &RequestFortuneSpinCommand::onTransferred});
    }

    /// Before the prize comes: coins that the wheel gives back have been spent all the same.
    void payPrice() const {
        if (price_ == 0) return;
        // The block carries the new total, not the difference: 100 coins and a price of 30 give
        // 70.
        const double left = model().get<PlayerProxy>()->coins() - price_;
        transferData(Value::object({{"playerData", Value::object({{"coins", left}})}}));
    }

    void onTransferred() {
        endHandle(spin_->dsProgress);
        complete();
    }

    void refuse() {
        if (spin_->dsProgress) spin_->dsProgress->fail("The spin was refused.");
        complete();
    }

    platform::Ref<RequestFortuneSpinVO> spin_;
    double price_ = 0;
};

}  // namespace

void FortuneProxy::onRegister() {
    onTransfer<UpdateFortuneDataCommand>();
    on<RequestFortuneSpinCommand>(GameNotifications::FORTUNE_SPIN);
}

void FortuneProxy::updateData(const Value& data) {
    const Value& wheel = data["fortuna"];
    if (wheel.has("slots")) readSlots(wheel["slots"]);
    readKey(wheel, "spin_cost", spinCost_);
    readKey(wheel, "after_level", afterLevel_);
    readCount(wheel, "spins", freeSpins_);
    readKey(wheel, "rolled", rolled_);
}

void FortuneProxy::readSlots(const Value& slots) {
    // Cleared first, so that a wrong number of slots leaves none, and isEnable() returns false.
    slots_.clear();
    if (std::ssize(slots.items()) != SLOTS_COUNT)
        return tarvex::log::warning("The wheel of fortune stays off: it needs eight slots.");
    for (const Value& entry : slots.items()) {
        // The size before the insertion serves as the slot's index: 0 for the first.
        FortuneSlot slot{static_cast<int>(slots_.size()),
                         {},
                         readRewards(entry["rewards"]),
                         entry.flag("jackpot"),
                         entry.text("sign")};
        readKey(entry, "num", slot.alias);
        slots_.push_back(std::move(slot));
    }
}

bool FortuneProxy::isEnable() const {
    const auto* progress = model().get<ProgressProxy>();
    if (slots_.empty() || !progress || !progress->isInitialized()) return false;
    const LevelData* key = world().getLevelByAlias(afterLevel_);
    // Strictly less: if the level of afterLevel_ has order 10, the wheel opens when the reached
    // order is 11. A level that is not found keeps it shut.
    return key && key->order() < reachedLevelOrder();
}

const FortuneSlot* FortuneProxy::getSlotByAlias(std::string_view alias) const {
    return findBy(slots_, &FortuneSlot::alias, alias);
}

}  // namespace game

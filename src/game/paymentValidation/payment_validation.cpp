/*
 * Keeps a JSON file for each paid purchase and puts the files before the game server one by one.
 * SavePaymentDataCommand writes a file unless the order is already known. ValidationPaymentCommand
 * passes what the store still holds through that same command, lists the folder, and then moves
 * from file to file as answers arrive. Runs are separate command objects that share the proxy's
 * flags: validating_ keeps a second run from starting beside the first, and validateAgain_ has the
 * first start another when it ends. onRegister() has to come first, as it makes the folder and
 * binds both commands.
 */
#include "game/paymentValidation/payment_validation.h"

#include <algorithm>

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/countdown.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/filelog/log_folder.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/session.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/httpProtocol/rewards.h"
#include "game/screens.h"
#include "game/services/in_app_billing_manager.h"
#include "platform/app/timers.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Files;
using platform::Notification;
using platform::Path;
using platform::PurchaseRecord;
using platform::Value;
using screens::NoPurchase;
using tarvex::log;

namespace fs = std::filesystem;

// ---- The files ----

namespace {

Path folder() { return Files::privateFolder() / PaymentValidationProxy::LOG_DIR_PAY; }

/// The time, and a number where that is taken. Nothing that comes from outside goes into the name.
Path unusedFile() {
    // The name must stay without an extension, because directoryContent() passes over files that
    // have one. If the stamp T is taken, the next names tried are T_2 and T_3. An error in
    // fs::exists counts as "not there" and ends the search.
    const std::string now = logTimeStamp();
    Path file = folder() / now;
    std::error_code none;
    for (int serial = 2; fs::exists(file, none); ++serial)
        file = folder() / (now + "_" + std::to_string(serial));
    return file;
}

// The item id finds the goods in the store entry, and the identity tells one order from another.
// Without either of them a record can be neither delivered nor checked for repeats.
bool isWhole(const PurchaseRecord& record) { return !record.itemId.empty() && !record.identity().empty(); }

// Bytes that cannot be had become an empty Value, so a missing file and a record with gaps end at
// the same isWhole() check. The file itself is not touched here.
std::optional<PendingPurchase> read(const Path& file) {
    const auto bytes = Files::read(file);
    const Value content = bytes ? platform::parseJson(platform::textOf(*bytes)) : Value();
    PendingPurchase purchase{file, PurchaseRecord::from(content["data"]), content.number("price"),
                             content.text("paymentId")};
    if (isWhole(purchase.record)) return purchase;
    log::warning("The pending purchase ", file.filename().string(), " cannot be read. It is kept.");
    return std::nullopt;
}

}  // namespace

bool PaymentValidationProxy::writePaymentDataInLog(const PurchaseRecord& data, double price,
                                                   std::optional<double> time, std::string_view paymentId) {
    Value content =
        Value::object({{"data", data.toValue()}, {"price", price}, {"time", time ? Value(*time) : nullptr}});
    // Only a hosting page's payment gets this key. isFromPage() later chooses by it which request
    // asks the server.
    if (!paymentId.empty()) content.set("paymentId", paymentId);
    return Files::replace(unusedFile(), platform::bytesOf(platform::toJson(content)));
}

std::vector<PendingPurchase> PaymentValidationProxy::directoryContent() const {
    std::vector<PendingPurchase> purchases;
    std::error_code error;
    // With the error_code forms nothing is thrown: a folder that cannot be opened gives an empty
    // list, and an error on the way ends the list early.
    for (fs::directory_iterator entry(folder(), error), end; entry != end; entry.increment(error)) {
        if (entry->path().has_extension()) continue;  // its writing was cut short: the store still has it
        if (auto purchase = read(entry->path())) purchases.push_back(std::move(*purchase));
    }
    // The directory hands out its entries in no set order, so the order comes from the time in the
    // file names.
    std::ranges::sort(purchases, {}, &PendingPurchase::file);
    return purchases;
}

// Reads the folder afresh on each call, so a file written or removed a moment ago is already taken
// into account. Files that cannot be read do not count as pending.
bool PaymentValidationProxy::isPending(const PurchaseRecord& record) const {
    return std::ranges::any_of(directoryContent(), [&](const PendingPurchase& purchase) {
        return purchase.record.identity() == record.identity();
    });
}

// The saved state is asked first, which spares reading the folder when the order is credited
// already.
bool PaymentValidationProxy::knows(const PurchaseRecord& record) const {
    return OfflineProxy::get().isCredited(record.identity()) || isPending(record);
}

namespace {

// Reports no result to its sender when the disk refuses. Whoever needs to know asks knows()
// afterwards, as collect() does.
class SavePaymentDataCommand final : public platform::Command {
    void execute(const Notification& notification) override {
        const auto* payment = notification.body<PaymentVO>();
        // Written as a negated comparison, so that a price that is not a number is turned away
        // along with zero and negative ones.
        if (!payment || !isWhole(payment->purchaseRespond) || !(payment->paymentPrice > 0)) {
            throw platform::ThrowError(
                "Тело оповещения SavePaymentDataCommand должно быть объектом PaymentVO.");
        }
        auto& pending = *model().get<PaymentValidationProxy>();
        const PurchaseRecord& record = payment->purchaseRespond;
        // The order matters: a known purchase is neither written nor counted again, and buySmart()
        // runs only once the file exists. If the same order comes twice, the second pass stops at
        // knows() and the sum of payments stays as it was.
        if (!pending.knows(record) &&
            pending.writePaymentDataInLog(record, payment->paymentPrice, payment->time, payment->paymentId))
            buySmart(payment->paymentPrice, record.itemId);
        complete();
    }

    /// By these the game server chooses the next offers.
    void buySmart(double cost, const std::string& alias) const {
        OfflineProxy& state = OfflineProxy::get();
        // This grows by the cost and not by one: payments of 10 and 5 add 15 to it.
        state.allRealPaymentsCount = addMoney(state.allRealPaymentsCount, cost);
        const auto* offers = model().get<OffersProxy>();
        // The pool changes only when the bought item is an offer that is active now. Any other
        // purchase just adds to the sum.
        if (offers && offers->isActive(alias) && state.smartOffersLogic.has("Pool")) {
            Value& pool = state.smartOffersLogic.edit("Pool");
            pool.set("isFail", false);
            pool.set("lifetime", epochSeconds());
        }
        state.save();
    }
};

}  // namespace

// ---- The validation ----

/// One run: collects what the store still holds, then asks the game server about each file in turn.
class ValidationPaymentCommand final : public platform::Command {
    // A run waits for the store and then for several server answers, so a reload may well fall in
    // the middle of it.
    bool survivesReload() const override { return true; }

    void execute(const Notification& notification) override {
        // Set before the checks below, so that a player who has paid while offline is told of the
        // delay at once. Other notification types leave the flag as it is.
        if (notification.type() == PaymentValidationProxy::JUST_PAID) pending().isAwaited_ = true;
        const auto* progress = model().get<ProgressProxy>();
        if (!ConnectionObserver::isOnline() || !progress || !progress->isInitialized()) {
            tellOfDelay();
            return complete();
        }
        // A run already under way may have listed the folder before the newest file came. It is
        // only marked here, and endRun() then starts a fresh run that lists the folder again.
        if (pending().validating_.on()) {
            pending().validateAgain_ = true;
            return complete();
        }
        // Held before the store is asked, since the wait for its answer already belongs to the
        // run.
        running_ = pending().validating_.hold();
        InAppBillingManager::reloadInventory({this, &ValidationPaymentCommand::onInventory});
    }

    // The store's purchases are collected before the folder is listed, so those just written are
    // part of this same run. The server test comes before the first real question, and a false
    // status counts like no answer.
    void onInventory(const platform::StoreReply& owned) {
        for (const PurchaseRecord& record : owned.purchases) collect(record);
        waiting_ = pending().directoryContent();
        if (waiting_.empty()) return endRun();
        sendRequest<RequestServerTest>(
            {.server = true,
             .onAnswer = {this, [this](const Value& answer) { answer.flag("status") ? next() : putOff(); }},
             .onFailure = {this, &ValidationPaymentCommand::putOff}});
    }

    /// A purchase that the game was stopped in the middle of.
    void collect(const PurchaseRecord& record) const {
        const double price = priceOf(OfflineProxy::get().storeEntry(record.itemId)["cost"]);
        // The store is told to consume the item only after knows() has confirmed a file or a
        // credited order. If writing fails, the store keeps the purchase and a later run collects
        // it again. For an order credited earlier nothing is written, and only the consuming is
        // repeated.
        send(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG, platform::make<PaymentVO>(record, price));
        if (pending().knows(record)) InAppBillingManager::consumeItem(record.itemId);
    }

    // Goes on by itself over files that need no question, and returns as soon as a request is
    // sent; onVerdict() calls it again. The credited check comes first, so that a file left over
    // from a finished order is cleared away and not asked about once more.
    void next() {
        const OfflineProxy& state = OfflineProxy::get();
        while (!waiting_.empty()) {
            // Taken from the back of a list sorted oldest first, so the newest goes first: of A, B
            // and C the server hears of C, then B, then A.
            purchase_ = std::move(waiting_.back());
            waiting_.pop_back();
            if (state.isCredited(purchase_.record.identity())) {
                forgetOnceSaved();
            } else if (purchase_.isFromPage()) {
                return askForPage();
            } else if (state.storeEntry(purchase_.record.itemId).isAbsent()) {
                log::error("Nothing is known of the bought item ", purchase_.record.itemId, ". It is kept.");
            } else {
                return askServer();
            }
        }
        endRun();
    }

    // Without a player id the server gets the text "null", not an empty value.
    void askServer() {
        const auto* player = model().get<PlayerProxy>();
        const PurchaseRecord& record = purchase_.record;
        sendRequest<RequestPaymentMobile>(
            {.data = Value::object({{"store_id", record.itemId},
                                    {"social_id", player && !player->id().empty() ? player->id() : "null"},
                                    {"order_id", record.orderId},
                                    {"token", record.purchaseToken}}),
             .server = true,
             .onAnswer = {this, &ValidationPaymentCommand::onVerdict},
             .onFailure = {this, &ValidationPaymentCommand::putOff}});
    }

    /// The page's network has told the server of the payment.
    void askForPage() {
        if (!hasMergedLogin()) return putOff();  // the server does not know yet who asks
        Value order = RequestStatus::prepareRequestData(sessionKey(), purchase_.paymentId);
        order.set("store_id", purchase_.record.itemId);
        order.set("order_id", purchase_.record.orderId);
        sendRequest<RequestStatus>({.data = order,
                                    .server = true,
                                    .onAnswer = {this, &ValidationPaymentCommand::onVerdict},
                                    .onFailure = {this, &ValidationPaymentCommand::putOff}});
    }

    // Three outcomes: an answer without an error is delivered; NO_TEMPLATE is final, so the file
    // goes and the player reads of a refusal; any other error keeps the file for a later run and
    // says that the purchase is being checked. The flag is cleared first, because the player hears
    // of the purchase here and needs no notice of delay as well.
    void onVerdict(const Value& answer) {
        pending().isAwaited_ = false;
        platform::guarded("purchase", [&] {
            if (!answer.has(HTTPRequestBase::ERROR)) return deliver(answer);
            const bool forGood = errorCodeOf(answer) == ServerErrorCode::NO_TEMPLATE;
            if (forGood) Files::remove(purchase_.file);
            screens::openPurchaseFail(forGood ? NoPurchase::refused : NoPurchase::checking);
        });
        next();
    }

    void deliver(const Value& clientState) const {
        const PurchaseRecord& record = purchase_.record;
        forgetOnceSaved();
        if (!purchase_.isFromPage()) {  // there it was reported with its place, as soon as it was paid
            sendAnalytics(TrackEvent::REAL_BUY, Value::object({{"itemId", record.itemId},
                                                               {"orderId", record.orderId},
                                                               {"price", purchase_.price}}));
        }
        transferData(clientState,
                     purchase_.isFromPage() ? GameNotifications::AUTH : RequestPaymentMobile::NAME);
        send(GameNotifications::OFFERS_REMOVE, record.itemId);
        send(GameNotifications::SEND_OFFLINE_PROGRESS);
        // The goods in this window are read from the item's store entry, not from the server's
        // answer.
        screens::openPurchaseSuccess(readRewards(OfflineProxy::get().storeEntry(record.itemId)["rewards"]),
                                     record.purchaseTime);
    }

    // When the state cannot be saved the file stays, and a later run meets it again.
    void forgetOnceSaved() const {
        if (OfflineProxy::get().saveNow()) Files::remove(purchase_.file);
    }

    void tellOfDelay() const {
        // The flag is cleared as it is read, so one payment brings at most one such window.
        if (std::exchange(pending().isAwaited_, false)) screens::openPurchaseFail(NoPurchase::checking);
    }

    void putOff() {
        // If another run is due at once, the notice is left to it, as that run may still bring the
        // goods.
        if (!pending().validateAgain_) tellOfDelay();
        // next() had taken this one out, and the check below must see it too. When the server test
        // fails nothing has been taken yet; purchase_ is then empty and does not count as a page's
        // payment.
        waiting_.push_back(purchase_);
        if (std::ranges::any_of(waiting_, &PendingPurchase::isFromPage)) pending().askAgain();
        endRun();
    }

    void endRun() {
        // Must come before the notification. Otherwise the new run would find validating_ still
        // on, and would only set validateAgain_ again.
        running_.release();
        if (std::exchange(pending().validateAgain_, false)) send(GameNotifications::VALIDATION_PAYMENT_INFO);
        complete();
    }

    // Looked up on each use and not kept, because a run waits between its steps and a reload may
    // replace proxies meanwhile.
    PaymentValidationProxy& pending() const { return *model().get<PaymentValidationProxy>(); }

    // Marks the run as under way from the store's inventory request until endRun().
    platform::Switch::Guard running_;
    std::vector<PendingPurchase> waiting_;
    // The purchase that the server is being asked about; it is no longer in waiting_.
    PendingPurchase purchase_;
};

void PaymentValidationProxy::askAgain() {
    constexpr double afterMs = 10'000;
    // One timer at a time: however many runs are put off within the ten seconds, one notification
    // follows. The flag is cleared before that is sent, so a run that fails again can set the next
    // timer.
    if (std::exchange(asksAgain_, true)) return;
    platform::Timers::after(afterMs, {this, [this] {
                                          asksAgain_ = false;
                                          send(GameNotifications::VALIDATION_PAYMENT_INFO);
                                      }});
}

void PaymentValidationProxy::onRegister() {
    std::error_code none;
    // An error here is ignored; without the folder directoryContent() is simply empty.
    fs::create_directories(folder(), none);
    on<SavePaymentDataCommand>(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG);
    on<ValidationPaymentCommand>(GameNotifications::VALIDATION_PAYMENT_INFO);
    // The same run starts when the connection is there, which takes up what was left waiting
    // offline.
    on<ValidationPaymentCommand>(GameNotifications::CONNECTION_EXISTS);
}

}  // namespace game

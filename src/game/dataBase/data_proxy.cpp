/*
 * Ties proxies to the notifications that bring client states, and reads single values out of those
 * states with checks. A derived proxy registers its commands through listen, which remembers them
 * so that dispose can remove them together with the tickers. On a transfer,
 * UpdateDataCommand::execute checks the body and calls update, which in the usual reader leads to
 * the proxy's updateData; there the read functions fill the fields key by key.
 */
#include "game/dataBase/data_proxy.h"

#include <cmath>
#include <limits>

#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

void SecondTicker::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, [this] { tick_(); }});
}

void DataProxy::listen(std::string_view notification, const platform::Class& command) {
    control().reg(notification, command);
    // Keeps the address, not a copy, so the class object must outlive the proxy. A command used
    // for two notifications is listed twice.
    commands_.push_back(&command);
}

void DataProxy::listenToTransfer(const platform::Class& command) {
    listen(GameNotifications::DATA_TRANSFER, command);
}

void DataProxy::listenToUpdate(const platform::Class& command) {
    listen(GameNotifications::DATA_UPDATED, command);
}

void DataProxy::dispose() {
    // Both lists are emptied before their loops run, so a second dispose finds nothing to remove.
    for (const platform::Class* command : std::exchange(commands_, {})) control().del({}, *command);
    for (const platform::Class* ticker : std::exchange(tickers_, {})) view().del(*ticker);
    Proxy::dispose();
}

void UpdateDataCommand::execute(const platform::Notification& notification) {
    const auto* transfer = notification.body<UpdateDataVO>();
    if (!transfer) throw platform::ThrowError(wrongBodyMessage());
    update(*transfer);
    complete();
}

std::string UpdateDataCommand::wrongBodyMessage() const {
    return "Тело оповещения " + std::string(exactClass().name) + " должно быть объектом UpdateDataVO.";
}

// The header only declares UpdateDataVO, so the UpdateCommand template reaches the data through
// this function.
const Value& UpdateDataCommand::dataOf(const UpdateDataVO& transfer) { return transfer.data; }

namespace {

/// The value itself stays out of the log: it may be the session key.
bool usable(const Value& value, std::string_view key, bool fits) {
    if (value.isSet() && !fits)
        tarvex::log::warning("The value of \"", key, "\" makes no sense and is skipped.");
    return fits;
}

bool readWhole(const Value& block, std::string_view key, int& field, double least) {
    const Value& value = block[key];
    // Compared as doubles before the conversion, so 3000000000 is refused instead of overflowing
    // an int. For a count, least is 0 and -1 is refused.
    const bool fits =
        value.isNumber() && value.asNumber() >= least && value.asNumber() <= std::numeric_limits<int>::max();
    if (!usable(value, key, fits)) return false;
    field = value.asInt();
    return true;
}

}  // namespace

bool readKey(const Value& block, std::string_view key, int& field) {
    return readWhole(block, key, field, std::numeric_limits<int>::min());
}

bool readCount(const Value& block, std::string_view key, int& field) {
    return readWhole(block, key, field, 0);
}

bool readKey(const Value& block, std::string_view key, double& field) {
    const Value& value = block[key];
    // NaN and infinity are numbers by type but would spoil later arithmetic, so they are refused
    // here.
    if (!usable(value, key, value.isNumber() && std::isfinite(value.asNumber()))) return false;
    field = value.asNumber();
    return true;
}

bool readKey(const Value& block, std::string_view key, bool& field) {
    const Value& value = block[key];
    if (!usable(value, key, value.isFlag() || value.isNumber())) return false;
    // A flag gives itself; for a number the comparison is the fallback, so 0 is false and 1 is
    // true.
    field = value.asFlag(value.asNumber() != 0);
    return true;
}

bool readKey(const Value& block, std::string_view key, std::string& field) {
    const Value& value = block[key];
    if (!usable(value, key, value.isText() || value.isNumber())) return false;
    field = tarvex::toText(value);
    return true;
}

// Only writes to the log: the block is still read, and known must be kept in step with the keys
// that the caller reads.
void reportUnknownKeys(const Value& block, std::string_view parser,
                       std::initializer_list<std::string_view> known) {
    for (const auto& [key, value] : block.fields()) {
        if (!contains(known, key))
            tarvex::log::warning("[", parser, "] Field [", key, "] not found or not updated");
    }
}

std::vector<std::string> readTexts(const Value& list) {
    std::vector<std::string> texts;
    // Each entry keeps its place, so the result is as long as the list.
    for (const Value& entry : list.items()) texts.push_back(entry.asText());
    return texts;
}

}  // namespace game

/*
 * Reads the news and decides when an item is due. The first "news" block is turned into items with
 * conditions and icon scripts, sorted by priority, and only then is the watch over the screens
 * started. A condition holds lists of awaited notifications and screens; events strike entries
 * off, and it is met once both lists are empty and its level, if it names one, is in the wanted
 * state.
 */
#include "game/dataBase/news/news.h"

#include <algorithm>
#include <optional>

#include "game/dataBase/progress/progress_proxy.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Value;

namespace {

struct UpdateNewsData final : UpdateCommand<NewsProxy> {};

// An unknown level is in no state, so the answer is false.
bool levelIs(std::string_view alias, std::string_view state) {
    const LevelData* level = proxy<ProgressProxy>().getLevelByAlias(alias);
    return level && level->state() == state;
}

// Takes off one entry only: a name listed twice has to happen twice.
void eraseOne(std::vector<std::string>& list, std::string_view entry) {
    if (const auto found = std::ranges::find(list, entry); found != list.end()) list.erase(found);
}

/// Names of classes, with or without what they lie in.
std::vector<std::string> readScreens(const Value& entries) {
    std::vector<std::string> names;
    for (const Value& entry : entries.items()) {
        // "a.b::Lobby" becomes "Lobby". Without a separator the search gives npos, and npos + 1
        // wraps to 0, which keeps the whole text.
        const std::string full = entry.text("mediatorClass"), name = full.substr(full.find_last_of(".:") + 1);
        if (platform::findClass(name)) {
            names.push_back(name);
        } else {
            tarvex::log::warning("В пространстве имен не оказалось определения класса с названием \"", full,
                                 "\".");
        }
    }
    return names;
}

NewsShowCondition readCondition(const Value& option) {
    NewsShowCondition condition{{},
                                readScreens(option["mediators"]),
                                option.text("relationType"),
                                readScreens(option["showLess"]),
                                option["levelState"].text("level"),
                                option["levelState"].text("state")};
    for (const Value& entry : option["notifications"].items())
        condition.notifications.push_back(entry.text("notification"));
    return condition;
}

/// {"command": "delay", "args": "5"} becomes ["delay", 5].
Value readScript(const Value& commands) {
    Value script = Value::list();
    for (const Value& command : commands.items()) {
        Value words = Value::list();
        // Command and arguments are joined first, so "delay" with "5,2" becomes three words.
        const std::string line = command.text("command") + ',' + command.text("args");
        for (const std::string& part : tarvex::split(line, ',')) {
            const Value parsed = platform::parseJson(part);
            // "5" parses as JSON and becomes a number; "delay" does not, and stays text.
            words.push(parsed.isAbsent() ? Value(part) : parsed);
        }
        script.push(words);
    }
    return script;
}

std::optional<NewsData> readItem(const Value& entry) {
    const Value& config = entry["config"];
    const Value& icon = config["icon"];
    // An alias and an icon position are required; without either, the entry gives no item.
    if (entry.text("alias").empty() || !icon["position"].isObject()) return std::nullopt;
    NewsData item{.alias = entry.text("alias"),
                  .level = entry.text("level"),
                  .secondsLeft = entry.integer("seconds"),
                  .titleTextKey = config.text("titleText"),
                  .descriptionTextKey = config.text("descriptionText"),
                  .imageReference = config.text("image"),
                  .newsPriority = config.integer("priority"),
                  .conditions = {},
                  .icoReference = icon.text("reference"),
                  .icoKitReference = icon.text("kit_ref"),
                  .icoPosition = {icon["position"].number("x"), icon["position"].number("y")},
                  .icoTweenConfigs = readScript(icon["commands"])};
    std::ranges::replace(item.imageReference, '\\', '/');
    for (const Value& option : config["options"].items()) item.conditions.push_back(readCondition(option));
    return item;
}

}  // namespace

void NewsShowCondition::notificationSent(std::string_view name) {
    // Under "before", a notification sent while screens are still awaited does not count, and must
    // be sent again after the last of them has shown.
    if (mediators.empty() || relationMediatorsWithNotifiers != MEDIATORS_BEFORE_NOTIFIES)
        eraseOne(notifications, name);
}

void NewsShowCondition::mediatorShowed(std::string_view screen) {
    // The mirror case: under "after", a screen counts only once no notification is awaited.
    if (notifications.empty() || relationMediatorsWithNotifiers != MEDIATORS_AFTER_NOTIFIES)
        eraseOne(mediators, screen);
}

bool NewsShowCondition::isConditionsDone() const {
    // The level's state is looked up at every call and not struck off like the lists, so the
    // answer follows the level.
    return notifications.empty() && mediators.empty() && (level.empty() || levelIs(level, levelState));
}

bool NewsData::isPossible() const {
    return secondsLeft > 0 && (level.empty() || levelIs(level, LevelState::PASSED));
}

void NewsProxy::onRegister() { onTransfer<UpdateNewsData>(); }

void NewsProxy::updateData(const Value& data) {
    // The order matters: data without "news" returns before the flag is touched, and the first
    // block sets it, so later ones are ignored.
    if (!data.has("news") || std::exchange(blockRead_, true)) return;
    for (const Value& entry : data["news"].items()) {
        if (const auto item = readItem(entry)) {
            // Of two entries with one alias the later wins, and takes its place at the end.
            std::erase_if(news_, [&](const NewsData& earlier) { return earlier.alias == item->alias; });
            news_.push_back(*item);
        } else {
            tarvex::log::warning("The news \"", entry.text("alias"), "\" is not whole, and is left out.");
        }
    }
    // Stable, so items of equal priority keep the order in which they were added.
    std::ranges::stable_sort(news_, {}, &NewsData::newsPriority);
    screens::watchNews();
}

const NewsData& NewsProxy::getNewsData(std::string_view alias) const {
    const auto found = std::ranges::find(news_, alias, &NewsData::alias);
    // Throws instead of returning null, so callers must pass an alias that is in the list.
    if (found == news_.end())
        throw platform::ThrowError("Нет новости с названием \"" + std::string(alias) + '"');
    return *found;
}

}  // namespace game

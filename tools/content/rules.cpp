/*
 * Compares the tables of the local server's rule file with one another and with a few settings
 * files, and adds to the caller's list of mistakes what does not agree. One run first numbers the
 * levels of both worlds and the bonus levels in a single count. Several later checks turn a
 * level's name into its place in that count and compare places, to tell what a player has already
 * passed. The checks only read and report, so one mistake does not keep the next check from
 * running.
 */
#include "content/rules.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <numeric>
#include <set>

#include "content/data.h"

namespace content {

using platform::Value;

namespace {

constexpr const char* rulesFile = "offline/cms.json";
// The messages below spell some of these numbers out in words, so whoever changes one here has to
// change its message too.
constexpr int puzzlePieces = 24, wheelSlots = 8, continuePrices = 4, starsOfALevel = 3;
/// More rewards than this have no place in any window: they would be paid and not shown.
constexpr std::size_t shownRewards = 4;

constexpr int helpersOfAGate = 3;

// A type outside this list is reported in whatever "rewards" list of the rules it stands. The
// shorter list below narrows it for moon treasures: "feather" passes here and is still refused
// there.
constexpr std::array rewardTypes{"coins",           "item",    "life",     "unlimit_life",  "balloon",
                                 "balloon_unlimit", "feather", "feathers", "fortuna_spins", "discount_bank"};
/// What the window of a moon episode's treasure can show.
constexpr std::array treasureTypes{"coins", "item", "life", "unlimit_life", "fortuna_spins"};

/// Each booster with the tutorial step that teaches it.
constexpr std::array<std::pair<const char*, const char*>, 6> lessons{{
    {"Panda_bubble", "panda_booster"},
    {"Turtle_Bubble", "turtle_booster"},
    {"Frog_Bubble", "use_frog_booster"},
    {"Penguin_bubble", "penguin_booster"},
    {"Spirit_Bubble", "fairy_booster"},
    {"Hedgehog_Bubble", "use_hedgehog_booster"},
}};

constexpr const char* toPlanet = "go_to_world_map";

/// The entry of a list that has this text under `key`; absent when there is none.
Value entryOf(const Value& list, std::string_view text, std::string_view key = "alias") {
    // The first match wins; a later entry with the same alias is not looked at. The result is a
    // value of its own, and callers ask even an absent one for further fields.
    const auto found =
        std::ranges::find(list.items(), text, [&](const Value& entry) { return entry.text(key); });
    return found == list.items().end() ? Value() : *found;
}

/// Whether the text is the stem with a number behind it: "level_12".
bool isNumbered(std::string_view text, std::string_view stem) {
    // At least one digit must follow, and nothing else: "level_" and "level_12b" both fail. This
    // also keeps "moon_episode_3" from passing as a level with the stem "moon_".
    return text.starts_with(stem) && text.size() > stem.size() &&
           text.find_first_not_of("0123456789", stem.size()) == std::string_view::npos;
}

// An object serves one run: the level map is not cleared, so a second run would report its levels
// as having two places.
class RulesCheck : SettingsCheck {
public:
    RulesCheck(const fs::path& source, std::vector<std::string>& mistakes)
        : SettingsCheck(source, mistakes), rules_(settings(rulesFile)) {}

    void run(const Value& designs) {
        // Has to come before the checks that look up levels and episodes. With empty maps,
        // checkNames() would report each numbered name as missing.
        readWorlds(designs);
        checkOrder();
        checkGates();
        checkNames(rules_);
        checkPrizes();
        checkPuzzles();
        checkStars();
        checkLessons();
        checkPromises();
        checkContinues();
        checkWares();
        checkRepairs();
        checkChicks();
        if (const Value& wheel = rules_["fortuna"]; wheel.isSet() && wheel["slots"].size() != wheelSlots)
            complain("fortuna", "has not eight slots");
    }

private:
    // Orders start at 1, so the default 0 marks an unknown level and sorts before all real ones.
    struct Place {
        std::string episode;
        int order = 0;
    };

    // Hides the base's version to fill in the rule file; checks that blame another file call the
    // base's version by its full name.
    void complain(const std::string& name, const std::string& what, const std::string& after = {}) {
        SettingsCheck::complain(rulesFile, name, what, after);
    }

    // The order 0 of an unknown level is put to use: a booster whose "unlock" is no known level
    // counts as open from the start, and a giver with an unknown level counts as met before the
    // first one.
    Place placeOf(const std::string& level) const {
        const auto found = levels_.find(level);
        return found == levels_.end() ? Place() : found->second;
    }

    // The count runs through the earth's levels, then the moon's, then the bonus levels: with 40
    // levels on earth, "moon_1" gets order 41. Some checks use plain level numbers as orders,
    // which works only while the earth comes first.
    void readWorlds(const Value& designs) {
        int order = 0;
        const auto add = [&](const std::string& level, const std::string& episode) {
            if (!designs.has(level)) complain(level, "has no file in content/levels");
            // emplace() does not overwrite, so a level named twice keeps its first place, but the
            // count moves on all the same.
            if (!levels_.emplace(level, Place{episode, ++order}).second) complain(level, "has two places");
        };
        for (const char* world : {"gameplay_map", "moon_data"}) {
            const Value& block = rules_[world];
            // The two worlds name their list of episodes differently, and a level may be a bare
            // name or an object with an "alias".
            for (const Value& episode : block[block.has("episodes") ? "episodes" : "locations"].items()) {
                // Bonus levels, added further down, belong to an episode but do not raise its
                // size.
                episodeSizes_[episode.text("alias")] = static_cast<int>(episode["levels"].size());
                for (const Value& level : episode["levels"].items())
                    add(level.isText() ? level.asText() : level.text("alias"), episode.text("alias"));
            }
        }
        for (const Value& bonus : rules_["episode_bonus_levels"]["episodes"].items())
            add(bonus.text("aliasLvl"), bonus.text("alias"));
    }

    /// The game finds the next level and the next episode by counting on: whoever came to a gap would stand
    /// there for ever.
    void checkOrder() {
        checkOrder(rules_["gameplay_map"]["episodes"], "episode_", "level_");
        checkOrder(rules_["moon_data"]["locations"], "moon_episode_", "moon_");
    }

    // The level count is not started again for each episode: if "episode_1" ends with "level_15",
    // "episode_2" has to begin with "level_16". The walk stops at the first wrong name, because
    // one gap would put all later names out of step as well.
    void checkOrder(const Value& world, const std::string& episodeStem, const std::string& levelStem) {
        int episodes = 0, levels = 0;
        const auto isNext = [&](const std::string& alias, const std::string& stem, int& count) {
            const std::string wanted = stem + std::to_string(++count);
            if (alias != wanted) complain(alias, "stands where " + wanted + " is due");
            return alias == wanted;
        };
        for (const Value& episode : world.items()) {
            const std::string alias = episode.text("alias");
            if (!isNext(alias, episodeStem, episodes)) return;
            if (episode["levels"].size() == 0) complain(alias, "has no levels");
            for (const Value& level : episode["levels"].items())
                if (!isNext(level.isText() ? level.asText() : level.text("alias"), levelStem, levels)) return;
        }
    }

    /// A gate stands between two episodes, and has a way through it.
    void checkGates() {
        const Value& episodes = rules_["gameplay_map"]["episodes"];
        for (std::size_t i = 0; i < episodes.size(); ++i) {
            const Value& episode = episodes.at(i);
            if (!episode.has("locked")) continue;
            const auto blame = [&](const std::string& what) {
                complain("locked", "behind " + episode.text("alias") + " " + what, episode.text("alias"));
            };
            // Nothing lies behind the last episode, so a gate there is reported however sound its
            // options are.
            if (i + 1 == episodes.size()) blame("is a gate that leads nowhere");

            int helpers = 0;
            bool opens = false;
            for (const Value& option : episode["locked"]["options"].items()) {
                const std::string type = option.text("type");
                const Value& way = option["object"];
                if (type == "friend") {
                    // Friends have to be numbered in the order of the list. Orders 1, 3, 2 give
                    // two complaints, as 3 stands where 2 is due and 2 where 3 is; the count still
                    // ends at 3.
                    if (way.integer("order") != ++helpers) blame("counts its friends otherwise than 1, 2, 3");
                } else if (type == "time" || type == "coins") {
                    // A time or price of zero or less is blamed and does not count as a way
                    // through. One sound option is enough to open the gate.
                    const bool sound = way.integer(type == "time" ? "interval" : "cost") > 0;
                    if (!sound) blame("has no " + std::string(type == "time" ? "\"interval\"" : "\"cost\""));
                    opens |= sound;
                } else {
                    blame("cannot be opened by \"" + type + "\"");
                }
            }
            if (helpers != 0 && helpers != helpersOfAGate) blame("opens for three friends, and names others");
            // Friends alone count as a way through, even in a wrong number, which the line above
            // has then already reported.
            if (!opens && helpers == 0) blame("is a gate that nobody can open");
        }
    }

    /// Every level, episode and reward that is named anywhere exists.
    void checkNames(const Value& value) {
        // Walks the whole tree of rules, so a name is tested wherever it stands. Only values are
        // tested, not the keys of fields, and a name is known by its shape alone: text of another
        // shape passes.
        const std::string& text = value.asText();
        if ((isNumbered(text, "level_") || isNumbered(text, "moon_")) && !levels_.contains(text))
            complain(text, "is in no episode");
        if ((isNumbered(text, "episode_") || isNumbered(text, "moon_episode_")) &&
            !episodeSizes_.contains(text))
            complain(text, "is no episode");
        for (const Value& reward : value["rewards"].items()) checkReward(reward);
        // The complaint carries the alias of the object that holds the list, or the word "rewards"
        // when it has none.
        if (value["rewards"].size() > shownRewards)
            complain(value.text("alias", "rewards"), "has more rewards than its window can show");
        for (const Value& ball : value["special_balls"].items()) checkBooster(ball.text("alias"));
        for (const Value& item : value.items()) checkNames(item);
        for (const auto& [key, field] : value.fields()) checkNames(field);
    }

    /// Two rules pay less than the others.
    void checkPrizes() {
        // This comes on top of checkReward(), which has already seen the same lists: "balloon" is
        // a known reward, yet a moon treasure cannot show it.
        for (const Value& episode : rules_["moon_data"]["locations"].items()) {
            for (const Value& reward : episode["rewards"].items()) {
                const std::string type = reward.text("type"), alias = episode.text("alias");
                if (std::ranges::find(treasureTypes, type) == treasureTypes.end())
                    complain(type, "is not paid by the treasure of " + alias, alias);
            }
        }
        for (const Value& level : rules_["level_rewards"]["levels"].items()) {
            if (level["rewards"].size() > 1)
                complain("level_rewards", "pays only the first reward of " + level.text("alias"));
        }
    }

    void checkReward(const Value& reward) {
        const std::string type = reward.text("type");
        if (std::ranges::find(rewardTypes, type) == rewardTypes.end()) complain(type, "is no kind of reward");
        if (type == "item") checkBooster(reward.text("alias"));
        // Read as a fraction, so that a broken count is noticed and not cut to a whole one: 2.5
        // differs from its floor 2, and 0 is below 1.
        const double count = reward.number("count");
        if (count < 1 || count != std::floor(count)) complain(type, "has a count that cannot be paid");
    }

    void checkBooster(const std::string& alias) {
        if (entryOf(rules_["items"]["items"], alias).isAbsent())
            complain(alias, "is not among the \"items\"");
    }

    /// The pieces come from the levels, lie there from the start, or are brought by friends at the gate.
    void checkPuzzles() {
        // An episode's sorted pieces are compared with 1 to 24 as a whole. That one test finds a
        // missing, a doubled and an out-of-range position: 1, 2, 2, 4 already differs at the
        // third. An episode without pieces fails too.
        std::vector<int> whole(puzzlePieces);
        std::iota(whole.begin(), whole.end(), 1);
        for (const Value& episode : rules_["gameplay_map"]["episodes"].items()) {
            std::vector<int> pieces;
            const auto add = [&](const Value& piece) {
                // Levels without a piece and gate options that bring none have no "position" and
                // add nothing.
                if (piece.has("position")) pieces.push_back(piece.integer("position"));
            };
            for (const Value& level : episode["levels"].items()) add(level["puzzle"]);
            for (const Value& piece : episode["puzzle_static"].items()) add(piece);
            for (const Value& option : episode["locked"]["options"].items()) add(option["object"]);
            std::ranges::sort(pieces);
            if (pieces != whole) complain(episode.text("alias"), "has not each of its 24 puzzle pieces once");
        }
    }

    void checkStars() {
        for (const char* block : {"episode_chests", "episode_bonus_levels"}) {
            for (const Value& prize : rules_[block]["episodes"].items()) {
                // An unknown episode is passed over, as there is no size to measure by. With 15
                // levels the limit is 45 stars: 45 is accepted, 46 is not.
                const auto size = episodeSizes_.find(prize.text("alias"));
                if (size != episodeSizes_.end() && prize.integer("stars") > size->second * starsOfALevel)
                    complain(block, "asks for more stars than " + size->first + " has");
            }
        }
    }

    /// A booster opens when its "unlock" level has been passed.
    void checkLessons() {
        if (entryOf(rules_["tutorial"]["steps"], toPlanet).isAbsent())
            complain("tutorial", "does not lead to the planet: it has no \"" + std::string(toPlanet) + "\"");
        for (const auto& [booster, lesson] : lessons) {
            const Value item = entryOf(rules_["items"]["items"], booster);
            const Value step = entryOf(rules_["tutorial"]["steps"], lesson);
            // The lesson has to come after the unlocking level, which must be passed first: for a
            // booster unlocked at order 10, a lesson at 10 is reported and one at 11 is fine. A
            // lesson without a step in the tutorial is skipped.
            if (step.isSet() &&
                placeOf(item.text("unlock")).order >= placeOf(step["event"].text("level")).order)
                complain(lesson, "teaches a booster that is still locked");
        }
    }

    /// Whoever buys or wins a helper finds it open: its "unlock" level lies behind him.
    void checkPromises() {
        struct Givers {
            const char *block, *list, *level;
        };
        // Each row names a block, its list and the field with the giver's level. That level counts
        // as passed, so a booster which it unlocks may be among the rewards.
        constexpr Givers byLevel[]{{"tucan", "levels", "alias"},
                                   {"level_rewards", "levels", "alias"},
                                   {"moon_data", "locations", "required_earth_level"},
                                   {"global_quests", "quests", "level_max_alias"}};
        for (const auto& [block, list, level] : byLevel) {
            for (const Value& giver : rules_[block][list].items())
                checkHelpers(giver["rewards"], placeOf(giver.text(level)).order, block);
        }
        for (const char* block : {"episode_chests", "episode_bonus_levels"}) {
            for (const Value& giver : rules_[block]["episodes"].items())
                checkHelpers(giver["rewards"], passedWithStars(giver), block);
        }
        // A repair is counted from the level before its own: at order 12 only 11 levels lie behind
        // the player, and a booster unlocked by the twelfth is reported.
        for (const Value& repair : rules_["meta"]["metas"].items())
            checkHelpers(repair["rewards"], placeOf(repair.text("level")).order - 1, "meta");
        for (const Value& offer : rules_["offers"]["offers"].items()) {
            // Endless lives are offered to whoever has not come so far yet, all else behind that level.
            const bool comesBefore = offer.text("alias_client").starts_with("lifeoffer");
            // The number is used as an order directly, like "dailymin" below. Earth levels head
            // the count, so 20 is also the order of "level_20" as long as checkOrder() finds no
            // gap.
            const int passed = comesBefore ? 0 : offer["events"].at(0).integer("value");
            for (const Value& ware : offer["buttons"].items())
                checkHelpers(ware["rewards"], passed, ware.text("alias"));
        }

        const Value &game = rules_["game_config"], &wheel = rules_["fortuna"];
        checkHelpers(game["viral_quest"]["rewards"], 0, "viral_quest");
        for (const Value& day : rules_["daily"]["days"].items())
            checkHelpers(day["rewards"], game.integer("dailymin"), "daily");
        for (const Value& slot : wheel["slots"].items())
            checkHelpers(slot["rewards"], placeOf(wheel.text("after_level")).order, "fortuna");

        const std::string contests = "settings/practice_events.json", tasks = "settings/practice_tasks.json";
        const int start = placeOf(game["settings"].text("dailyqStart")).order;
        // Both are measured from the same starting level. A prize holds a single "reward", which
        // is wrapped in a list to suit checkHelpers(); the entries of the tasks' "rewards" are
        // handed over as lists already.
        const Value prizes = settings(contests)["prizes"], payments = settings(tasks)["rewards"];
        for (const Value& prize : prizes.items())
            checkHelpers(Value::list({prize["reward"]}), start, "prizes", contests);
        for (const Value& rewards : payments.items()) checkHelpers(rewards, start, "rewards", tasks);
    }

    // `passed` is the number of levels behind the player when the reward is paid. With 10 passed,
    // a booster opened by order 10 is fine and one opened by order 11 is reported. An unknown
    // opener has order 0 and passes unless `passed` is negative.
    void checkHelpers(const Value& rewards, int passed, const std::string& giver,
                      const std::string& file = rulesFile) {
        for (const Value& reward : rewards.items()) {
            const std::string helper = reward.text("alias");
            const std::string opener = entryOf(rules_["items"]["items"], helper).text("unlock");
            if (placeOf(opener).order > passed)
                SettingsCheck::complain(file, helper, "of \"" + giver + "\" opens only after " + opener,
                                        giver);
        }
    }

    /// How many levels lie behind whoever has the stars that a prize of an episode asks for, at least.
    int passedWithStars(const Value& prize) const {
        const std::string episode = prize.text("alias");
        const Value moon = entryOf(rules_["moon_data"]["locations"], episode);
        // Moon prizes are measured by the earth level their episode requires, whatever stars they
        // ask for. The moon's own places lie above all earth levels and would let any booster
        // unlocked on earth pass.
        if (moon.isSet()) return placeOf(moon.text("required_earth_level")).order;
        const Value earth = entryOf(rules_["gameplay_map"]["episodes"], episode);
        const int before = placeOf(earth["levels"].at(0).text("alias")).order - 1;
        // Rounds up, as a level gives three stars at most: 7 stars need (7 + 2) / 3 = 3 levels, 6
        // need 2. In an episode that begins at order 16, 7 stars mean 15 + 3 = 18 levels passed.
        return before + (prize.integer("stars") + starsOfALevel - 1) / starsOfALevel;
    }

    /// The shop offers the last price again and again, but the rule charges only a price with the attempt's
    /// number.
    void checkContinues() {
        const Value& modes = rules_["level_failend"]["modes"];
        for (const std::string& name : split("classic wheel save hit", ' ')) {
            for (const std::string& mode : {name, name + "_popup"}) {
                // Neither the order of the attempts nor a repeated one matters. With attempts 1, 2
                // and 4, price 3 is reported; numbers above 4 are allowed.
                std::set<int> numbers;
                const Value prices = entryOf(modes, mode);
                for (const Value& price : prices["attempts"].items())
                    numbers.insert(price.integer("attempt"));
                for (int attempt = 1; attempt <= continuePrices; ++attempt) {
                    if (!numbers.contains(attempt))
                        complain("level_failend", "has no price " + std::to_string(attempt) + " for " + mode);
                }
            }
        }
    }

    /// What the store's catalogue lacks could be shown, but not bought; and it gives what the ware shows.
    void checkWares() {
        // The tests follow one another, so a ware gets one complaint at most: it has to be in the
        // catalogue, then give the same goods, then cost the same.
        const auto onSale = [&](const Value& wares) {
            for (const Value& ware : wares.items()) {
                const std::string alias = ware.text("alias");
                const Value sold = entryOf(rules_["bank_mobile"]["entries"], alias, "storeId");
                if (sold.isAbsent()) {
                    complain(alias, "is on sale, but not in \"bank_mobile\"");
                } else if (goodsIn(ware) != goodsIn(sold)) {
                    complain(alias, "shows " + goodsIn(ware) + ", and gives " + goodsIn(sold));
                } else if (ware.number("cost", ware.number("hard")) != std::atof(sold.text("cost").c_str())) {
                    // The ware's price is a number under "cost" or else "hard", the catalogue's is
                    // text. They are compared exactly, without a tolerance.
                    complain(alias, "has another price in \"bank_mobile\"");
                }
            }
        };
        onSale(rules_["bank"]["entries"]);
        for (const Value& group : rules_["bank"]["groups"].items()) onSale(group["entries"]);
        for (const Value& offer : rules_["offers"]["offers"].items()) onSale(offer["buttons"]);
        for (const Value& group : rules_["offers_rotations"]["offers"].items()) {
            for (const Value& turn : group["rotation"].items()) {
                if (entryOf(rules_["offers"]["offers"], turn.text("alias")).isAbsent())
                    complain(turn.text("alias"), "takes turns, but is no offer");
            }
        }
    }

    /// "150 coins, 3 item Frog_Bubble"
    static std::string goodsIn(const Value& pack) {
        // Packs are compared by this text, so the same goods in another order count as different.
        // A bonus is added in: 100 with a bonus of 50 equals a plain 150.
        std::string goods;
        for (const Value& reward : pack["rewards"].items()) {
            const int count = reward.integer("count") + reward.integer("count_bonus");
            goods += (goods.empty() ? "" : ", ") + std::to_string(count) + " " + reward.text("type");
            if (reward.has("alias")) goods += " " + reward.text("alias");
        }
        return goods;
    }

    void checkRepairs() {
        const std::string file = "settings/metaGame.json";
        const Value repairs = settings(file);
        for (const auto& [alias, shown] : repairs["quests"].fields()) {
            const Value rule = entryOf(rules_["meta"]["metas"], alias);
            const Place place = placeOf(rule.text("level"));
            // The episode is looked at only when price and level agree, so one wrong level does
            // not give two complaints. "availableFrom" is compared with the place in the count.
            if (rule["feather"] != shown["cost"] || place.order != shown.integer("availableFrom"))
                SettingsCheck::complain(file, alias, "has another price or level in the rules");
            else if (place.episode != shown.text("episode"))
                SettingsCheck::complain(file, alias, "opens outside its episode");
        }
    }

    void checkChicks() {
        const std::string file = "settings/chicks.json";
        const Value chicks = settings(file);
        for (const Value& brood : chicks["chicks"].items()) {
            for (const Value& chick : brood["after_level"].items()) {
                // The settings give a bare number, so only earth levels can be meant. An unknown
                // level has an empty episode and therefore does not match a named one.
                const std::string level = "level_" + std::to_string(chick.integer("level"));
                if (placeOf(level).episode != brood.text("episode_alias"))
                    SettingsCheck::complain(file, brood.text("episode_alias"), "does not hold " + level);
            }
        }
    }

    const Value rules_;
    std::map<std::string, Place> levels_;
    std::map<std::string, int> episodeSizes_;
};

}  // namespace

// Without the rule file nothing is reported, not even about the settings that would be compared
// with it.
void checkRules(const fs::path& source, const Value& designs, std::vector<std::string>& mistakes) {
    if (fs::exists(source / rulesFile)) RulesCheck(source, mistakes).run(designs);
}

}  // namespace content

/*
 * Holds the repairs of the episodes and works out which one the player may do next. onRegister
 * builds episodes and quests from the settings, and updateData then changes only quests that it
 * finds there. Counts, progress and the active quest rest on questsOf, which turns an episode's
 * numbers into quests in their order of repair. Level checks are added on top of that.
 */
#include "game/dataBase/metaGame/meta_game.h"

#include <algorithm>

#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/lookup.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::Value;

namespace {

struct UpdateMetaGameCommand final : UpdateCommand<MetaGameProxy> {};

MetaEpisodeDataVO readEpisode(const Value& entry) {
    MetaEpisodeDataVO episode{entry.text("name"), entry.text("icon"), entry.text("libraryPath"), {}};
    for (const Value& number : entry["quests"].items()) episode.quests.push_back(number.asInt());
    return episode;
}

MetaQuestDataVO readQuest(const Value& entry) {
    return {.id = entry.integer("id"),
            .episode = entry.text("episode"),
            .icon = entry.text("icon"),
            .windowTitle = entry.text("windowTitle"),
            .panelText = entry.text("panelText"),
            .cost = entry.integer("cost"),
            .availableFrom = entry.integer("availableFrom"),
            .rewards = entry["rewards"]};
}

}  // namespace

void MetaGameProxy::onRegister() {
    onTransfer<UpdateMetaGameCommand>();
    const Value& settings = model().get<tarvex::AppProxy>()->getTypeConfig("metaGame");
    for (const auto& [alias, entry] : settings["episodes"].fields()) episodesData[alias] = readEpisode(entry);
    for (const auto& [key, entry] : settings["quests"].fields()) questsData[key] = readQuest(entry);
}

void MetaGameProxy::updateData(const Value& data) {
    for (const Value& key : data[MetaGameConstants::META_DATA].items()) {
        // Done is only ever set here: a later update that leaves a key out does not undo the
        // repair.
        if (MetaQuestDataVO* done = findIn(questsData, key.asText())) done->isComplited = true;
    }
    for (const Value& rule : data["meta"]["metas"].items()) {
        const auto found = questsData.find(rule.text("alias"));
        // An alias that the settings lack is skipped, not added.
        if (found == questsData.end()) continue;
        MetaQuestDataVO& quest = found->second;
        // An empty or absent list keeps the rewards read earlier.
        if (rule["rewards"].size() > 0) quest.rewards = rule["rewards"];
        readCount(rule, "feather", quest.cost);
        // The rule names a level by alias, while isReached compares orders. If the alias is not
        // found, the earlier number stands.
        if (const LevelData* level = world().getLevelByAlias(rule.text("level")))
            quest.availableFrom = level->order();
    }
}

// The pointer leads into questsData itself, so it sees later updates and can be compared by
// address.
const MetaQuestDataVO* MetaGameProxy::getQuest(std::string_view key) const { return findIn(questsData, key); }

std::vector<const MetaQuestDataVO*> MetaGameProxy::questsOf(std::string_view episodeAlias) const {
    std::vector<const MetaQuestDataVO*> quests;
    const auto episode = episodesData.find(episodeAlias);
    if (episode == episodesData.end()) return quests;
    // Number 7 is looked up as "meta_7". A number without a quest is passed over, so it counts
    // neither as done nor as remaining.
    for (const int number : episode->second.quests) {
        if (const auto* quest =
                getQuest(std::string(MetaGameConstants::QUEST_PREFIX) + std::to_string(number)))
            quests.push_back(quest);
    }
    return quests;
}

int MetaGameProxy::doneCount(std::string_view episodeAlias) const {
    return static_cast<int>(std::ranges::count(questsOf(episodeAlias), true, &MetaQuestDataVO::isComplited));
}

double MetaGameProxy::getEpisodeProgress(std::string_view episodeAlias) const {
    const std::size_t count = questsOf(episodeAlias).size();
    // Three of four done give 0.75. The cast keeps the fraction, which integer division would cut
    // to 0.
    return count == 0 ? -1 : doneCount(episodeAlias) / static_cast<double>(count);
}

const MetaQuestDataVO* MetaGameProxy::getEpisodeActiveQuest(std::string_view episodeAlias) const {
    for (const MetaQuestDataVO* quest : questsOf(episodeAlias)) {
        if (!quest->isComplited) return quest;
    }
    // Null covers an unknown episode as well as one with everything repaired.
    return nullptr;
}

bool MetaGameProxy::isEnabled() const {
    const LevelData* const last = world().lastUnlockedLevel();
    const int taught = TutorialProxy::levelOrderOf(TutorialStep::META_GAME_1);
    // With the tutorial at level 10, an unlocked level 11 is enough, but level 10 itself must be
    // passed first.
    return last && (last->order() > taught || (last->order() == taught && last->isPassed()));
}

bool MetaGameProxy::isReached(const MetaQuestDataVO& quest) const {
    return reachedLevelOrder() >= quest.availableFrom;
}

bool MetaGameProxy::isOpen(const MetaQuestDataVO& quest) const {
    // Compares addresses, so the quest must be the one stored in questsData; a copy would never
    // count as open. A finished quest fails too, since the active one is not done.
    return getEpisodeActiveQuest(quest.episode) == &quest && isReached(quest);
}

}  // namespace game

/*
 * Works out how far the player has come in the quest of each continent. `updateData` stores the
 * rules and marks the quests whose prize is taken; after the transfer ValidateGlobalQuestCommand
 * recounts the others from the world, the bonus levels and the repairs. The counts become shares,
 * which `totalProgress` averages. They are a snapshot: what the player does later shows only after
 * another recount.
 */
#include "game/dataBase/quests/global_quest.h"

#include <algorithm>

#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

// 7 of 10 gives 0.7. With nothing to count it gives -1, which `totalProgress` leaves out, where 0
// would pull the mean down.
double share(double part, int whole) { return whole > 0 ? part / whole : -1; }

struct UpdateGlobaLQuestCommand final : UpdateCommand<GlobalQuestProxy> {};

class ValidateGlobalQuestCommand final : public platform::Command {
    void execute(const platform::Notification&) override {
        for (auto& [alias, quest] : model().get<GlobalQuestProxy>()->episodesData) {
            // Recounted from a fresh record that keeps only the alias and the rewards, because
            // `counted` adds to its fields and old counts would be doubled. A finished quest needs
            // no counts, as its total is 1.
            if (!quest.isComplited) quest = counted({.alias = alias, .rewards = quest.rewards});
        }
        complete();
    }

    GlobalQuestVO counted(GlobalQuestVO quest) const {
        const MetaGameProxy& repairs = *model().get<MetaGameProxy>();
        std::vector<EpisodeData*> episodes = world().fillEpisodesOnPlanet(quest.alias);
        std::erase(episodes, nullptr);  // what is only announced keeps no prize back
        double repaired = 0;
        for (const EpisodeData* episode : episodes) {
            const std::string& alias = episode->alias();
            quest.baseLevelsCount += episode->levelsCount();
            quest.passedBaseLevelsCount +=
                static_cast<int>(episode->generateLevelsList(&LevelData::isPassed).size());
            if (model().get<BonusLevelProxy>()->checkCompleted(alias)) ++quest.passedBonusLevelsCount;
            quest.metaQuestsCount += static_cast<int>(repairs.questsOf(alias).size());
            quest.doneMetaQuestsCount += repairs.doneCount(alias);
            // A negative progress counts as 0, so that it can't reduce the sum of the other
            // episodes.
            repaired += std::max(repairs.getEpisodeProgress(alias), 0.0);
        }
        // Each episode counts for one bonus level, so this is also the number of episodes.
        quest.bonusLevelsCount = static_cast<int>(episodes.size());
        quest.baseLevelsProgress = share(quest.passedBaseLevelsCount, quest.baseLevelsCount);
        quest.bonusLevelsProgress = share(quest.passedBonusLevelsCount, quest.bonusLevelsCount);
        // The mean over the episodes: 1 and 0.5 in two of them give 0.75. Without any repairs the
        // share stays at -1.
        if (quest.metaQuestsCount > 0) quest.metaGameProgress = share(repaired, quest.bonusLevelsCount);
        return quest;
    }
};

}  // namespace

double GlobalQuestVO::totalProgress() const {
    if (isComplited) return 1;
    double sum = 0;
    int parts = 0;
    // Shares of 1, 0.5 and -1 give 1.5 / 2 = 0.75. With no share at all the result is 0, so a
    // quest without content isn't due.
    for (const double part : {baseLevelsProgress, bonusLevelsProgress, metaGameProgress}) {
        if (part < 0) continue;
        sum += part;
        ++parts;
    }
    return parts > 0 ? sum / parts : 0;
}

void GlobalQuestProxy::onRegister() {
    onTransfer<UpdateGlobaLQuestCommand>();
    afterTransfer<ValidateGlobalQuestCommand>();
}

void GlobalQuestProxy::updateData(const Value& data) {
    // Goes before the list of finished quests, since each rule replaces the whole record,
    // including `isComplited`.
    for (const Value& rule : data[GlobalQuestConstants::GLOBALQ_CMS]["quests"].items()) {
        const std::string alias = rule.text("quest_alias");
        episodesData[alias] = {.alias = alias, .rewards = rule["rewards"]};
    }
    for (const Value& alias : data[GlobalQuestConstants::GLOBALQ_DATA].items()) {
        if (GlobalQuestVO* done = findIn(episodesData, alias.asText())) done->isComplited = true;
    }
    send(GameNotifications::GLOBAL_QUEST_DATA_UPDATED);
}

const GlobalQuestVO* GlobalQuestProxy::getQuest(std::string_view planetAlias) const {
    return findIn(episodesData, planetAlias);
}

const GlobalQuestVO* GlobalQuestProxy::currentQuest() const {
    return getQuest(world().getPlanetByEpisode(world().targetEpisode));
}

}  // namespace game

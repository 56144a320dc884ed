#include "game/views/windows/quests/task_help.h"

#include "game/controller/level/level_vo.h"
#include "game/controller/open_screen_vo.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/screens.h"
#include "game/services/outside.h"
#include "game/social/reach_friends.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/level/start_windows.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Facade;
using platform::make;
using Help = QuestHelpOption;

namespace {

Facade& game() { return Facade::instance(); }
ProgressProxy& progress() { return *game().model.get<ProgressProxy>(); }

const LevelData* anyOf(const std::vector<std::string>& aliases) {
    if (aliases.empty()) return progress().world().lastUnlockedLevel();
    const int drawn = platform::Random::below(static_cast<int>(aliases.size()));
    return progress().getLevelByAlias(aliases[static_cast<std::size_t>(drawn)]);
}

/// Those that can be played; the one of the player's episode before all others.
std::vector<std::string> openBonusLevels() {
    const BonusLevelProxy& bonus = *game().model.get<BonusLevelProxy>();
    const WorldProxy& world = progress().world();
    std::vector<std::string> open;
    for (const BonusLevelData& level : bonus.vectorBonusLevels()) {
        const EpisodeData* const episode = world.getEpisodeByAlias(level.episodeAlias);
        if (!episode || bonus.checkCompleted(level.episodeAlias) || episode->starsCount() < level.starsNeed)
            continue;
        if (episode == world.currentEpisode()) return {level.aliasLvl};
        open.push_back(level.aliasLvl);
    }
    return open;
}

bool openLevel(const LevelData* level) {
    if (!level) return false;
    if (game().view.has<StartLevelMediator>()) {
        game().view.get<tarvex::WindowsManager>()->removeWindow<StartLevelMediator>();
        return false;
    }
    const auto window = level->isBonus() ? PrepareLevelVO::Window::bonus : PrepareLevelVO::Window::start;
    const auto prepare = [alias = level->alias(), window] {
        game().send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>(alias, window));
    };
    const auto onArrival = [&] {
        const auto arrived = tarvex::Progress::get();
        arrived->addReadyListener({&progress(), prepare});
        return arrived;
    };
    if (level->isOnMoon() && !screens::isOnMoon()) {
        game().send(GameNotifications::OPEN_MOON, make<OpenMoonVO>(onArrival()));
    } else if (level->isBonus()) {
        progress().world().targetEpisode = level->episode()->alias();
        game().send(GameNotifications::OPEN_MAP, make<OpenMapVO>(onArrival()));
    } else {
        prepare();
    }
    return true;
}

template <class Window, class... Args>
bool leadTo(Args... arguments) {
    openWindow<Window>(arguments...);
    return true;
}

bool openLevelWith(const DQStaticData& kind) {
    if (!kind.levels.empty()) return openLevel(anyOf(levelsWithinReach(kind.levels, progress().world())));
    tarvex::log::warning("Уровень для \"", kind.help.type, "\" удовлетворяющий условия не найден!");
    return false;
}

}  // namespace

std::vector<std::string> levelsWithinReach(const std::vector<std::string>& levels, const WorldProxy& world) {
    const int reached = world.lastUnlockedLevel()->order();
    const int lowest = reached >= 11 && reached <= 25 ? 11 : 1;
    std::vector<std::string> within = levels;
    std::erase_if(within, [&](const std::string& alias) {
        const LevelData* const level = world.getLevelByAlias(alias);
        return !level || level->order() < lowest || level->order() > reached;
    });
    return within;
}

bool helpWithTask(const DQStaticData& kind) {
    const std::string& target = kind.help.target;
    if (target == Help::LAST_LEVEL) return openLevel(progress().world().lastUnlockedLevel());
    if (target == Help::LAST_LEVEL_MOON) return openLevel(progress().moon().lastUnlockedLevel());
    if (target == Help::LAST_LEVEL_BONUS) return openLevel(anyOf(openBonusLevels()));
    if (target == Help::LEVEL_WITH) return openLevelWith(kind);
    if (target == Help::FORTUNA_WINDOW) return leadTo<FortuneMediator>();
    if (target == Help::ASK_WINDOW) return leadTo<AskMediator>(kind.help.value.asInt());
    if (target == Help::INVITE_WINDOW) return leadTo<InviteFriendMediator>();
    if (target == Help::GROUP_PAGE) Outside::open(Outside::COMMUNITY_PAGE);
    if (target == Help::POST_TO_WALL)
        sharePost(localized("window_daily_bonus_post"), PostReason::DAILY_QUEST, "postIcon_daily");
    if (target == Help::SEND_HEARTS) sendLife(game().model.get<FriendsProxy>()->generateFriendsListInApp());
    return false;
}

}  // namespace game

/*
 * Turns the help target of a task kind into an action: a level, a window, a page or a message to
 * friends. For levels an alias is chosen and resolved, and openLevel() either prepares the level
 * at once or changes the screen first and prepares it on arrival. The result tells the caller
 * whether to make way, not whether something happened: sharing a post, for one, returns false.
 */
#include "game/views/windows/quests/task_help.h"

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/services/outside.h"
#include "game/social/reach_friends.h"
#include "game/views/mediators.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/level/start_windows.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using Help = QuestHelpOption;

namespace {

const LevelData* anyOf(const std::vector<std::string>& aliases) {
    // An empty list means the last unlocked level, not null. Otherwise each alias has the same
    // chance; with three, the index drawn is 0, 1 or 2.
    if (aliases.empty()) return world().lastUnlockedLevel();
    const int drawn = platform::Random::below(static_cast<int>(aliases.size()));
    return proxy<ProgressProxy>().getLevelByAlias(aliases[static_cast<std::size_t>(drawn)]);
}

/// Those that can be played; the one of the player's episode before all others.
std::vector<std::string> openBonusLevels() {
    const BonusLevelProxy& bonus = proxy<BonusLevelProxy>();
    std::vector<std::string> open;
    for (const BonusLevelData& level : bonus.vectorBonusLevels()) {
        const EpisodeData* const episode = world().getEpisodeByAlias(level.episodeAlias);
        // A level is left out if its episode is unknown, already completed as a bonus, or short of
        // the stars needed.
        if (!episode || bonus.checkCompleted(level.episodeAlias) || episode->starsCount() < level.starsNeed)
            continue;
        // Returned as a list of one, so that the draw in anyOf() can only hit this level.
        if (episode == world().currentEpisode()) return {level.aliasLvl};
        open.push_back(level.aliasLvl);
    }
    return open;
}

bool openLevel(const LevelData* level) {
    if (!level) return false;
    // With a start window already up, that one is removed and no level is prepared; false keeps
    // the caller where it is.
    if (isUp<StartLevelMediator>()) {
        mediator<tarvex::WindowsManager>()->removeWindow<StartLevelMediator>();
        return false;
    }
    const auto window = level->isBonus() ? PrepareLevelVO::Window::bonus : PrepareLevelVO::Window::start;
    // The alias is copied because this may run only after a screen change, long after this
    // function has returned.
    const auto prepare = [alias = level->alias(), window] {
        send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>(alias, window));
    };
    const auto onArrival = [&] {
        const auto arrived = tarvex::Progress::get();
        // The listener belongs to the proxy, so it doesn't depend on a window that may vanish
        // during the change.
        arrived->addReadyListener({&proxy<ProgressProxy>(), prepare});
        return arrived;
    };
    // Tested before the bonus case, so a moon level sought from elsewhere goes to the moon first,
    // whatever its kind. On the moon already, an ordinary level is prepared at once.
    if (level->isOnMoon() && !screens::isOnMoon()) {
        send(GameNotifications::OPEN_MOON, make<OpenMoonVO>(onArrival()));
    } else if (level->isBonus()) {
        // Else it opens only when its map has stood for a while.
        send(BonusLevelNotifications::UPDATE_TAMERS, level->episode()->alias());
        // Set before OPEN_MAP is sent, so that its receivers already find the level's episode as
        // the target.
        world().targetEpisode = level->episode()->alias();
        send(GameNotifications::OPEN_MAP, make<OpenMapVO>(onArrival()));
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
    // Only the task's own list is tested here. If it has levels but none within reach, anyOf()
    // gets an empty list and falls back to the last unlocked level.
    if (!kind.levels.empty()) return openLevel(anyOf(levelsWithinReach(kind.levels, world())));
    tarvex::log::warning("Уровень для \"", kind.help.type, "\" удовлетворяющий условия не найден!");
    return false;
}

}  // namespace

std::vector<std::string> levelsWithinReach(const std::vector<std::string>& levels, const WorldProxy& world) {
    constexpr int firstOfSecondEpisode = 11, lastOfSecondEpisode = 25;
    const int reached = world.lastUnlockedLevel()->order();
    // Having reached 18, the player gets levels 11 to 18; with 8 it is 1 to 8, and with 30 it is 1
    // to 30.
    const int lowest =
        reached >= firstOfSecondEpisode && reached <= lastOfSecondEpisode ? firstOfSecondEpisode : 1;
    std::vector<std::string> within = levels;
    std::erase_if(within, [&](const std::string& alias) {
        const LevelData* const level = world.getLevelByAlias(alias);
        // Aliases that the world doesn't know are dropped too.
        return !level || level->order() < lowest || level->order() > reached;
    });
    return within;
}

bool helpWithTask(const DQStaticData& kind) {
    const std::string& target = kind.help.target;
    if (target == Help::LAST_LEVEL) return openLevel(world().lastUnlockedLevel());
    if (target == Help::LAST_LEVEL_MOON) return openLevel(moon().lastUnlockedLevel());
    if (target == Help::LAST_LEVEL_BONUS) return openLevel(anyOf(openBonusLevels()));
    if (target == Help::LEVEL_WITH) return openLevelWith(kind);
    if (target == Help::FORTUNA_WINDOW) return leadTo<FortuneMediator>();
    if (target == Help::ASK_WINDOW) return leadTo<AskMediator>(kind.help.value.asInt());
    if (target == Help::INVITE_WINDOW) return leadTo<InviteFriendMediator>();
    // No return here: the next line gives false, so the page opens while the quests stay. Unknown
    // targets end there as well, without any action.
    if (target == Help::GROUP_PAGE) Outside::open(Outside::COMMUNITY_PAGE);
    if (target != Help::POST_TO_WALL && target != Help::SEND_HEARTS) return false;

    // He may have logged out since he got the task.
    if (!canReachFriends()) {
        send(GameNotifications::LOGIN_FB_AND_RELOAD);
    } else if (target == Help::POST_TO_WALL) {
        // The friends list is built only for SEND_HEARTS with friends in reach. If it is empty, a
        // window opens and the answer is true; otherwise the hearts are sent and the quests stay.
        sharePost(localized("window_daily_bonus_post"), PostReason::DAILY_QUEST, "postIcon_daily");
    } else if (FriendList players = proxy<FriendsProxy>().generateFriendsListInApp(); players.empty()) {
        return leadTo<AskMediator>(ConfigWindows::SEND_LIFE);  // which offers to invite somebody
    } else {
        sendLife(std::move(players));
    }
    return false;
}

}  // namespace game

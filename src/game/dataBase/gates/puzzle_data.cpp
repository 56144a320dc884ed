/*
 * Works out which picture pieces are open. The settings of the map give a catalogue of closed
 * pieces for each episode, and each query opens pieces in a copy of it by the player's progress
 * and his friends' help. After a transfer the list on show is built anew, while the old list stays
 * behind until the animation is complete or the episode changes. The difference between the two is
 * what the player has yet to see.
 */
#include "game/dataBase/gates/puzzle_data.h"

#include <algorithm>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/local_state.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using Reception = PuzzleReceptionType;

namespace {

struct UpdatePuzzleDataCommand final : UpdateCommand<PuzzleDataProxy> {};

/// The list follows the player's way, and his helping friends.
struct PuzzleAfterUpdateCommand final : platform::Command {
    void execute(const platform::Notification&) override {
        if (const EpisodeData* reached = world().lastUnlockedEpisode())
            model().get<PuzzleDataProxy>()->updatePuzzleData(friendsPieces(reached->lock()));
        complete();
    }

    // Goes by the number of helpers, not by who they are: two of them give the pieces of the
    // friend options 1 and 2. Without a lock the loop does not start, and a missing option is
    // skipped.
    std::vector<std::string> friendsPieces(const LockData* lock) const {
        std::vector<std::string> aliases;
        const auto helpers = static_cast<int>(model().get<EpisodesProxy>()->helpers().size());
        for (int order = 1; lock && order <= helpers; ++order) {
            if (const OptionObject* option = lock->getOption(LockOptionType::FRIEND, order))
                aliases.push_back(option->alias);
        }
        return aliases;
    }
};

struct PuzzleAfterAnimCommand final : platform::Command {
    void execute(const platform::Notification&) override {
        model().get<PuzzleDataProxy>()->updatePuzzleOldData();
        complete();
    }
};

PuzzleItems readPieces(const Value& episode) {
    PuzzleItems pieces;
    const auto add = [&](const Value& piece, std::string_view reception, int level = -1) {
        const int position = piece.integer("position");
        // Places run from 1 to 24; a piece outside them is logged and left out, while the rest of
        // the episode is still read.
        if (position < 1 || position > PuzzleDataProxy::PIECES)
            return tarvex::log::warning("A piece of \"", episode.text("alias"),
                                        "\" has no place in the picture.");
        pieces.push_back({piece.text("alias"), episode.text("alias"), reception, level, position});
    };
    // Only these pieces carry a level's order; the static ones and those of friends keep -1.
    for (const Value& level : episode["levels"].items())
        add(level["puzzle"], Reception::LEVEL, aliasNumber(level.text("alias")));
    for (const Value& piece : episode["puzzle_static"].items()) add(piece, Reception::STATIC);
    for (const Value& option : episode["locked"]["options"].items()) {
        if (option.text("type") == LockOptionType::FRIEND) add(option["object"], Reception::FRIEND);
    }
    // Stable, so pieces that claim the same place stay in reading order: levels, then static, then
    // friends.
    std::ranges::stable_sort(pieces, {}, &PuzzleItem::position);
    return pieces;
}

int countClosed(const PuzzleItems& pieces) {
    return static_cast<int>(std::ranges::count(pieces, false, &PuzzleItem::opened));
}

}  // namespace

void PuzzleDataProxy::onRegister() {
    onTransfer<UpdatePuzzleDataCommand>();
    afterTransfer<PuzzleAfterUpdateCommand>();
    on<PuzzleAfterAnimCommand>(GameNotifications::PUZZLE_ANIM_COMPLETE);
}

void PuzzleDataProxy::updateData(const Value& data) {
    // Data without a map keeps the catalogue; a map replaces it whole, so episodes it no longer
    // names are gone.
    if (!data["gameplay_map"].isObject()) return;
    puzzles_.clear();
    for (const Value& episode : data["gameplay_map"]["episodes"].items())
        puzzles_[episode.text("alias")] = readPieces(episode);
}

// Without a current episode nothing happens, and the friends' pieces are not noted either.
// Otherwise their aliases are added to a set that is not emptied here, so they stay open after the
// helpers have been cleared with the gate.
void PuzzleDataProxy::updatePuzzleData(const std::vector<std::string>& friendsPieces, int order) {
    const EpisodeData* const current = world().currentEpisode();
    if (!current) return;
    openedByFriends_.insert(friendsPieces.begin(), friendsPieces.end());
    list_ = getEpisodePuzzleList(EpisodeAlias::of(order < 0 ? current->order() : order));
    // Within one episode the old list is left as it was, so that newly opened pieces can still be
    // told apart. With another episode, or an empty list, there is nothing to compare, and it
    // catches up at once.
    if (oldList_.empty() || list_.empty() || oldList_[0].episode != list_[0].episode) updatePuzzleOldData();
}

PuzzleItems PuzzleDataProxy::getEpisodePuzzleList(std::string_view episodeAlias) const {
    const WorldProxy& world = game::world();
    const EpisodeData* const episode = world.getEpisodeByAlias(episodeAlias);
    const auto found = puzzles_.find(episodeAlias);
    if (!episode || found == puzzles_.end()) return {};

    // All pieces of an episode before the current one count as open, even if a level of it was not
    // passed: with order 3 current, that holds for 2.
    const bool isBehind = episode->order() < world.currentEpisode()->order();
    // A copy, so that the catalogue stays closed and each call judges the pieces afresh.
    PuzzleItems pieces = found->second;
    for (PuzzleItem& piece : pieces) {
        const LevelData* const level = world.getLevelByOrder(piece.levelLocation);
        piece.opened = isBehind || piece.receptionType == Reception::STATIC || (level && level->isPassed()) ||
                       openedByFriends_.contains(piece.alias);
    }
    return pieces;
}

int PuzzleDataProxy::numClosed() const { return countClosed(list_); }

int PuzzleDataProxy::closedPuzzlesInEpisode(std::string_view episodeAlias) const {
    return countClosed(getEpisodePuzzleList(episodeAlias));
}

std::optional<PuzzleItem> PuzzleDataProxy::getPuzzleBy(std::string_view receptionType, int levelOrder) const {
    // The last level of an episode has just led out of the one on show.
    const LevelData* const level = world().getLevelByOrder(levelOrder);
    // Both branches of the choice yield a temporary list that lasts for the whole loop, and the
    // piece found is returned as a copy. Without a known level the list on show is searched.
    for (const PuzzleItem& piece : level ? getEpisodePuzzleList(level->episode()->alias()) : list_) {
        if (piece.receptionType == receptionType && piece.levelLocation == levelOrder) return piece;
    }
    return {};
}

}  // namespace game

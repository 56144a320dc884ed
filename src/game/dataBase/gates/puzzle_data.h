#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

/// How a piece is won.
struct PuzzleReceptionType {
    /// Open from the start.
    static constexpr std::string_view STATIC = "static";
    /// With a friend's help at the gate.
    static constexpr std::string_view FRIEND = "friend";
    static constexpr std::string_view LEVEL = "level";
};

/// One piece of an episode's picture.
struct PuzzleItem {
    std::string alias;
    std::string episode;
    std::string_view receptionType;
    /// The order of its level; -1 for the other kinds.
    int levelLocation = -1;
    /// From 1, column by column.
    int position = 0;
    bool opened = false;
};
/// The pieces of one episode, by position.
using PuzzleItems = std::vector<PuzzleItem>;

/// Which pieces of the pictures the player has: those of the episode on show, and the same as he last saw
/// them.
class PuzzleDataProxy final : public DataProxy {
public:
    static constexpr int PIECES = 24;

    void onRegister() override;
    /// Reads the pieces in "gameplay_map".
    void updateData(const platform::Value& data);

    /// Builds the list anew for the episode of this order; -1 is that of the last unlocked level.
    /// `friendsPieces` are aliases that stay open from now on.
    void updatePuzzleData(const std::vector<std::string>& friendsPieces = {}, int order = -1);
    /// The player has seen the list as it is.
    void updatePuzzleOldData() { oldList_ = list_; }

    const PuzzleItems& list() const { return list_; }
    const PuzzleItems& oldList() const { return oldList_; }
    /// Of the episode on show.
    int numClosed() const;

    /// Of any episode, as they are now; none for an unknown one.
    PuzzleItems getEpisodePuzzleList(std::string_view episodeAlias) const;
    int closedPuzzlesInEpisode(std::string_view episodeAlias) const;
    /// A level's piece, or the first of another kind in the list.
    std::optional<PuzzleItem> getPuzzleBy(std::string_view receptionType, int levelOrder = -1) const;

private:
    std::map<std::string, PuzzleItems, std::less<>> puzzles_;  // by episode, all closed
    std::set<std::string> openedByFriends_;
    PuzzleItems list_;
    PuzzleItems oldList_;
};

}  // namespace game

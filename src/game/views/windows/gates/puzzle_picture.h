#pragma once

#include <map>
#include <set>
#include <string>

#include "game/dataBase/gates/puzzle_data.h"
#include "game/views/kits.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {
class Composition2D;
}

namespace game {

/// How a picture is cut: six columns of four pieces, counted from 0 and column by column. All tabs point to
/// the right and downwards.
struct PuzzleGrid {
    static constexpr int COLUMNS = 6, LINES = 4;
    /// Of one piece, tabs included, as the settings say.
    static platform::Point pieceSize();
    /// The part of the picture that a piece takes, tabs included.
    static platform::Rect cutOf(int index);
    /// Which of its edges are flat: from 1 (upper left corner) over 5 (none) to 9 (lower right corner).
    static int typeOf(int index);
};

/// What the pieces of one episode are made from. Both are null when they could not be loaded.
struct PuzzleArt {
    platform::Ref<tarvex::ViewDefinition> picture;
    platform::Ref<tarvex::ViewDefinition> piece;
};

/// One piece. It turns round its middle, and stands at its place in the picture until it is moved.
class PuzzlePart final : public tarvex::Sprite2D {
public:
    enum class Look {
        missing,  // grey, under a veil with a sleeping bud
        won,      // with a golden rim
        placed
    };
    PuzzlePart(const PuzzleArt& art, int index, Look look);

    /// Comes down on its place from above, and clicks in with sparks.
    void land(double delay, platform::Callback<> onLanded);

private:
    void show(Look look);

    platform::Ref<tarvex::Composition2D> layout_;
};

/// The jigsaw of an episode.
class PuzzleImage final : public tarvex::Sprite2D {
public:
    /// The pieces at the `fresh` indexes stay missing until `openParts`.
    PuzzleImage(PuzzleArt art, const PuzzleItems& pieces, std::vector<int> fresh);

    /// Lets the fresh pieces land, one after the other; `onComplete` comes a moment after the last.
    void openParts(platform::Callback<> onComplete);

private:
    PuzzleArt art_;
    std::vector<int> fresh_;
};

/// Keeps the pictures from their first use until the episode is over. Every window cuts pieces of its own
/// from them, so none is ever lent.
class PuzzleProxy final : public platform::Proxy {
public:
    static PuzzleProxy& get();

    /// `onReady` is always called; at once when the picture is there.
    void initPuzzle(const std::string& episodeAlias, const platform::Callback<const PuzzleArt&>& onReady);
    /// Frees the pictures, and forgets the won pieces.
    void clearAll();
    void dispose() override;

    /// The aliases of pieces that were won, and have not been seen landing yet.
    std::set<std::string> vecOpenedPuz;

private:
    void loadPicture(const std::string& episodeAlias, const platform::Callback<const PuzzleArt&>& onReady);

    Kits kits_;
    platform::Ref<tarvex::ViewDefinition> piece_;
    std::map<std::string, platform::Ref<tarvex::ViewDefinition>> pictures_;  // by content group
};

}  // namespace game

#pragma once

#include "game/views/windows/game_window.h"

namespace game {

class PuzzleImage;
struct PuzzleArt;

/// A window round the picture of an episode. Pieces that are new to the player land in it once it is open,
/// and a swipe leads back through the finished pictures before it.
class PuzzleWindow : public GameWindow {
public:
    ~PuzzleWindow() override;

    const std::string& episodeAlias() const { return episodeAlias_; }
    /// The order of the episode on show.
    int num() const { return num_; }
    void clickLeft() { browse(-1); }
    void clickRight() { browse(1); }
    /// Brings its words and buttons up to date.
    virtual void refresh();

protected:
    /// Without an alias it is about the last unlocked episode.
    PuzzleWindow(std::string_view name, std::string_view priority, Commands its, std::string episodeAlias);

    void fill() override;
    void opened() override;
    void leaving() override;

    /// Whether its own episode is shown in pieces.
    virtual bool isJigsaw() const { return true; }
    /// The new pieces have landed.
    virtual void landed() {}

    /// For pieces that come while it is open.
    void showNewPieces();
    bool showsOwnEpisode() const { return num_ == order_; }
    std::string shownEpisode() const;
    bool piecesAreLanding() const { return !fresh_.empty(); }
    /// "3 pieces missing", for the key of such words; empty when none is.
    std::string missingText(std::string_view key) const;

private:
    void takeFreshPieces();
    void requestPicture();
    void showPicture(const PuzzleArt& art);
    void openParts();
    void onLanded();
    void onSlotTouched(const platform::Event& event);
    void browse(int step);

    std::string episodeAlias_;
    int order_ = 0;
    int num_ = 0;
    std::vector<int> fresh_;
    platform::Ref<platform::DisplayObject> shown_;
    platform::Weak<PuzzleImage> jigsaw_;
    bool isOpen_ = false;
    bool mayBrowse_ = false;
};

/// The texts of any of them.
template <class Window>
class PuzzleTexts : public WindowTexts<Window> {
    void write(Window& window) override { window.refresh(); }
};

/// The picture as far as it is won. When its last piece has landed, the episode is complete.
class Puzzle1Mediator final : public PuzzleWindow {
public:
    static constexpr std::string_view NAME = "Puzzle1Mediator";
    /// `showTextPanel`: it also tells how many pieces are missing.
    explicit Puzzle1Mediator(std::string episodeAlias = {}, bool showTextPanel = false);

    void refresh() override;

private:
    void fill() override;
    void landed() override;
    void backdropTouched() override {
        if (!piecesAreLanding()) close();  // the last of them may lead on
    }
    void onScreenClosed(const platform::Notification& notification);

    bool showTextPanel_;
};

/// The picture is whole, and the way to the next episode is free. However it is left, it leads there.
class Puzzle3Mediator final : public PuzzleWindow {
public:
    static constexpr std::string_view NAME = "Puzzle3Mediator";
    explicit Puzzle3Mediator(std::string neededAlias = {});

    void refresh() override;
    void share();
    void goOn();

private:
    void fill() override;
    bool isJigsaw() const override { return false; }
    void backdropTouched() override { goOn(); }
};

/// The passage to a new episode: the gate is gone, and the puzzle is that of the new one.
void completeEpisodePassage(bool toPlanet);

}  // namespace game

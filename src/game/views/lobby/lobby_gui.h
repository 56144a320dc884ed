#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "game/views/world/world_screen.h"
#include "tarvex/framework/audio/audio_controllers.h"

namespace game {

class LobbyPiece;

/// Which screen lies under the interface.
enum class LobbyMode { map, planet, moon };

/// The body of "GetLobbyExemplarLocation", whose type names a part of the interface. The interface writes
/// that part's place on the stage into it.
struct StagePointVO final : platform::Object {
    explicit StagePointVO(platform::Point unanswered = {}) : point(unanswered) {}
    platform::Point point;
};

/// The body of "FillLobbyGuiElements". The list gets all parts of the interface, hidden ones too, as soon as
/// that is built; then the handle ends.
struct FillLobbyGUIElementsVO final : platform::Object {
    using Elements = std::vector<platform::Ref<platform::DisplayObject>>;
    FillLobbyGUIElementsVO(std::shared_ptr<Elements> vectorForFill, platform::Ref<tarvex::Progress> progress);

    const std::shared_ptr<Elements> iVectorForFill;
    const platform::Ref<tarvex::Progress> iProgress;
};

/// The interface over the map, the planet and the moon. The first screen switch makes it, the later ones only
/// change its mode, and a level ends it.
///
/// It is a frame for `LobbyPiece`s: each indicator and each feature's button is one, listed in `addPieces`.
class LobbyGUI final : public WorldScreen {
public:
    static constexpr std::string_view NAME = "LobbyGUI";
    static constexpr const char* URN = "compositions/windows/interface_lobby.json";

    explicit LobbyGUI(platform::Ref<tarvex::Progress> built = {});
    ~LobbyGUI() override;
    void dispose() override;

    bool ready() const { return !!layout_; }
    // They bring the screen's music too. Until it is ready they do nothing.
    void mapGUIMode() { enter(LobbyMode::map); }
    void worldGUIMode() { enter(LobbyMode::planet); }
    void moonGUIMode() { enter(LobbyMode::moon); }

    /// Where a won piece of the puzzle flies to. Only when it is ready.
    platform::Point getPuzzleButtonGlobalPoint() const;
    void getElementsVector(std::shared_ptr<FillLobbyGUIElementsVO::Elements> vector,
                           platform::Ref<tarvex::Progress> progress);
    /// Logs in to the social network, and then reloads the game.
    void testLogin();

private:
    friend class LobbyPiece;

    void load(tarvex::Progress& loading) override;
    void build() override;
    void addPieces();
    template <class Piece>
    void add() {
        platform::guarded(platform::classOf<Piece>().name,
                          [this] { pieces_.push_back(platform::make<Piece>(*this)); });
    }

    void enter(LobbyMode mode);
    void playMusic();
    void refresh();
    void tellPieces(void (LobbyPiece::*news)());
    void closeGaps();
    void tellLocation(const platform::Notification& notification);
    void reloadIfConnected();

    platform::Ref<tarvex::Composition2D> layout_;
    std::optional<LobbyMode> mode_;
    platform::Ref<tarvex::SoundController> music_;
    std::vector<platform::Ref<LobbyPiece>> pieces_;
};

}  // namespace game

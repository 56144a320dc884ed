/*
 * Builds the interface from one layout and passes news on to its pieces. `load` asks for the
 * graphics and the view, `build` makes the layout and the pieces and then announces the start, and
 * a mode call brings the first `enter`. Until that has set `mode_`, refreshes do nothing.
 * Afterwards data, language and mode changes run through all pieces and then close the gaps
 * between the buttons, which the ticker also does each second.
 */
#include "game/views/lobby/lobby_gui.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "game/callers.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/events_button.h"
#include "game/views/lobby/fortune_button.h"
#include "game/views/lobby/gate_feast.h"
#include "game/views/lobby/indicators.h"
#include "game/views/lobby/letter_button.h"
#include "game/views/lobby/lobby_lessons.h"
#include "game/views/lobby/news_icons.h"
#include "game/views/lobby/prize_flight.h"
#include "game/views/lobby/quest_buttons.h"
#include "game/views/lobby/settings_button.h"
#include "game/views/lobby/shop_buttons.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/mediators.h"
#include "game/views/unions.h"
#include "game/views/widgets/clips.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Point;
using platform::Ref;
using platform::ThrowError;
using tarvex::Composition2D;
using tarvex::Progress;

/// In this order they hear of a notification: when a window closes, the first one may open the next.
void LobbyGUI::addPieces() {
    add<CoinsIndicator>();
    add<LivesIndicator>();
    add<SettingsButton>();
    add<WorldButton>();
    add<MoonButton>();
    add<MoonScrollButtons>();
    add<FortuneButton>();
    add<QuestsButton>();
    add<MetaIconController>();
    add<LetterButton>();
    add<DiscountBadge>();
    add<OfferIcons>();
    add<EventsButton>();
    add<NewsIcons>();
    add<LobbyLessons>();
    add<PrizeFlight>();
    add<GateFeast>();
}

namespace {

constexpr double layoutY = 153;

/// Hidden until their pieces show them.
constexpr const char* buttonsWhenDue[] = {"btnSettings", "btnWorld", "btnMoon",     "btnMoonUp",
                                          "btnMoonDown", "btnQuest", "btnFortune",  "btnEvents",
                                          "letter",      "discount", "metaGameIcon"};

// Buttons that stand in a line.
constexpr const char* middleOfBar[] = {"btnFortune", "btnEvents", "letter"};
// The order is also the order of places: the first one shown takes the first place.
constexpr const char* leftSide[] = {"offerIcon", "dynamicOffer"};
constexpr const char* rightSideOfMap[] = {"metaGameIcon", "discount"};

// Says where the places of hidden buttons are left over: all at the end, or shared between both
// ends.
enum class Gather { atStart, inMiddle };

/// Those that are shown move together, along the places that the layout gives to all of them.
void closeRanks(Composition2D& layout, std::span<const char* const> names, Gather gather) {
    std::vector<Point> places;
    std::vector<platform::DisplayObject*> shown;
    for (const char* name : names) {
        // The places come from the layout's own data for the current frame, not from where the
        // buttons stand now, so repeated calls do not drift.
        const tarvex::ViewConfig* const authored = layout.getOption(name, layout.currentFrame());
        // One name without a place in this frame leaves the whole line as it is.
        if (!authored) return;
        places.push_back(authored->matrix()({}));
        if (auto& button = layout.child(name); button.visible()) shown.push_back(&button);
    }
    // Each hidden button shifts the line by half a place. With places at 0, 100 and 200 and two
    // buttons shown, there is one half step: they go to 50 and 150, the middles between
    // neighbours. With one shown there are two, and it goes to 100. At the start there are none,
    // and button i takes place i.
    const std::size_t halfSteps = gather == Gather::inMiddle ? places.size() - shown.size() : 0;
    for (std::size_t i = 0; i < shown.size(); ++i)
        shown[i]->setPosition((places[i + halfSteps / 2] + places[i + (halfSteps + 1) / 2]) / 2);
}

std::string_view labelOf(LobbyMode mode) {
    return mode == LobbyMode::map ? "map" : mode == LobbyMode::planet ? "planet" : "moon";
}

// Lets a sender reach the interface by notification alone. It completes once the request is handed
// over, while the list may be filled later; the progress in the body tells when that is done.
struct FillLobbyGUIElementsCommand final : platform::Command {
    void execute(const platform::Notification& notification) override {
        const auto& body = bodyOf<FillLobbyGUIElementsVO>(
            notification, "Аргумент оповещения body должен быть экземпляром объекта FillLobbyGUIElementsVO");
        auto* const gui = view().get<LobbyGUI>();
        if (!gui) {
            throw ThrowError(
                "Для запроса элементов лобби интерфейса, LobbyGUI должен быть зарегистрирован в фасаде.");
        }
        gui->getElementsVector(body.iVectorForFill, body.iProgress);
        complete();
    }
};

}  // namespace

FillLobbyGUIElementsVO::FillLobbyGUIElementsVO(std::shared_ptr<Elements> vectorForFill,
                                               Ref<Progress> progress)
    : iVectorForFill(std::move(vectorForFill)), iProgress(std::move(progress)) {
    if (!iVectorForFill) throw ThrowError("Вектор для заполнения не может быть null");
}

LobbyGUI::LobbyGUI(Ref<Progress> built) : WorldScreen(NAME, std::move(built), tarvex::GameLayer::MAIN_2) {}
LobbyGUI::~LobbyGUI() = default;

void LobbyGUI::load(Progress& loading) {
    // Registered before the view is there, so that a request made during loading is kept until the
    // build instead of being lost.
    control().reg<FillLobbyGUIElementsCommand>(GameNotifications::FILL_LOBBY_GUI_ELEMENTS);
    tarvex::log::addSlashCommand("reload", {this, &LobbyGUI::testLogin});
    // Hangs on the same progress as the view, so that loading ends only when both are there.
    view().get<UnitedGroupsMediator>()->loadUnion(Unions::LOBBY_UI_UG, loading.concat());
    requestView(URN, loading);
}

void LobbyGUI::build() {
    layout_ = makeView(URN);
    layout_->setName("lobby");
    layout_->setY(layoutY);
    // Done before the pieces are made, so that a button whose piece fails to come up stays hidden.
    for (const char* name : buttonsWhenDue) layout_->child(name).setVisible(false);
    show(layout_);

    addNotificationListener(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, {this, &LobbyGUI::tellLocation});
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &LobbyGUI::refresh});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &LobbyGUI::refresh});
    // An offer that runs out hides its icon by itself.
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &LobbyGUI::closeGaps});
    addPieces();
    // Sent last: whoever waits for it finds the layout and the pieces in place.
    send(EventNotifications::LOBBY_START);
}

void LobbyGUI::enter(LobbyMode mode) {
    if (!ready()) return;
    // Set before the rest, because the music, the pieces and the refresh all go by it.
    mode_ = mode;
    playMusic();
    showLabel(*layout_, labelOf(mode));
    // All pieces enter before any is refreshed, so that what they reset for the new mode is gone
    // when the numbers are written.
    tellPieces(&LobbyPiece::enter);
    refresh();
}

/// Between map and planet the piece that plays goes on.
void LobbyGUI::playMusic() {
    const std::string_view piece = mode_ == LobbyMode::moon ? Sounds::MOON_LOBBY : Sounds::MUSIC_LOBBY;
    if (music_ && music_->playing() && music_->name() == piece) return;
    music_ = tarvex::Audio::play(piece, true, tarvex::AudioGroup::MUSIC);
}

void LobbyGUI::refresh() {
    // Listeners are on from the build, but no mode is set before the first `enter` or after
    // `dispose`.
    if (!mode_) return;
    tellPieces(&LobbyPiece::refresh);
    // After the pieces, since they decide which buttons are visible.
    closeGaps();
}

/// A fault in one piece leaves the others working.
void LobbyGUI::tellPieces(void (LobbyPiece::*news)()) {
    // Goes over a copy: a piece may bring on `dispose`, which empties the list. The copy keeps the
    // pieces in memory, and `alive()` passes over those already disposed of.
    for (const auto pieces = pieces_; const Ref<LobbyPiece>& piece : pieces) {
        if (piece->alive()) platform::guarded(piece->exactClass().name, [&] { (*piece.*news)(); });
    }
}

void LobbyGUI::closeGaps() {
    if (!mode_) return;
    closeRanks(*layout_, middleOfBar, Gather::inMiddle);
    closeRanks(*layout_, leftSide, Gather::atStart);
    if (mode_ == LobbyMode::map) closeRanks(*layout_, rightSideOfMap, Gather::atStart);
}

// Answers within the call, by writing into the sender's body. An empty path and one that names
// nothing both throw, so a sender does not mistake an untouched point for an answer.
void LobbyGUI::tellLocation(const platform::Notification& notification) {
    auto& answer = bodyOf<StagePointVO>(
        notification,
        "В качестве body-аргумента в оповещении GameNotifications.GET_LOBBY_EXEMPLAR_LOCATION должен "
        "быть объект Point!");
    const std::string& path = notification.type();
    if (path.empty()) {
        throw ThrowError(
            "В качестве type-аргумента в оповещении GameNotifications.GET_LOBBY_EXEMPLAR_LOCATION должен "
            "быть путь к экземпляру композиции интерфейса!");
    }
    const platform::DisplayObject* const element = layout_->getExemplarByName(path);
    if (!element) throw ThrowError("В интерфейсе лобби не найден экземпляр с путем \"" + path + "\"!");
    answer.point = element->localToGlobal({});
}

Point LobbyGUI::getPuzzleButtonGlobalPoint() const { return layout_->child("btnQuest").localToGlobal({}); }

void LobbyGUI::getElementsVector(std::shared_ptr<FillLobbyGUIElementsVO::Elements> vector,
                                 Ref<Progress> progress) {
    // Captured by value, so the list and the handle last until the build even if the caller has
    // let go. It appends, and leaves what the list held before.
    const auto fill = [this, vector, progress] {
        std::ranges::copy(layout_->generateExemplarList(), std::back_inserter(*vector));
        endHandle(progress);
    };
    if (ready()) return fill();
    addNotificationListener(EventNotifications::LOBBY_START, {this, fill});
}

void LobbyGUI::testLogin() {
    // Listens before logging in, so that a status that comes at once is not missed.
    addNotificationListener(FBConnectManager::NEW_STATUS, {this, &LobbyGUI::reloadIfConnected});
    FBConnectManager::loginFacebook();
}

void LobbyGUI::reloadIfConnected() {
    // A new status may also be a failed or ended login; that reloads nothing.
    if (FBConnectManager::isFBConnected()) send(GameNotifications::RELOAD_GAME);
}

void LobbyGUI::dispose() {
    control().del<FillLobbyGUIElementsCommand>();
    // Cleared first, so that a refresh set off while the pieces go does nothing.
    mode_.reset();
    // The list is empty before the first piece goes, so news sent meanwhile reaches none that is
    // half gone.
    for (const Ref<LobbyPiece>& piece : std::exchange(pieces_, {})) piece->dispose();
    // After the pieces, which may still reach into the layout; from here `ready()` is false.
    layout_.reset();
    WorldScreen::dispose();
}

bool screens::lobbyIsOnScreen() { return isUp<LobbyGUI>(); }

}  // namespace game

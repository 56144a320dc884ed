/*
 * Announces the repairs and leads to them: whichever button is pressed, the window closes, the
 * second episode becomes the map's target, the tutorial step is reported closed and the map is
 * opened.
 */
#include "game/views/windows/metaGame/meta_news_window.h"

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/tutorial_steps.h"

namespace game {

namespace {

/// Both buttons lead there.
class MetaGameNewsButtonsCommand final : public WindowButtons<MetaGameNewsMediator> {
    void pressed(const std::string&) override {
        closeWindow();
        playSound(Sounds::SOUND_MAP_LOCATION);
        // The target is set before the notifications go out, so that whoever opens the map can
        // already read it.
        world().targetEpisode = EpisodeAlias::of(2);
        send(GameNotifications::TUTORIAL_CLOSED, TutorialStep::GO_TO_EPISODE);
        send(GameNotifications::OPEN_MAP, platform::make<OpenMapVO>());
    }
};

}  // namespace

MetaGameNewsMediator::MetaGameNewsMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGHEST, commands<MetaGameNewsButtonsCommand>()) {
    backdrop = Backdrop::never;
}

}  // namespace game

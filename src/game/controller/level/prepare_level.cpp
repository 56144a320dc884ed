/*
 * Makes a level the current one, from its key or from a design that comes with the wish, and opens
 * its start window if one is wanted. The wish is answered before execute() returns, by ending or
 * failing its handle; the direct ways into a level rely on that.
 */
#include "game/controller/level/prepare_level.h"

#include "game/callers.h"
#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/screens.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Ref;

void PrepareLevelCommand::execute(const platform::Notification& notification) {
    const auto* const wish = &bodyOf<PrepareLevelVO>(
        notification, "Тело оповещения \"PrepareLevel\" должно быть PrepareLevelVO объектом, а не \"" +
                          tarvex::toText(notification.value()) + "\"!");
    CurrentLevelProxy& level = *model().get<CurrentLevelProxy>();
    // Preparing replaces the current level, which an open start window or a running start still
    // uses.
    const bool busy = screens::levelStartIsOpen() || StartLevelCommand::isRunning();
    const bool prepared = !busy && platform::guarded("the level " + wish->levelKey, [wish, &level] {
        // Stays null without a design of its own; then the key alone decides which level is
        // prepared.
        Ref<tarvex::HexLevelDefinition> substitute;
        if (wish->substitute.isSet())
            substitute = platform::make<tarvex::HexLevelDefinition>("test", wish->substitute);
        level.prepareNewLevel(wish->levelKey, substitute);
    });
    if (prepared) {
        if (wish->previewWinAsset != PrepareLevelVO::Window::none)
            screens::openLevelStart(wish->previewWinAsset == PrepareLevelVO::Window::bonus);
        // The handle carries the current level as its result and ends after the window has been
        // opened.
        endHandle(wish->progress, Ref<CurrentLevelProxy>(&level));
    } else if (wish->progress) {
        wish->progress->fail("the level was not prepared");
    }
    complete();
}

}  // namespace game

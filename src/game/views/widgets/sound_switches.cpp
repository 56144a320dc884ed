/*
 * Shows and flips the music and sound buttons of a clip, with the volumes in LocalOptionsProxy as
 * the state behind them.
 */
#include "game/views/widgets/sound_switches.h"

#include "game/dataBase/options/local_options_proxy.h"
#include "game/proxies.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

void showSoundSwitches(tarvex::Composition2D& holder) {
    auto& options = proxy<LocalOptionsProxy>();
    holder.child("btnMusicOff").setVisible(options.musicVolume() > 0);
    holder.child("btnMusicOn").setVisible(options.musicVolume() <= 0);
    holder.child("btnSoundOff").setVisible(options.soundVolume() > 0);
    holder.child("btnSoundOn").setVisible(options.soundVolume() <= 0);
}

bool isSoundSwitch(std::string_view button) {
    return button.starts_with("btnMusic") || button.starts_with("btnSound");
}

// Names that do not start with "btnMusic" count as sound, so ask `isSoundSwitch` first.
// "btnMusicOff" sets the music to 0, and the redraw then shows "btnMusicOn" in its place.
void flipSoundSwitch(tarvex::Composition2D& holder, std::string_view button) {
    auto& options = proxy<LocalOptionsProxy>();
    const double volume = button.ends_with("On") ? 1 : 0;
    if (button.starts_with("btnMusic")) {
        options.setMusicVolume(volume);
    } else {
        options.setSoundVolume(volume);
    }
    showSoundSwitches(holder);
}

}  // namespace game

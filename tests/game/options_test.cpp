/*
 * Starts the same small set of proxies twice over one folder: the first round finds full music
 * volume and mutes it, and the second, after the facade is reset, must read the mute back from
 * what the first has stored.
 */
#include <doctest/doctest.h>

#include "game/dataBase/options/local_options_proxy.h"
#include "platform/app/files.h"
#include "support/folder.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

TEST_CASE("volumes are heard at once and kept for the next start") {
    const test::QuietLog log;
    const test::Folder folder;
    auto& facade = platform::Facade::instance();
    for (const double expected : {1.0, 0.0}) {
        facade.reset();
        platform::Files::setPrivateFolder(folder / "private");
        facade.model.reg<tarvex::AppProxy>();
        facade.model.reg<tarvex::LocalDataProxy>()->open("test");
        facade.model.reg<tarvex::AudioProxy>();
        facade.model.reg<tarvex::LocalizationProxy>();
        auto& options = *facade.model.reg<game::LocalOptionsProxy>();
        CHECK(options.musicVolume() == expected);
        CHECK(tarvex::Audio::group("music_group").volume() == expected);
        options.setMusicVolume(0);
        CHECK(tarvex::Audio::group("music_group").globalVolume() == 0);
        // Holds in both rounds: muting the music must not touch the sounds, neither at once nor
        // through the stored options.
        CHECK(options.soundVolume() == 1);
    }
    facade.reset();
}

/*
 * Loads the settings of the moon's screen and gives the hero his first place on it. onRegister
 * reads the links, sizes and episodes, then registers a command that waits for the player's
 * progress, sets heroLevelPosition and takes itself off.
 */
#include "game/dataBase/moon/moon_proxy.h"

#include "game/dataBase/progress/progress_proxy.h"
#include "game/lookup.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::Value;

namespace {

/// The hero starts where the login says that the player is.
class InternalAfterUpdateData final : public platform::Command {
public:
    void execute(const platform::Notification&) override {
        if (const auto* progress = model().get<ProgressProxy>(); progress->isInitialized()) {
            if (const LevelData* last = progress->moon().lastUnlockedLevel())
                model().get<MoonMediatorProxy>()->heroLevelPosition = last->alias();
            // Runs once progress is there, even if no level was unlocked. If the command stayed,
            // later transfers would move the hero straight to the newest level, and his flight
            // would have no start.
            control().del<InternalAfterUpdateData>();
        }
        complete();
    }
};

MapSettings readSettings(const Value& file) {
    MapSettings settings;
    const Value& avatars = file["avatars"];
    settings.hero = file.text("heroURN");
    settings.raven = file.text("ravenURN");
    settings.playerFrame = avatars.text("playerAvatarURN");
    settings.friendFrame = avatars.text("friendAvatarURN");
    settings.avatarOffsetY = avatars.number("yOffset");
    settings.faceWidth = avatars.number("width");
    settings.faceHeight = avatars.number("height");
    // Replaces the default of 40; the rates of hero and raven keep their default 31.
    settings.splashFPS = 31;
    return settings;
}

}  // namespace

void MoonMediatorProxy::onRegister() {
    const Value& file = model().get<tarvex::AppProxy>()->getTypeConfig("moon");
    settings_ = readSettings(file);
    cloudsURN_ = file.text("cloudsURN");
    // Making an EpisodeConfig already asks for its elements, so the requests start here, not on
    // the first visit.
    for (const auto& [alias, entry] : file["episodes"].fields())
        episodes_[alias] = platform::make<EpisodeConfig>(entry);
    afterTransfer<InternalAfterUpdateData>();
}

EpisodeConfig* MoonMediatorProxy::getEpisodeConfig(std::string_view moonEpisodeAlias) const {
    return findIn(episodes_, moonEpisodeAlias);
}

}  // namespace game

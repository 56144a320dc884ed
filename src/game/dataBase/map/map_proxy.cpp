/*
 * Holds what the map needs to draw itself: general settings, a configuration for each episode and
 * the level at which the hero stands. Registration reads the "map" file and creates the episode
 * configurations, each of which requests its own elements at once. Whoever needs those elements
 * waits through a progress handle. The hero's level is set once from the player's progress and
 * after that by command.
 */
#include "game/dataBase/map/map_proxy.h"

#include <utility>

#include "game/dataBase/progress/progress_proxy.h"
#include "game/lookup.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

EpisodeConfig::EpisodeConfig(const Value& entry) : compositionURN_(entry.text("composition")) {
    tarvex::Sample::requestContent(entry.text("config"), {this, &EpisodeConfig::onElements});
}

void EpisodeConfig::onElements(const tarvex::Result& result) {
    elements_ = tarvex::loadedData(result.data());
    // Set before the handles are finished, so that a wait begun by one of them is answered at
    // once. The list is emptied by the exchange, which keeps the loop apart from changes to
    // waiting_.
    answered_ = true;
    for (const auto& progress : std::exchange(waiting_, {})) progress->finishProcess();
}

// Finishes the handle right away when the answer is in, otherwise keeps it until onElements()
// runs.
void EpisodeConfig::waitForElements(const platform::Ref<tarvex::Progress>& progress) {
    if (answered_) return progress->finishProcess();
    waiting_.push_back(progress);
}

Value EpisodeConfig::getViewElementOptions(std::string_view element) const {
    // An empty object stands in for a missing element, also before the answer has come, so callers
    // get an object in each case.
    return elements_[element].isObject() ? elements_[element] : Value::object();
}

/// The hero starts where the login says that the player is.
class SetStartActiveLevelCommand final : public platform::Command {
public:
    // Tries after each transfer until the progress is initialized and has an unlocked level. Then
    // it removes itself, so that later transfers do not pull the hero away from the level chosen
    // since.
    void execute(const platform::Notification&) override {
        const auto* progress = model().get<ProgressProxy>();
        if (const LevelData* last =
                progress->isInitialized() ? progress->world().lastUnlockedLevel() : nullptr) {
            model().get<MapProxy>()->activeLevel_ = last->order();
            control().del<SetStartActiveLevelCommand>();
        }
        complete();
    }
};

// The present level is the fallback for a body that holds no number.
void SetActiveLevelOnMapCommand::execute(const platform::Notification& notification) {
    if (auto* map = model().get<MapProxy>())
        map->activeLevel_ = notification.value().asInt(map->activeLevel_);
    complete();
}

namespace {

/// A speed or a size; one that is not above 0 keeps its usual value.
void readPositive(const Value& block, std::string_view key, double& field) {
    // The field already holds its usual value from MapSettings, so a key with 0 or less just
    // leaves it and logs a warning.
    if (block.number(key) > 0) {
        field = block.number(key);
    } else {
        tarvex::log::warning("The settings of the map have no usable \"", key, "\".");
    }
}

MapSettings readSettings(const Value& file) {
    MapSettings settings;
    const Value& avatars = file["avatars"];
    settings.hero = file["hero"].text("view");
    settings.raven = file["raven"].text("view");
    settings.playerFrame = avatars.text("player");
    settings.friendFrame = avatars.text("friend");
    settings.avatarOffsetY = avatars.number("yOffset");
    settings.faceWidth = avatars.number("width");
    settings.faceHeight = avatars.number("height");
    // Only the frame rates are checked this way; the names and the avatars' measures above are
    // taken as the file has them.
    readPositive(file["hero"], "fps", settings.heroFPS);
    readPositive(file["raven"], "fps", settings.ravenFPS);
    readPositive(file["marker"], "splashFPS", settings.splashFPS);
    return settings;
}

}  // namespace

void MapProxy::onRegister() {
    const Value& file = model().get<tarvex::AppProxy>()->getTypeConfig("map");
    for (const auto& [alias, entry] : file["episodes"].fields())
        episodes_[alias] = platform::make<EpisodeConfig>(entry);
    settings_ = readSettings(file);
    afterTransfer<SetStartActiveLevelCommand>();
}

EpisodeConfig* MapProxy::getEpisodeConfig(std::string_view episodeAlias) const {
    return findIn(episodes_, episodeAlias);
}

}  // namespace game

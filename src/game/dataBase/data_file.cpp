/*
 * Finds the link of a catalogue file in the settings, requests it and unwraps the loaded result.
 */
#include "game/dataBase/data_file.h"

#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

void requestDataFile(std::string_view name, const tarvex::Progress::ReadyListener& onReady) {
    const auto* app = platform::Facade::instance().model.get<tarvex::AppProxy>();
    const std::string link = app ? app->getTypeConfig("data").text(name) : std::string();
    if (link.empty()) {
        // onReady is not called on this path.
        tarvex::log::warning("The settings name no file of ", name);
    } else {
        tarvex::Sample::requestContent(link, onReady);
    }
}

platform::Value dataOfFile(const tarvex::Result& file) {
    if (const auto* json = file.data().object<tarvex::DataJSON>()) return json->data;
    // Reached as well when the file was loaded as some type other than DataJSON.
    tarvex::log::errorWithoutStackTrace("A data file did not load: ", file.data().value());
    return {};
}

}  // namespace game

#include "game/start/stand_ins.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/services/outside.h"
#include "platform/services/practice/practice_device.h"
#include "platform/services/practice/practice_network.h"
#include "platform/services/practice/practice_store.h"
#include "platform/services/practice/practice_trackers.h"
#include "platform/services/practice/practice_videos.h"
#include "platform/services/services.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

namespace game {

namespace {

using platform::PracticeNetwork;
using platform::PracticeStore;
using platform::Value;

PracticeStore::Prices prices() {
    PracticeStore::Prices all;
    for (const Value& entry : OfflineProxy::get().cms["bank_mobile"]["entries"].items()) {
        // A negative result leaves the entry out of the table, while a price of 0 is kept.
        if (const double price = priceOf(entry["cost"]); price >= 0)
            all.emplace(entry.text("storeId"), price);
    }
    return all;
}

PracticeNetwork::Member memberOf(const Value& entry) {
    // The entry's name is a key into the game's texts; as long as no localization proxy is
    // registered, the member gets an empty name.
    const auto* texts = platform::Facade::instance().model.get<tarvex::LocalizationProxy>();
    return {.id = entry.text("id"),
            .name = texts ? texts->getText(entry.text("name")) : "",
            .avatar = entry.text("avatar"),
            .gender = entry.text("gender"),
            .birthday = entry.text("birthday"),
            .plays = entry.flag("plays", true)};
}

PracticeNetwork::Circle circle() {
    const auto file = platform::Files::read(platform::Files::contentFolder() / "settings/practice.json");
    // If the file cannot be read, the code goes on with a default value and still builds a circle
    // from it.
    const Value known = file ? platform::parseJson(platform::textOf(*file)) : Value();
    PracticeNetwork::Circle birds{memberOf(known["player"]), {}};
    for (const Value& entry : known["friends"].items()) birds.friends.push_back(memberOf(entry));
    return birds;
}

}  // namespace

void installStandIns(const platform::PracticeSheets::Presenter& presenter) {
    if (Outside::setting("services") != "practice") return;
    const auto sheets = platform::make<platform::PracticeSheets>(presenter);
    platform::Services& services = platform::Services::instance();
    services.store = std::make_shared<PracticeStore>(prices, sheets);
    services.videos = std::make_shared<platform::PracticeVideos>(sheets);
    services.social = std::make_shared<PracticeNetwork>(circle, sheets);
    services.analytics = std::make_shared<platform::PracticeAnalytics>();
    services.attribution = std::make_shared<platform::PracticeAttribution>();
    services.device = std::make_shared<platform::PracticeDevice>();
    services.otherApps = std::make_shared<platform::PracticeApps>(sheets);
}

}  // namespace game

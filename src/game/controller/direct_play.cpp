#include "game/controller/direct_play.h"

#include "game/zovedu_reduzu.h"
#include "platform/app/device.h"

namespace game {

bool DirectPlay::wanted() { return !platform::Device::launchParameter("level").empty(); }

void DirectPlay::open(const platform::Ref<tarvex::Progress>& shown) {
    openLevel(wanted() ? platform::Device::launchParameter("level") : "1", shown);
}

void DirectPlay::openLevel(const std::string&, const platform::Ref<tarvex::Progress>& shown) {
    ZoveduReduzu::removeBar();
    shown->finishProcess();
}

}  // namespace game

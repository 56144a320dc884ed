/*
 * Names the platform in the address of the server test, and compares the build in an answer with
 * the game's own.
 */
#include "game/httpProtocol/requests/session.h"

#include <cstdlib>

#include "game/proxies.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

namespace {

// Accepts a build as text or as a number, so "120" and 120 compare as equal. Text that does not
// start with a number counts as 0.
double buildNumber(const platform::Value& build) {
    return build.isText() ? std::strtod(build.asText().c_str(), nullptr) : build.asNumber();
}

}  // namespace

std::string RequestServerTest::path() const {
    const std::string address = HTTPRequestBase::path();
    return address.empty() ? address : address + "?mobv=android";
}

bool RequestServerTest::namesNewerBuild(const platform::Value& answer) {
    const auto& app = proxy<tarvex::AppProxy>();
    return buildNumber(answer[BUILD_VERSION]) > buildNumber(app.getValue(LOCAL_BUILD_VERSION));
}

}  // namespace game

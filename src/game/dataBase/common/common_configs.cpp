#include "game/dataBase/common/common_configs.h"

#include "game/lookup.h"
#include "game/services/outside.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/string_utility.h"

namespace game {

void CommonConfigsProxy::onRegister() {
    if (iFrameAvailable()) {
        readPage();
    } else {
        readSettings();
    }
    host_ = Outside::url(Outside::HOST);

    auto& app = *model().get<tarvex::AppProxy>();
    app.setApplicationURL(Outside::url(Outside::APPLICATION_PAGE));
    app.supportMail = app.getText("supportMail");
    if (!app.revision()) app.setRevision(app.getText("buildVersion_android"));
}

void CommonConfigsProxy::readSettings() {
    auto& app = *model().get<tarvex::AppProxy>();
    app.setPlatform(app.getText("api"));
    appId_ = app.getText("apiID");
    appGroup_ = app.getText("appGroup");
    sessionGuid_ = tarvex::GloballyUniqueIdentifier::create();
}

void CommonConfigsProxy::readPage() {
    const platform::HostingPage& hosting = *platform::Services::instance().page;
    const platform::Value config = Outside::pageConfig();
    const platform::Value variables = pageVariables(hosting.address(), hosting.referrer());
    page_ = PageConfig::read(config, variables);
    model().get<tarvex::AppProxy>()->setPlatform(config.text("api"));
    appId_ = tarvex::toText(config["apiID"]);
    appGroup_ = tarvex::toText(config["appGroup"]);
    sessionGuid_ = config.text("GUID", "undefined");
    if (!variables.text("dbg").empty()) tarvex::Debug::ENABLE = true;
}

bool CommonConfigsProxy::iFrameAvailable() const { return platform::Services::instance().page != nullptr; }

bool CommonConfigsProxy::isTester(std::string_view id) const { return contains(page_.testers, id); }

}  // namespace game

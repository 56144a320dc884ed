/*
 * Gathers the identity and the addresses of the run once, at registration: from the hosting page's
 * config and address variables when the platform offers a page, otherwise from the application's
 * own texts. The links then go on to the framework's AppProxy, which has to be registered before
 * this proxy because it is used here without a check. One value may still come later: a command on
 * each data transfer looks for the analytics key in the player's data.
 */
#include "game/dataBase/common/common_configs.h"

#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/services/outside.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/data/loading/connection_check.h"
#include "tarvex/utils/string_utility.h"

namespace game {

namespace {

class UpdateCommonConfigsCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override {
        if (const auto* update = notification.body<UpdateDataVO>()) {
            const std::string key = update->data["playerData"].text("analyticsServiceKey");
            if (!key.empty()) model().get<CommonConfigsProxy>()->setAnalyticsServiceKey(key);
        }
        complete();
    }
};

}  // namespace

void CommonConfigsProxy::onRegister() {
    control().reg<UpdateCommonConfigsCommand>(GameNotifications::DATA_TRANSFER);
    if (iFrameAvailable()) {
        readPage();
    } else {
        readSettings();
    }
    host_ = Outside::url(Outside::HOST);
    // Needs host_, so it follows the line above; the framework's connection check then uses the
    // game's own server by default.
    tarvex::CheckConnectionCommand::defaultService = host_;

    auto& app = *model().get<tarvex::AppProxy>();
    app.setApplicationURL(Outside::url(Outside::APPLICATION_PAGE));
    app.setGroupFB(Outside::url(Outside::COMMUNITY_PAGE));
    app.setLogUrl(Outside::url(Outside::LOGS));
    app.supportMail = app.getText("supportMail");
    // A revision that is already set stays; the text of the build only fills the gap.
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
    // Throws when the config lacks a required key, and then nothing below is set.
    page_ = PageConfig::read(config, variables);
    auto& app = *model().get<tarvex::AppProxy>();
    app.setURLVariables(variables);
    app.setPlatform(config.text("api"));
    // toText also takes an id that is written as a number.
    appId_ = tarvex::toText(config["apiID"]);
    appGroup_ = tarvex::toText(config["appGroup"]);
    sessionGuid_ = config.text("GUID", "undefined");
    analyticsServiceKey_ = config.text("analyticsServiceKey");
    // Any value that is not empty switches it on, "dbg=0" included.
    if (!variables.text("dbg").empty()) tarvex::Debug::ENABLE = true;
}

bool CommonConfigsProxy::iFrameAvailable() const { return platform::Services::instance().page != nullptr; }

bool CommonConfigsProxy::isTester(std::string_view id) const { return contains(page_.testers, id); }

void CommonConfigsProxy::setAnalyticsServiceKey(std::string_view key) {
    // The first key stays: one from the page is not replaced by the one in the player's data.
    if (analyticsServiceKey_.empty()) analyticsServiceKey_ = key;
}

}  // namespace game

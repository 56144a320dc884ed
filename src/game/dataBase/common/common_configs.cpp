#include "game/dataBase/common/common_configs.h"

#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/services/outside.h"
#include "tarvex/framework/common/app_proxy.h"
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
    auto& app = *model().get<tarvex::AppProxy>();
    host_ = Outside::url(Outside::HOST);
    appId_ = app.getText("apiID");
    appGroup_ = app.getText("appGroup");
    sessionGuid_ = tarvex::GloballyUniqueIdentifier::create();
    tarvex::CheckConnectionCommand::defaultService = host_;

    app.setApplicationURL(Outside::url(Outside::APPLICATION_PAGE));
    app.setPlatform(app.getText("api"));
    app.setGroupFB(Outside::url(Outside::COMMUNITY_PAGE));
    app.setLogUrl(Outside::url(Outside::LOGS));
    app.supportMail = app.getText("supportMail");
    if (!app.revision()) app.setRevision(app.getText("buildVersion_android"));
}

void CommonConfigsProxy::setAnalyticsServiceKey(std::string_view key) {
    if (analyticsServiceKey_.empty()) analyticsServiceKey_ = key;
}

}  // namespace game

#include "game/dataBase/common/common_configs.h"

#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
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
    host_ = app.getText("host");
    appId_ = app.getText("apiID");
    appGroup_ = app.getText("appGroup");
    sessionGuid_ = tarvex::GloballyUniqueIdentifier::create();
    tarvex::CheckConnectionCommand::defaultService = host_;

    app.setApplicationURL(app.getText("applicationUrl"));
    app.setPlatform(app.getText("api"));
    app.setGroupFB(app.getText("groupFB"));
    app.setLogUrl(app.getText("logUrl"));
    app.supportMail = app.getText("supportMail");
    if (!app.revision()) app.setRevision(app.getText("buildVersion_android"));
}

void CommonConfigsProxy::setAnalyticsServiceKey(std::string_view key) {
    if (analyticsServiceKey_.empty()) analyticsServiceKey_ = key;
}

}  // namespace game

#pragma once

#include <string>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/products/products.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// Names a quest; the handle ends as soon as the request is sent.
struct QuestClaimVO : platform::Object {
    explicit QuestClaimVO(std::string alias, platform::Ref<tarvex::Progress> handle = {})
        : aliase(std::move(alias)), progress(std::move(handle)) {}

    const std::string aliase;
    const platform::Ref<tarvex::Progress> progress;
};
/// The body of "SendMetaQuestDone": `make<SendMetaVO>("meta_7")`.
struct SendMetaVO final : QuestClaimVO {
    using QuestClaimVO::QuestClaimVO;
};
/// The body of "SendGlobalQuestDone", with a continent.
struct SendGlobalQVO final : QuestClaimVO {
    using QuestClaimVO::QuestClaimVO;
};

/// Repairs a thing and has the map show it. After the last of an episode it shows the prize.
class SendMetaQuestDoneCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onRepaired(const platform::Value& answer);
    void showPrize();

    Products prize_;
    InputLock input_;
};

/// Takes the prize of a continent, and shows it.
class SendGlobalQuestDoneCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onPaid(const platform::Value& answer);
};

}  // namespace game

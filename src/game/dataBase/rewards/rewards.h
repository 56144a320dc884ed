#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/catalogue.h"
#include "game/dataBase/data_proxy.h"

namespace game {

struct EntityRewardType {
    static constexpr std::string_view BOOSTER = "booster";
    static constexpr std::string_view COINS = "coins";
};

/// One good of a named reward.
struct BaseEntityRewardItem {
    std::string_view type;
    int count = 0;
};

struct CoinsEntityRewardItem : BaseEntityRewardItem {
    explicit CoinsEntityRewardItem(int coins) : BaseEntityRewardItem{EntityRewardType::COINS, coins} {}
};

/// A named reward of the catalogue.
class RewardItem final : public platform::Object {
public:
    /// An empty alias is an error.
    explicit RewardItem(std::string alias);

    const std::string& alias() const { return alias_; }
    const std::string& title() const { return title_; }
    const std::string& text() const { return text_; }
    const std::string& icon() const { return icon_; }
    const std::string& type() const { return type_; }
    const std::vector<BaseEntityRewardItem>& entities() const { return entities_; }

private:
    friend struct RewardsParser;

    std::string alias_;
    std::string title_;
    std::string text_;
    std::string icon_;
    std::string type_;
    std::vector<BaseEntityRewardItem> entities_;
};

using RewardsData = Catalogue<RewardItem>;

/// The named rewards of the catalogue file; a login may add to them. The prizes of chests, quests and the
/// like are not here: they come as products with their features.
class RewardsProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "rewards".
    void updateData(const platform::Value& data);

    RewardItem* getItemByAlias(std::string_view alias) const { return rewards_.getByAlias(alias); }
    std::vector<platform::Ref<RewardItem>> generateItemsList(const RewardsData::Filter& filter = {}) const {
        return rewards_.generateList(filter);
    }

private:
    RewardsData rewards_;
};

}  // namespace game

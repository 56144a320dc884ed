#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/catalogue.h"
#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"

namespace tarvex {
class Result;
}

namespace game {

struct BoosterAlias {
    static constexpr std::string_view FROG = "Frog_Bubble";          // the frog
    static constexpr std::string_view TURTLE = "Turtle_Bubble";      // the fireball
    static constexpr std::string_view PANDA = "Panda_bubble";        // the basket
    static constexpr std::string_view FAIRY = "Spirit_Bubble";       // the fairy
    static constexpr std::string_view PENGUIN = "Penguin_bubble";    // the penguin
    static constexpr std::string_view HEDGEHOG = "Hedgehog_Bubble";  // the hedgehog
};

/// The special balls that may come with bought shots.
struct SpecialBubbleAlias {
    static constexpr std::string_view FISH = "Fish_Hedgehog_bubble";
    static constexpr std::string_view MILL = "Bubble_Mill_bubble";
    static constexpr std::string_view LINE_BLAST = "Line_Blast_bubble";
};

/// One kind of booster, and the player's stock of it. There is one of each until the game is reloaded.
class BoosterItem final : public platform::Object {
public:
    static constexpr std::string_view START_LEVEL = "shop_items_startlevel";
    static constexpr std::string_view IN_GAME = "shop_boosters_ingame";

    explicit BoosterItem(std::string alias) : alias_(std::move(alias)) {}

    const std::string& alias() const { return alias_; }
    /// Never below 0.
    int count() const { return count_; }
    /// The stock as it is now.
    platform::Ref<ItemProduct> product() const { return platform::make<ItemProduct>(count_, alias_); }

    /// `START_LEVEL` or `IN_GAME`.
    const std::string& type() const { return type_; }
    bool isChosenBeforeLevel() const { return type_ == START_LEVEL; }
    /// Keys of texts.
    const std::string& name() const { return name_; }
    const std::string& description() const { return description_; }
    /// Links to content.
    const std::string& inGameICO() const { return inGameIcon_; }
    const std::string& windowsICO() const { return windowIcon_; }

    bool locked() const { return locked_; }
    /// The alias of the level that must be passed for it.
    const std::string& unlockLevel() const { return unlockLevel_; }
    /// Bought or chosen for the level, or used in it.
    bool active() const { return active_; }
    /// New, and not shown to the player yet.
    bool present() const { return present_; }

private:
    friend class BoostersProxy;
    friend struct BoostersParser;

    std::string alias_;
    int count_ = 0;
    std::string type_;
    std::string name_;
    std::string description_;
    std::string inGameIcon_;
    std::string windowIcon_;
    std::string unlockLevel_;
    bool locked_ = true;
    bool active_ = false;
    bool present_ = false;
};

using BoosterItems = std::vector<platform::Ref<BoosterItem>>;
using BoostersData = Catalogue<BoosterItem>;

/// The boosters, in the order of their catalogue file. "UseBooster" spends one.
class BoostersProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "boosters" and "items".
    void updateData(const platform::Value& data);

    BoosterItem* getItemByAlias(std::string_view alias) const { return boosters_.getByAlias(alias); }
    /// Chosen for the level, or used in it.
    bool isActive(std::string_view alias) const;
    BoosterItems generateItemsList(const BoostersData::Filter& filter = {}) const {
        return boosters_.generateList(filter);
    }

    /// A screen has shown it as new.
    void boosterPresented(BoosterItem& booster) { booster.present_ = false; }
    /// The player does not want it in the level, though he has bought it for it.
    void leaveBehind(BoosterItem& booster) { booster.active_ = false; }
    /// The level is over: none is active any more.
    void refreshBoosters();

private:
    friend struct BoostersParser;
    friend class BoostersAfterUpdateCommand;
    void onCatalogue(const tarvex::Result& file);
    void unlockEarned();

    BoostersData boosters_;
    BoosterItems newlyUnlocked_;
};

}  // namespace game

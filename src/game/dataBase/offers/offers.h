#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/countdown.h"
#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "platform/core/date.h"

namespace game {

struct BankItemData;

/// The kinds of offers. The offers of lives and the dynamic one also go by these names.
struct OfferAlias {
    static constexpr std::string_view CURRENCY = "currency";
    static constexpr std::string_view BOOSTER_PACK = "bpack";
    static constexpr std::string_view BOOSTER_PACK_MOON = "bpack_moon";
    static constexpr std::string_view LIFE_OFFER = "lifeoffer";
    static constexpr std::string_view LIFE_OFFER_MOON = "lifeoffer_moon";
    static constexpr std::string_view DYNAMIC = "dynamic";
    static constexpr std::string_view SMART = "smart";
};

/// The countdown of an offer.
class TimerValues {
public:
    int timeLeft() const { return left_.seconds(); }
    void setTimeLeft(int seconds) { left_.set(seconds); }
    void decrementTime() { left_.tick(); }

    // With at least so many figures. Hours do not begin again after a day.
    std::string getDays(std::size_t chars) const { return getNumber(timeParts().days, chars); }
    std::string getHours(std::size_t chars) const { return getNumber(timeParts().allHours(), chars); }
    std::string getMinutes(std::size_t chars) const { return getNumber(timeParts().minutes, chars); }
    std::string getSeconds(std::size_t chars) const { return getNumber(timeParts().seconds, chars); }
    static std::string getNumber(std::int64_t value, std::size_t chars) {
        return platform::figures(value, chars);
    }
    std::string dial() const { return dialText(timeLeft()); }

private:
    platform::TimeParts timeParts() const { return platform::TimeParts(timeLeft()); }

    Countdown left_;
};

/// What an offer costs, and what is in it.
struct OfferShopItem {
    const Products& generateRewardsList() const { return rewards; }
    /// A type that names no goods adds nothing.
    void addReward(const platform::Value& reward);

    std::string alias;
    /// In money.
    double hard = 0;
    /// 0 where no former price is shown.
    double hardOld = 0;
    /// By so many per cent the former price lies above the store's.
    double hardSale = 0;
    double soft = 0;
    std::string text;
    Products rewards;
};

/// A bundle that the store sells for a limited time.
struct OfferData final : platform::Object {
    OfferData(std::string offerAlias, std::string kind)
        : alias(std::move(offerAlias)), clientAlias(std::move(kind)) {}

    /// Its last second does not count: nobody could buy it in that time.
    bool isRunning() const { return time.timeLeft() > 1; }
    /// What the store is asked for. Null, with a line in the log, when the catalogue lacks it.
    platform::Ref<BankItemData> bankItem() const;
    // For one that has a bank item. The former price is empty where none is shown.
    std::string priceText() const;
    std::string formerPriceText() const;

    /// Also its name in the store.
    const std::string alias;
    /// One of `OfferAlias`.
    const std::string clientAlias;
    TimerValues time;
    OfferShopItem shopItem;
    /// Packs are for players beyond this level, lives for those before it.
    int levelCompleted = 0;
    /// The key of a text.
    std::string title;
    std::string animalSay;
    std::string animal;
    /// The pictures of its window and of its icon, in "bitmaps/offer/".
    std::string back;
    std::string btnIcon;
};

/// The offers, and which two of them have their turn: one on the earth and one on the moon.
class OffersProxy final : public DataProxy {
public:
    /// Asks the game server whose turn it is.
    static constexpr std::string_view GET_SMART_OFFERS = "getSmartOffersInfoCache";

    void onRegister() override;
    /// Reads "rotationOffers", "logicOffers" and "offers".
    void updateData(const platform::Value& data);

    /// Null when there is none, or no longer.
    platform::Ref<OfferData> getOfferByAlias(std::string_view alias) const;
    /// In the order of their arrival.
    std::vector<platform::Ref<OfferData>> generateOffersList() const { return offers_; }
    int offersCount() const { return static_cast<int>(offers_.size()); }

    /// Empty until a rotation names one. The name stays when the offer has been bought.
    const std::string& activeOfferPlanet() const { return activeOfferPlanet_; }
    const std::string& activeOfferMoon() const { return activeOfferMoon_; }
    bool isActiveOfferAvalible() const { return !activeOfferPlanet_.empty() && !activeOfferMoon_.empty(); }
    bool isActive(std::string_view alias) const;
    /// The server was never asked; or the next turn has begun since, or no rotation is known.
    bool wantsRotation() const;
    /// The server is being asked. For a minute no rotation is wanted: an answer without one must not bring
    /// the next question.
    void noteQuery();

    /// The wins of this run, up to five.
    int counterWins = 0;

private:
    friend struct OffersParser;
    friend struct OffersRemoveCommand;

    std::vector<platform::Ref<OfferData>> offers_;
    std::string activeOfferPlanet_;
    std::string activeOfferMoon_;
    std::int64_t quietUntilMs_ = 0;
};

}  // namespace game

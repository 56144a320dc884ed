#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/controller/open_screen_vo.h"
#include "platform/facade/facade.h"

namespace game {

struct OfferData;

/// A view that shows one offer. It keeps the offer's alias, not the offer: that may be bought meanwhile.
class IOfferViewItem {
public:
    virtual ~IOfferViewItem() = default;
    virtual void updateTexts() = 0;
    /// Shows the countdown, or goes when the offer has.
    virtual void updateTimers() = 0;
    /// The kind of its offer; empty when it has none.
    virtual std::string offerAlias() const = 0;
};

/// Counts the offers down, keeps their views up to date, and knows when the player is shown one unasked.
class OffersContentMediator final : public platform::Mediator {
public:
    static OffersContentMediator& get();
    void onRegister() override;

    /// The view is filled at once. It leaves the list with its life.
    void registerOfferContent(IOfferViewItem& item);
    void unregisterOfferContent(const IOfferViewItem& item);
    void updateViewContent();

    /// Opens the window of a pack that is due, when no other window waits.
    void openWin(std::string_view label = {});
    /// A level was won. The pack comes after the second.
    void countWin();
    /// The pack that has come with a win, or with the leaving of a level. It waits until it can be seen, also
    /// when the player is faster and begins the next level.
    std::optional<OpenWinRequest> takeParting();

private:
    void onLanguageChanged();
    void onSecond();
    void onWindowClosed(const platform::Notification& closed);
    void onLevelLeft() { parting_ = countFail() || parting_; }
    /// A level was lost or left. The pack comes after the first and the third, and from the fifth on.
    bool countFail();

    std::vector<platform::Weak<IOfferViewItem>> items_;
    int failsCounter_ = 0;
    bool parting_ = false;
};

/// The pack of this alias, when it runs, can be bought, and the player has come far enough for it.
platform::Ref<OfferData> packDue(std::string_view alias);

/// For a player who is short of lives or balloons: offers unlimited ones, as long as he is a beginner.
void openLifeOffer(bool moon);

/// "bitmaps/offer/spring.png"
std::string offerPicture(std::string_view name);

}  // namespace game

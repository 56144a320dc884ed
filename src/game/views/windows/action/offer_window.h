#pragma once

#include <string>
#include <string_view>

#include "game/views/offers/offers_content.h"
#include "game/views/windows/game_window.h"

namespace game {

/// One offer, its goods and its price. On the moon the moon's own stands in for that of the earth.
class OfferWindowMediator final : public GameWindow, public IOfferViewItem {
public:
    static constexpr std::string_view NAME = "ActionMediator";

    /// The label is an offer's alias.
    explicit OfferWindowMediator(std::string_view priority = Priority::PRIORITY_LOW,
                                 std::string_view label = {});
    /// Unless one is open, or there is nothing to sell under this label.
    static void open(std::string_view priority, std::string_view label);

    const std::string& label() const { return label_; }
    /// Null once it has been bought.
    platform::Ref<OfferData> offerData() const;

    void updateTexts() override;
    void updateTimers() override;
    std::string offerAlias() const override;

private:
    void fill() override;

    std::string label_;
    std::string shown_;
};

}  // namespace game

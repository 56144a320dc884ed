#pragma once

#include <string>
#include <string_view>

#include "game/views/offers/offers_content.h"

namespace tarvex {
class Composition2D;
}

namespace game {

/// An offer's button with its countdown (layouts/offers/icon). It shows only while the offer is due.
class OfferIconController final : public platform::Object, public IOfferViewItem {
public:
    explicit OfferIconController(tarvex::Composition2D& icon);

    /// Looks for its offer anew: that of the label, or else the one whose turn it is.
    void init(std::string_view label = {});
    void showIcon();
    void hideIcon();

    void updateTexts() override;
    void updateTimers() override;
    std::string offerAlias() const override;

    void dispose() override;

private:
    platform::Ref<OfferData> offer() const;
    void onTap() const;

    platform::Ref<tarvex::Composition2D> icon_;
    std::string label_;
};

}  // namespace game

#pragma once

#include <functional>
#include <string>

#include "game/dataBase/products/products.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/views/view.h"

namespace game {

/// Where a screen wants an icon, beside its place in the container.
struct ViewPrecept {
    double scaleX = 1, scaleY = 1;
    double xOffset = 0, yOffset = 0;
    double rotationOffset = 0;

    explicit ViewPrecept(double size = 1, double x = 0, double y = 0)
        : scaleX(size), scaleY(size), xOffset(x), yOffset(y) {}
    double scale() const { return (scaleX + scaleY) / 2; }
    void setScale(double size) { scaleX = scaleY = size; }
};

/// The pictures of goods: in shops, rewards and bonuses.
class ProductIcon {
public:
    static constexpr std::string_view ICON_DEFAULT_NAME = "icon";
    /// Gives a link of its own for some goods, an empty text for the others.
    using SpecialCase = std::function<std::string(const IProduct*)>;

    /// Loads the icon and puts it on top of the container, under the first free of the names "icon", "icon1",
    /// "icon11" … `progress` ends with the container; without data when the icon cannot be had.
    static void getIcon(const platform::Ref<IProduct>& product,
                        const platform::Ref<platform::Container>& container,
                        const platform::Ref<tarvex::Progress>& progress = {},
                        const SpecialCase& specCase = {}, const ViewPrecept* precept = nullptr);
    static std::string getIconLink(const IProduct* product, const SpecialCase& specCase = {});
    /// The goods of a reward list; what is unknown is left out.
    static Products parseRewardProducts(const platform::Value& rewards);
};

}  // namespace game

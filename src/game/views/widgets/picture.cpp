#include "game/views/widgets/picture.h"

#include <algorithm>

#include "platform/scene/filter.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/image.h"

namespace game {

bool showPicture(tarvex::Composition2D& place, const tarvex::Result& loaded, double width, double height) {
    auto* blueprint = loaded.data().object<tarvex::ViewDefinition>();
    const auto picture = blueprint ? platform::refCast<tarvex::Image2D>(blueprint->getNew()) : nullptr;
    if (!picture || picture->width() <= 1 || picture->height() <= 1) return false;

    picture->setScale(std::min({1.0, width / picture->width(), height / picture->height()}));
    const platform::Rect drawn = picture->bounds();  // the items of kits have origins of their own
    picture->setPosition({-drawn.x - drawn.width / 2, -drawn.y - drawn.height / 2});
    for (const auto& former : place.generateExemplarList()) place.removeChild(former, true);
    place.addChild(picture);
    return true;
}

void fallAsleep(platform::DisplayObject& view) {
    constexpr platform::Rgb sage = 0xA8C48C;
    const auto filter = platform::make<platform::ColorMatrixFilter>();
    filter->adjustSaturation(-1);
    filter->tint(sage, 0.4);
    view.setFilter(filter);
}

}  // namespace game

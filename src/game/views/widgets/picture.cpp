/*
 * Fits loaded pictures into clips and drains views of their colour with filters. Loading goes
 * through `Render::getView`, whose answer is handed to the same routine that callers with a ready
 * result use.
 */
#include "game/views/widgets/picture.h"

#include <algorithm>

#include "platform/scene/filter.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/image.h"

namespace game {

bool showPicture(tarvex::Composition2D& place, const tarvex::Result& loaded, double width, double height) {
    const auto picture = viewFrom<tarvex::Image2D>(loaded);
    // Pictures no more than 1 wide or high count as none, which also keeps the divisions below
    // from zero.
    if (!picture || picture->width() <= 1 || picture->height() <= 1) return false;

    // A picture of 400 by 200 in a room of 100 by 100 gets min(1, 0.25, 0.5) = 0.25. The 1 keeps
    // small ones from being enlarged.
    picture->setScale(std::min({1.0, width / picture->width(), height / picture->height()}));
    const platform::Rect drawn = picture->bounds();  // the items of kits have origins of their own
    picture->setPosition({-drawn.x - drawn.width / 2, -drawn.y - drawn.height / 2});
    // Emptied only now, when the new picture is certain.
    for (const auto& former : place.generateExemplarList()) place.removeChild(former, true);
    place.addChild(picture);
    return true;
}

void loadPicture(tarvex::Composition2D& place, const std::string& link, double width, double height) {
    const auto show = [=, &place](const tarvex::Result& loaded) {
        showPicture(place, loaded, width, height);
    };
    tarvex::Render::getView(link, {&place, show});
}

void makeGrey(platform::DisplayObject& view) {
    view.setFilter(platform::make<platform::ColorMatrixFilter>(platform::ColorMatrix::saturation(-1)));
}

void fallAsleep(platform::DisplayObject& view) {
    constexpr platform::Rgb sage = 0xA8C48C;
    const auto filter = platform::make<platform::ColorMatrixFilter>();
    // Grey comes before the tint; the other way round the sage would be drained too.
    filter->adjustSaturation(-1);
    filter->tint(sage, 0.4);
    view.setFilter(filter);
}

}  // namespace game

/*
 * Takes a small blurred picture of the stage and has the hosting page show or remove it.
 * showBlurredPicture shoots the stage, blurs the bitmap and sends it in a ShowPictureVO;
 * ShowPictureCommand encodes it as JPEG, then as base64 text for the page's script. Without a page
 * the commands just complete.
 */
#include "game/social/page_picture.h"

#include <algorithm>

#include "game/callers.h"
#include "game/social/social_commands.h"
#include "platform/app/codec.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/framework/render/stage_render_mediator.h"

namespace game {

using platform::Bitmap;

namespace {

// A viewport of 1000 by 600 gives a canvas of 400 by 240, so there is less to blur, encode and
// pass on.
constexpr double pictureScale = 0.4;
constexpr int blurReach = 2, blurPasses = 3;  // a box of five pixels

platform::HostingPage* page() { return platform::Services::instance().page.get(); }

/// Each pixel becomes the mean of those in line with it along (dx, dy).
Bitmap smeared(const Bitmap& picture, int dx, int dy) {
    Bitmap soft(picture.width, picture.height);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            for (int shift = 0; shift < 32; shift += 8) {
                std::uint32_t sum = 0;
                for (int i = -blurReach; i <= blurReach; ++i) {
                    // Beyond the border the edge pixel is repeated: at x = 0 it counts three
                    // times, for the shifts -2, -1 and 0.
                    sum += picture.at(std::clamp(x + i * dx, 0, picture.width - 1),
                                      std::clamp(y + i * dy, 0, picture.height - 1)) >>
                               shift &
                           255;
                }
                // The mean of five bytes is at most 255, so it cannot spill into the next channel.
                // The |= needs a bitmap that starts as zeros.
                soft.row(y)[x] |= sum / (2 * blurReach + 1) << shift;
            }
        }
    }
    return soft;
}

}  // namespace

void showBlurredPicture() {
    auto& facade = platform::Facade::instance();
    const auto* stage = facade.view.get<tarvex::StageRenderMediator>();
    if (!page() || !stage) return;
    const platform::Rect& viewport = stage->getOriginalViewportRect();
    Bitmap canvas(static_cast<int>(viewport.width * pictureScale),
                  static_cast<int>(viewport.height * pictureScale));
    stage->createScreenShot(canvas);
    // A row pass followed by a column pass spreads over a square of 5 by 5 with ten reads per
    // pixel instead of 25.
    for (int pass = 0; pass < blurPasses; ++pass) canvas = smeared(smeared(canvas, 1, 0), 0, 1);
    facade.send(ApiCommands::SHOW_PICTURE, platform::make<ShowPictureVO>(std::move(canvas)));
}

void ShowPictureCommand::execute(const platform::Notification& notification) {
    const auto& picture = bodyOf<ShowPictureVO>(
        notification, "Тело оповещения SHOW_PICTURE должно быть объектом ShowPictureVO.");
    if (page())
        page()->call("Ozu.connector.addGameScreen", {platform::base64(platform::encodeJpeg(picture.bitmap))});
    complete();
}

void HidePictureCommand::execute(const platform::Notification&) {
    if (page()) page()->call("Ozu.connector.removeGameScreen", {});
    complete();
}

}  // namespace game

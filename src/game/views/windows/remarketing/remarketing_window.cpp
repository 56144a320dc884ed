/*
 * Shows a poster loaded by its link, and opens the page of the advertised game on "btnPlay".
 * fill() asks for the picture and onPicture() either places it or closes the window. A press on
 * another button just closes.
 */
#include "game/views/windows/remarketing/remarketing_window.h"

#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/widgets/picture.h"
#include "platform/services/hosting_page.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

constexpr double posterWidth = 440, posterHeight = 330;

class RemarketingButtonsCommand final : public WindowButtons<RemarketingMediator> {
    void pressed(const std::string& name) override {
        if (name == "btnPlay") {
            const auto& services = platform::Services::instance();
            // Either service may be absent and is then skipped. Full screen is left before the
            // other page opens.
            if (services.page) services.page->leaveFullScreen();
            if (services.otherApps) services.otherApps->openPage(window().linkNewGame);
        }
        closeWindow();
    }
};

}  // namespace

RemarketingMediator::RemarketingMediator(std::string img, std::string link)
    : GameWindow(NAME, Priority::PRIORITY_LOW, commands<RemarketingButtonsCommand>()),
      linkNewGame(std::move(link)),
      picture_(std::move(img)) {}

void RemarketingMediator::fill() {
    tarvex::Render::getView(picture_, {this, &RemarketingMediator::onPicture});
}

void RemarketingMediator::onPicture(const tarvex::Result& result) {
    if (showPicture(part("container"), result, posterWidth, posterHeight)) return;
    tarvex::log::warning("Error incorrect banners image link!!!");
    // Hidden at once, so that no empty frame is seen while the window closes.
    display()->setVisible(false);
    close();
}

bool screens::openBanner(const std::string& picture, const std::string& link) {
    // A second poster is refused, not queued: its picture and link are dropped and the caller gets
    // false.
    if (isUp<RemarketingMediator>()) return false;
    openWindow<RemarketingMediator>(picture, link);
    return true;
}

}  // namespace game

/*
 * Sets up a small game for the render tests: an application, a temporary content folder and the
 * proxies and mediators that pictures depend on. A test writes its files, asks Render with the
 * receiver of an Answers object, calls settle, and then looks at what was answered. The proxies
 * live in the global Facade, which the destructor resets, so one PictureGame at a time may exist.
 */
#pragma once

#include <map>
#include <string>

#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/app/files.h"
#include "platform/scene/renderer.h"
#include "support/folder.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/render/datas/hbr_content.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/render/textures_proxy.h"

/// As much of the game as pictures need, with content of its own.
class PictureGame {
public:
    using Pictures = std::map<std::string, platform::Bitmap>;

    explicit PictureGame(platform::Application::Window window = platform::Application::Window::none)
        : application(window) {
        platform::Files::setContentFolder(folder / "");
        auto& facade = platform::Facade::instance();
        facade.model.reg<tarvex::AppProxy>()->setDirectoryLocation("app:/");
        // Set before the LocalDataProxy opens its store in the next line.
        platform::Files::setPrivateFolder(folder / "private");
        facade.model.reg<tarvex::LocalDataProxy>()->open("test");
        facade.model.reg<tarvex::ContentProxy>();
        facade.model.reg<tarvex::ActiveProcessingProxy>();
        facade.view.reg<tarvex::RootStageMediator>(platform::Ref(&application.stage()));
        facade.view.reg<tarvex::TickersMediator>();
        facade.model.reg<tarvex::BitmapsProxy>();
        facade.model.reg<tarvex::RasterizationProxy>();
        stage = facade.view.reg<tarvex::StageRenderMediator>().get();
        settle();
    }
    ~PictureGame() {
        // Background work is finished first, so that no job is still running when the reset drops
        // the proxies.
        platform::Background::finish();
        platform::Facade::instance().reset();
    }

    static platform::Bitmap plain(int width, int height,
                                  uint32_t pixel = platform::Bitmap::pixel(255, 0, 0)) {
        platform::Bitmap bitmap(width, height);
        std::fill(bitmap.pixels.begin(), bitmap.pixels.end(), pixel);
        return bitmap;
    }

    /// A pre-rasterised library "kits/NAME.kit" of still pictures.
    void writeKit(const std::string& name, const Pictures& pictures) const {
        // The kit is asked for as "kits/NAME.kit" but stored as "hbr/kits/NAME.hbr". Its items
        // follow in order of name, since Pictures is a map, and each picture gets the offset {-1,
        // -2}, which tests find again in the bounds.
        tarvex::HbrContent kit;
        for (const auto& [itemName, picture] : pictures) {
            tarvex::HbrContent::Item item;
            item.name = itemName;
            kit.addItem(item);
            kit.addImage({picture.width, picture.height, -1, -2}, platform::encodePng(picture));
        }
        write("hbr/kits/" + name + ".hbr", platform::deflateRaw(kit.write()));
    }
    void write(const std::string& name, const platform::Bytes& bytes) const {
        platform::Files::replace(folder / name, bytes);
    }

    /// Steps until nothing is on its way any more.
    void settle() {
        // A finished job may start another at the next step, so one idle moment is not enough.
        // Busy work sets the count back, and at least four more rounds follow the last busy one.
        for (int quiet = 0; quiet < 5; ++quiet) {
            if (platform::Background::busy()) quiet = 0;
            platform::Background::finish();
            application.step();
        }
    }

    tarvex::TexturesProxy& textures() const {
        return *platform::Facade::instance().model.get<tarvex::TexturesProxy>();
    }

    test::QuietLog log;
    // Declared before the application and so destroyed after it: the files outlast everything that
    // reads them.
    test::Folder folder;
    platform::Application application;
    tarvex::StageRenderMediator* stage;
};

/// Keeps the answers of requests.
struct Answers final : platform::Object {
    // Tells an empty answer from none at all, and shows when a request is answered twice; last
    // keeps just the newest body.
    int count = 0;
    platform::Body last;
    void take(const tarvex::Result& result) {
        ++count;
        last = result.data();
    }
    tarvex::Render::Receiver receiver() { return {this, &Answers::take}; }
};

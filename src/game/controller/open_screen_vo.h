#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/windows/window_base_mediator.h"

namespace game {

/// A window that is to open on the next screen, when that has come to rest. It keeps the window's arguments
/// until then:
///
///     OpenWinRequest::of<Puzzle1Mediator>(episodeAlias)
///
/// What is no window hides nothing, and comes at once, as a won piece does.
class OpenWinRequest {
public:
    template <class Window, class... Args>
    static OpenWinRequest of(Args... arguments) {
        static_assert(sizeof...(Args) <= 4, "a window takes at most four arguments");
        return {platform::classOf<Window>(), std::derived_from<Window, tarvex::WindowBaseMediator>,
                [... kept = std::move(arguments)] { return platform::make<Window>(kept...); }};
    }

    const platform::Class& winMediatorClass() const { return *class_; }
    bool isWindow() const { return isWindow_; }
    /// Registers the window, unless one of its class is there.
    void open() const {
        platform::View& view = platform::Facade::instance().view;
        if (!view.get(*class_)) view.reg(make_());
    }

private:
    using Maker = std::function<platform::Ref<platform::Mediator>()>;
    OpenWinRequest(const platform::Class& window, bool isWindow, Maker maker)
        : class_(&window), isWindow_(isWindow), make_(std::move(maker)) {}

    const platform::Class* class_;
    bool isWindow_;
    Maker make_;
};

using WindowRequests = std::vector<OpenWinRequest>;

/// What a sender may ask of the switch to the map, the planet or the moon.
class OpenScreenVO : public platform::Object {
public:
    explicit OpenScreenVO(platform::Ref<tarvex::Progress> progress = {}, WindowRequests windowsRequest = {},
                          std::string bannerEvent = {})
        : iProgress(std::move(progress)),
          iWindowsRequest(std::move(windowsRequest)),
          iBannerEvent(std::move(bannerEvent)) {}

    /// Ends when the screen stands and the splash is gone.
    platform::Ref<tarvex::Progress> iProgress;
    /// The last one opens first.
    WindowRequests iWindowsRequest;
    /// For the cross-promotion banners; empty for none.
    std::string iBannerEvent;
};

/// The body of "OpenMap", which shows the world's target episode.
class OpenMapVO final : public OpenScreenVO {
public:
    using OpenScreenVO::OpenScreenVO;
};

/// The body of "OpenLobby".
class OpenPlanetVO final : public OpenScreenVO {
public:
    using OpenScreenVO::OpenScreenVO;
};

/// The body of "OpenMoon".
class OpenMoonVO final : public OpenScreenVO {
public:
    using OpenScreenVO::OpenScreenVO;
};

}  // namespace game

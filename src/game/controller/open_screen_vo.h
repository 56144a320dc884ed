#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// A window that is to open once the next screen stands. It keeps the window's arguments until then:
///
///     OpenWinRequest::of<Puzzle1Mediator>(episodeAlias)
class OpenWinRequest {
public:
    template <class Window, class... Args>
    static OpenWinRequest of(Args... arguments) {
        static_assert(sizeof...(Args) <= 4, "a window takes at most four arguments");
        return {platform::classOf<Window>(),
                [... kept = std::move(arguments)] { return platform::make<Window>(kept...); }};
    }

    const platform::Class& winMediatorClass() const { return *class_; }
    /// Registers the window, unless one of its class is there.
    void open() const {
        platform::View& view = platform::Facade::instance().view;
        if (!view.get(*class_)) view.reg(make_());
    }

private:
    using Maker = std::function<platform::Ref<platform::Mediator>()>;
    OpenWinRequest(const platform::Class& window, Maker maker) : class_(&window), make_(std::move(maker)) {}

    const platform::Class* class_;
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

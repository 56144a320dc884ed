#pragma once

#include "platform/app/native_stage.h"
#include "platform/facade/facade.h"
#include "platform/scene/renderer.h"
#include "platform/scene/stats.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// The top of everything that is drawn.
class RenderRoot final : public platform::Container {};

/// Owns the drawn stage: makes the renderer over the window, registers everything that brings pictures to the
/// GPU, and tells the game of the window's life.
class StageRenderMediator final : public platform::Mediator {
public:
    static constexpr double SCREEN_WIDTH = 650;
    static constexpr double SCREEN_HEIGHT = 1156;
    // Height by width: screens above the first or at most the second show the stage with borders.
    static constexpr double SCREEN_RATIO_16x9 = 1.8;
    static constexpr double SCREEN_RATIO_4x3 = 1.6;
    static constexpr std::string_view LOG_CHANNEL = "gpu";

    /// `progress` ends when the root exists.
    explicit StageRenderMediator(platform::Ref<Progress> progress = {});
    void onRegister() override;

    /// The root exists, and content can be asked for.
    bool ready() const { return ready_; }
    /// Ends when the root exists, at once when it does.
    void makeSureReady(const platform::Ref<Progress>& progress);
    /// Called once, when the root exists. Look at `root` first.
    void addRendererReadyListener(const platform::Callback<>& listener) {
        rendererReadyListeners_.add(listener);
    }
    void startRenderer();

    /// Null until the renderer exists.
    RenderRoot* root() const { return root_.get(); }
    platform::Renderer* renderer() const { return renderer_.get(); }
    platform::NativeStage* nativeStage() const { return nativeStage_.get(); }
    platform::AnimationClock& animationClock() const { return renderer_->clock(); }
    bool visible() const { return root_ && root_->visible(); }
    void setVisible(bool visible);
    /// The pointer, in pixels of the window.
    double mouseX() const { return renderer_->pointer().x; }
    double mouseY() const { return renderer_->pointer().y; }
    const platform::Rect& getOriginalViewportRect() const { return originalViewport_; }
    std::string_view aspectRatio() const;

    /// The whole stage, scaled to the size of `canvas`.
    void createScreenShot(platform::Bitmap& canvas) const { renderer_->drawInto(canvas); }
    /// Checks the GPU for errors, shows its figures (a touch on them opens the console) and allows commands
    /// there.
    void setDebug(bool debug);
    /// Draw calls of the last picture, without those of the figures.
    int drawCount() const { return renderer_->drawCount() - (stats_ ? 2 : 0); }

    /// After a lost GPU context: fetches every picture again that was there. Views show them as they come.
    void restoreContent();

    // Rooms for developers: opened when closed, and the other way round.
    void openCloseAtlasTestRoom();
    void openCloseDCTestRoom();

private:
    template <class Room>
    void openClose();
    void createRenderer();
    void onRootCreated();
    void onActivated();
    void onDeactivated();
    void onResized();

    platform::Ref<Progress> progress_;
    platform::Ref<platform::NativeStage> nativeStage_;
    platform::Ref<platform::Renderer> renderer_;
    platform::Ref<RenderRoot> root_;
    platform::Ref<platform::StatsDisplay> stats_;
    platform::Rect originalViewport_;
    bool ready_ = false;
    platform::ListenerList<> rendererReadyListeners_;
};

/// Answers the body's `Progress` with the mediator as soon as its root exists.
class RequestRendererCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void answer();
    platform::Ref<Progress> progress_;
};

class ContextRestoreCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace tarvex

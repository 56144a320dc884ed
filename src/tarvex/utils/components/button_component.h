#pragma once

#include "tarvex/framework/render/views/view.h"

namespace tarvex {

/// Makes a button of any view. Its listeners are called when the one finger on it is lifted over it. A clip
/// shows its frames for calm, over and pressed (counted from 1) as the touch comes and goes.
///
///     close.addComponent<ButtonComponent>().addDownListener({this, &Window::close});
class ButtonComponent final : public ComponentBase {
public:
    explicit ButtonComponent(int calm = 1, int over = 2, int press = 3)
        : calmFrame_(calm), upFrame_(over), pressFrame_(press) {}

    using DownListener = platform::Callback<ButtonComponent&>;
    /// The same listener twice counts once.
    void addDownListener(const DownListener& listener) { listeners_.add(listener); }
    void removeDownListener(const DownListener& listener) { listeners_.remove(listener); }
    /// Calls them, as a finger would.
    void press() { listeners_.dispatch(*this); }

    /// A disabled button takes no touches, until it is enabled again.
    bool disable() const { return view() && !view()->touchable(); }
    void setDisable(bool disabled);

    int calmFrame() const { return calmFrame_; }
    int upFrame() const { return upFrame_; }
    int pressFrame() const { return pressFrame_; }
    void setCalmFrame(int frame) { calmFrame_ = frame; }
    void setUpFrame(int frame) { upFrame_ = frame; }
    void setPressFrame(int frame) { pressFrame_ = frame; }
    /// False: the frames are the caller's business.
    bool frameControl = true;

    void dispose() override;

protected:
    void init() override;

private:
    void prepare();
    void onTouch(const platform::Event& event);
    void showFrame(int frame);

    int calmFrame_;
    int upFrame_;
    int pressFrame_;
    platform::ListenerList<ButtonComponent&> listeners_;
};

}  // namespace tarvex

#pragma once

#include <array>
#include <string>
#include <string_view>

#include "platform/core/geometry.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// A speech bubble whose pointer points at a spot of its container.
class Tooltip final : public platform::Object {
public:
    static constexpr std::string_view TOP = "top";
    static constexpr std::string_view RIGHT = "right";
    static constexpr std::string_view BOTTOM = "bottom";
    static constexpr std::string_view LEFT = "left";

    explicit Tooltip(platform::Container* container);

    /// Where along its side the pointer sits, from 0 to 1, and the spot it points at. Call `refresh` when
    /// they change while it is to be seen.
    double offset = 0.5;
    double x = 0;
    double y = 0;
    void refresh();

    /// The side of the bubble that has the pointer.
    const std::string& side() const { return side_; }
    void setSide(std::string_view side);
    const std::string& text() const { return text_; }
    void setText(std::string text);
    bool visible() const { return visible_; }
    void setVisible(bool visible);
    /// The bubble's own size; empty before it is loaded.
    platform::Rect size() const;
    /// Where its bubble stands in the container, without the pointer, when it is to be seen.
    platform::Rect area() const;
    void dispose() override;

private:
    struct Pointer {
        std::string_view side;
        platform::Ref<platform::DisplayObject> view;
        double min = 0;
        double length = 0;

        platform::Point at(double offset) const;
    };

    void onReady(const tarvex::Result& result);
    void startFade();
    void fade();
    void addBubble();
    void showText();
    const Pointer& active() const;

    platform::Weak<platform::Container> container_;
    platform::Ref<tarvex::Composition2D> bubble_;
    std::array<Pointer, 4> pointers_;
    std::string side_{RIGHT};
    std::string text_;
    bool visible_ = false;
};

}  // namespace game

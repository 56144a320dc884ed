#pragma once

#include "platform/scene/text.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

/// A text. Nothing is drawn before its bitmap font is there. It takes no touches.
class Text2D : public ExtendableViewOf<platform::TextField> {
public:
    explicit Text2D(std::string text = {}, double width = 1, double height = 1);

    /// The description that the author gave the text in its composition.
    const std::string& textURN() const { return textURN_; }
    void setTextURN(std::string urn) { textURN_ = std::move(urn); }

private:
    std::string textURN_;
};

}  // namespace tarvex

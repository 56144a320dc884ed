#pragma once

#include <limits>
#include <string>
#include <vector>

#include "game/views/kits.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

/// A speech cloud whose pointer rests on its origin. It types its text out, and grows round it. When all is
/// typed, or no more fits, it dispatches "complete".
class DialogCloud final : public tarvex::Sprite2D {
public:
    static constexpr const char* BLUE = "compositions/dialogs/dialog_blue.json";
    static constexpr const char* RED = "compositions/dialogs/dialog_red.json";

    enum class Side { top, right, bottom, left };
    struct Options {
        double maxWidth = 100;
        double maxHeight = std::numeric_limits<int>::max();
        /// Where it grows, seen from the pointer: 0 to both sides, 1 to the left or up, −1 the other way.
        double pointerMidOffset = 0;
        int symbolsPerSecond = 20;
        Side pointerSide = Side::right;
        /// Where the pointer's tip bends: along its side.
        Side pointerDirection = Side::bottom;
    };

    /// `ready` is called when it has its look.
    DialogCloud(const char* color, Options wishes, platform::Callback<DialogCloud&> ready = {});

    /// Typing begins anew.
    void setText(std::string text);
    /// The lines typed so far.
    const std::vector<std::string>& lines() const { return lines_; }
    /// Lays pointer, frame and text out for the options.
    void update();
    void advanceTime(double seconds);
    void dispose() override;

    Options options;

private:
    void build(const platform::Ref<tarvex::Composition2D>& look);
    void typeOne();
    bool breakLine();
    platform::Point measure(const std::string& words) const;
    std::string shownText() const;

    Kits kits_;
    platform::Ref<tarvex::Composition2D> look_;
    platform::Ref<tarvex::Text2D> ruler_;
    platform::Point baseSize_;
    platform::Point size_;
    /// How far the pointer's root lies inside the frame's edge.
    double pointerInset_ = 0;

    std::string text_;
    std::vector<std::string> lines_{""};
    std::size_t typed_ = 0;  // in bytes
    double due_ = 0;         // letters
    bool full_ = false;
    bool told_ = false;
};

}  // namespace game

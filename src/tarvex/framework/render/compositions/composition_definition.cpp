/*
 * Prepares the blueprint of a composition and answers questions about it. init() takes the lists
 * as they were read, puts the children of each frame in drawing order and works out the stretch of
 * each label; frames and labels then refer to one another by their places in these lists.
 * Questions about the whole tree go down through those child definitions that are compositions
 * themselves, and getNew() turns the blueprint into a view.
 */
#include "tarvex/framework/render/compositions/composition_definition.h"

#include <algorithm>

#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::Ref;

// Needs tinted() to hold. Each part is scaled and cut to a whole number: 0xFF8000 at 0.5 gives
// 127, 64 and 0, the 0 becomes 255, and the result is 0x7F40FF.
platform::Rgb ViewConfig::tint() const {
    platform::Rgb color = 0;
    for (const int shift : {16, 8, 0}) {
        const auto part =
            static_cast<platform::Rgb>(static_cast<float>(tintColor >> shift & 0xFFU) * tintAmount);
        color |= (part == 0 ? 0xFFU : part) << shift;
    }
    return color;
}

const ViewConfig* CompositionFrame::getConfig(int exemplar) const {
    for (const ViewConfig& config : configs) {
        if (config.exemplar == exemplar) return &config;
    }
    return nullptr;
}

void CompositionDefinition::init(std::vector<ChildConfig> exemplars, std::vector<CompositionFrame> frames,
                                 std::vector<CompositionLabel> labels) {
    exemplars_ = std::move(exemplars);
    frames_ = std::move(frames);
    labels_ = std::move(labels);

    const auto depth = [&](const ViewConfig& config) {
        return exemplars_[static_cast<std::size_t>(config.exemplar)].layerIndex;
    };
    // Layer 0 lies on top and so comes last. Children of one layer keep the order they came in.
    for (CompositionFrame& frame : frames_) {
        std::stable_sort(frame.configs.begin(), frame.configs.end(),
                         [&](const ViewConfig& a, const ViewConfig& b) { return depth(a) > depth(b); });
    }

    std::stable_sort(
        labels_.begin(), labels_.end(),
        [](const CompositionLabel& a, const CompositionLabel& b) { return a.frontFrame < b.frontFrame; });
    const int total = static_cast<int>(frames_.size());
    // Runs on from label to label, so each frame gets one label. Of two labels on the same frame,
    // the earlier in the list gets no frames.
    int begin = 0;
    for (std::size_t i = 0; i < labels_.size(); ++i) {
        // Frames before the first label belong to it.
        const int end = i + 1 < labels_.size() ? std::min(labels_[i + 1].frontFrame, total) : total;
        // With 10 frames and labels at 0 and 4, the first label ends before 4 and gets 6: its last
        // frame, 3, is frame 10 - 1 - 3 = 6 when the order is turned round.
        labels_[i].backFrame = total - end;
        for (; begin < end; ++begin) frames_[static_cast<std::size_t>(begin)].label = static_cast<int>(i);
    }
}

int CompositionDefinition::findLabel(std::string_view name) const {
    const auto found = std::find_if(labels_.begin(), labels_.end(),
                                    [&](const CompositionLabel& label) { return label.name == name; });
    return found == labels_.end() ? -1 : static_cast<int>(found - labels_.begin());
}

std::vector<CompositionDefinition*> CompositionDefinition::biChildCompositions() const {
    std::vector<CompositionDefinition*> inside;
    for (const ChildConfig& child : exemplars_) {
        auto* composition = dynamic_cast<CompositionDefinition*>(child.definition.get());
        if (composition && std::find(inside.begin(), inside.end(), composition) == inside.end()) {
            inside.push_back(composition);
        }
    }
    return inside;
}

int CompositionDefinition::viewsCount() const {
    int count = 0;
    for (const ChildConfig& child : exemplars_) {
        const auto* inner = dynamic_cast<const CompositionDefinition*>(child.definition.get());
        // Unlike biChildCompositions(), this counts a blueprint again for each child that uses it:
        // two children sharing one with 3 views make 8.
        count += 1 + (inner ? inner->viewsCount() : 0);
    }
    return count;
}

void CompositionDefinition::fillAllRequiredGroups(std::vector<std::string>& list) const {
    fillRequiredGroups(list);
    for (const CompositionDefinition* child : biChildCompositions()) child->fillAllRequiredGroups(list);
}

Ref<platform::DisplayObject> CompositionDefinition::getNew() {
    const auto composition = madeAhead<Composition2D>();
    composition->setDefinition(this);
    composition->init(this);
    return composition;
}

}  // namespace tarvex

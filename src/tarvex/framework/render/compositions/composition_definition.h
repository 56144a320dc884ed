#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/scene/color.h"
#include "tarvex/framework/render/views/view_definition.h"

namespace tarvex {

/// A named stretch of frames, up to the next label.
struct CompositionLabel {
    std::string name;
    int frontFrame = 0;  // the first frame
    int backFrame = 0;   // the first frame when the order is turned round

    int frameAs(bool reversed) const { return reversed ? backFrame : frontFrame; }
};

/// One child of a composition, on whatever frames it shows.
struct ChildConfig {
    std::string instanceName;
    platform::Ref<ViewDefinition> definition;
    std::string accDescription;
    int layerIndex = 0;  // 0 lies on top
    /// Places in the list of children; −1: none.
    int maskedBy = -1;
    int maskFor = -1;
};

/// How one child looks on one frame.
struct ViewConfig {
    int exemplar = 0;   // the child's place in the list of children
    int syncFrame = 0;  // on how many earlier frames it shows
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    float alpha = 1;
    float tintAmount = -1;  // from 0 to 1; below 0: the frame says nothing about the colour
    platform::Rgb tintColor = 0;

    platform::Matrix matrix() const { return {a, b, c, d, tx, ty}; }
    bool tinted() const { return tintAmount >= 0; }
    /// The colour that pictures are multiplied with. They cannot lose a part of their colour altogether: a
    /// part that comes out as 0 counts as full.
    platform::Rgb tint() const;
};

struct CompositionFrame {
    std::vector<ViewConfig> configs;  // as they lie, the lowest first
    int label = -1;

    const ViewConfig* getConfig(int exemplar) const;
};

/// The blueprint of a composition. All its views share it.
class CompositionDefinition final : public ViewDefinition {
public:
    /// A kit could not be had when it was built, or one inside: its pictures are missing.
    bool lacksKits = false;

    /// Puts the children of each frame in order. Labels are sorted by their first frame.
    void init(std::vector<ChildConfig> exemplars, std::vector<CompositionFrame> frames,
              std::vector<CompositionLabel> labels = {});

    const std::vector<ChildConfig>& exemplars() const { return exemplars_; }
    const std::vector<CompositionFrame>& frames() const { return frames_; }
    const std::vector<CompositionLabel>& labels() const { return labels_; }
    /// −1 when there is none of the name.
    int findLabel(std::string_view name) const;
    /// The blueprints of the compositions inside, each once.
    std::vector<CompositionDefinition*> biChildCompositions() const;
    /// How many views one composition has, all that is inside included.
    int viewsCount() const;
    /// The required groups of the whole tree.
    void fillAllRequiredGroups(std::vector<std::string>& list) const;

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    std::vector<ChildConfig> exemplars_;
    std::vector<CompositionFrame> frames_;
    std::vector<CompositionLabel> labels_;
};

}  // namespace tarvex

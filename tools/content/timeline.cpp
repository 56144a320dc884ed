/*
 * Turns elements that hang on one another into exemplars and their poses on every frame.
 * linkElements has to run before writeFrames: it turns names into parent indexes and refuses
 * loops, and the recursion in Moment relies on both. writeFrames settles the drawing order once
 * and then sets up a new Moment for each frame. A position in that order ties each pose to its
 * exemplar.
 */
#include "content/timeline.h"

#include <algorithm>

namespace content {

namespace {

/// Those that show something, from back to front.
std::vector<std::size_t> drawingOrder(const std::vector<Element>& elements) {
    std::vector<std::size_t> order;
    for (std::size_t i = 0; i < elements.size(); ++i)
        if (elements[i].exemplar) order.push_back(i);
    for (std::size_t i = 0; i < elements.size(); ++i) {
        const Element& element = elements[i];
        if (element.behind.empty()) continue;
        if (!element.exemplar)
            element.line->fail("only a picture, a text or a clip can stand behind another");
        // Taken out before the search, so that an element cannot stand behind itself. With sky,
        // hill and bird as 0, 1, 2 and the bird behind the hill, the order goes from 0 1 2 to 0 1
        // and then to 0 2 1.
        std::erase(order, i);
        const auto place =
            std::ranges::find(order, element.behind, [&](std::size_t other) { return elements[other].name; });
        if (place == order.end())
            element.line->fail("there is no picture \"" + element.behind + "\" to stand behind");
        order.insert(place, i);
    }
    return order;
}

// Needs an element with an exemplar, and drawingOrder yields no others. A joint of the right name
// does not count as a mask, since it shows nothing.
void checkMask(const Element& masked, const std::vector<Element>& elements) {
    const std::string& mask = masked.exemplar->mask;
    const auto isMask = [&](const Element& other) { return other.exemplar && other.name == mask; };
    if (!mask.empty() && std::ranges::none_of(elements, isMask))
        masked.line->fail("there is no picture \"" + mask + "\" to mask with");
}

/// How the elements stand on one frame, each within those that it hangs on.
class Moment {
public:
    struct Standing {
        Pose pose;
        bool shown;
    };

    Moment(const std::vector<Element>& elements, int frame)
        : elements_(elements), frame_(frame), known_(elements.size()) {}

    const Standing& of(std::size_t index) {
        // Worked out once a frame, however many children ask for it. known_ never changes its
        // size, so a reference handed out stays valid while a recursive call fills in other
        // places.
        if (!known_[index]) known_[index] = workOut(elements_[index]);
        return *known_[index];
    }

private:
    Standing workOut(const Element& element) {
        Pose pose = element.motion.at(frame_);
        pose.matrix = element.base * pose.matrix;
        bool shown = element.shown.empty();
        // Both ends belong to a range: with 1 to 10 and 20 to 30, frame 10 shows the element and
        // frame 11 does not.
        for (const auto& [from, to] : element.shown) shown |= frame_ >= from && frame_ <= to;
        if (element.parent < 0) return {pose, shown};

        const Standing& parent = of(static_cast<std::size_t>(element.parent));
        // The parent's matrix stands on the left, so the element moves within its parent. Alphas
        // multiply, .5 within .5 giving .25, while an element's own tint wins over an inherited
        // one. A hidden parent hides all that hangs on it.
        pose.matrix = parent.pose.matrix * pose.matrix;
        pose.alpha *= parent.pose.alpha;
        if (!pose.tint) pose.tint = parent.pose.tint;
        return {pose, shown && parent.shown};
    }

    const std::vector<Element>& elements_;
    const int frame_;
    std::vector<std::optional<Standing>> known_;
};

}  // namespace

void linkElements(std::vector<Element>& elements) {
    std::map<std::string, int> names;
    for (std::size_t i = 0; i < elements.size(); ++i)
        if (!names.emplace(elements[i].name, static_cast<int>(i)).second)
            elements[i].line->fail("the name \"" + elements[i].name + "\" occurs twice");
    for (Element& element : elements) {
        if (element.inside.empty()) continue;
        const auto found = names.find(element.inside);
        if (found == names.end()) element.line->fail("there is no \"" + element.inside + "\" to move with");
        // Replaces the parent that the element was made with.
        element.parent = found->second;
        int steps = 0;
        // Climbs to the top after each new link, so the complaint falls on the element that closes
        // the loop. More than 1000 ancestors are taken for a loop.
        for (int at = element.parent; at >= 0; at = elements[static_cast<std::size_t>(at)].parent)
            if (++steps > 1000) element.line->fail("\"" + element.name + "\" moves along with itself");
    }
}

double lastFrameOf(const std::vector<Element>& elements, const Composition& composition) {
    // Starts at 1, so that a composition in which nothing happens still has one frame.
    double last = 1;
    for (const Element& element : elements) {
        last = std::max(last, element.motion.lastFrame());
        for (const auto& [from, to] : element.shown) last = std::max<double>(last, to);
    }
    for (const auto& [label, frame] : composition.labels) last = std::max<double>(last, frame);
    return last;
}

void writeFrames(const std::vector<Element>& elements, int frames, Composition& composition) {
    const std::vector<std::size_t> order = drawingOrder(elements);
    // Exemplars are added in drawing order and the states below refer to them by their place in
    // it, so the composition must come without exemplars.
    for (const std::size_t index : order) {
        checkMask(elements[index], elements);
        Exemplar& exemplar = composition.exemplars.emplace_back(*elements[index].exemplar);
        exemplar.name = elements[index].name;
        if (exemplar.item && std::ranges::count(composition.kits, exemplar.item->kit) == 0)
            composition.kits.push_back(exemplar.item->kit);
    }
    for (int frame = 1; frame <= frames; ++frame) {
        Moment moment(elements, frame);
        auto& states = composition.frames.emplace_back();
        for (std::size_t i = 0; i < order.size(); ++i) {
            // A copy, because inner is meant for this element's content alone: written into the
            // Standing itself, it would also shift the children that build on it.
            auto [pose, shown] = moment.of(order[i]);
            if (!shown) continue;
            pose.matrix = pose.matrix * elements[order[i]].inner;
            states.push_back({static_cast<int>(i), pose});
        }
    }
}

}  // namespace content

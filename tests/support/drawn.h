/*
 * Lists what a view draws by walking down its tree, and names a view by walking up through its
 * parents.
 */
#pragma once

#include <string>
#include <vector>

#include "platform/scene/container.h"

inline void collectDrawn(platform::DisplayObject& view, std::vector<platform::DisplayObject*>& drawn) {
    // A hidden or wholly transparent view ends the walk here, so its children are left out too.
    if (!view.visible() || view.alpha() <= 0) return;
    // Before its children, because they lie above it.
    drawn.push_back(&view);
    if (const auto* container = dynamic_cast<platform::Container*>(&view)) {
        for (const auto& child : container->children()) collectDrawn(*child, drawn);
    }
}

/// Everything that is drawn inside a view, from the bottom to the top.
inline std::vector<platform::DisplayObject*> drawnIn(platform::DisplayObject& view) {
    std::vector<platform::DisplayObject*> drawn;
    collectDrawn(view, drawn);
    return drawn;
}

/// For messages: "panel.btnOk".
inline std::string pathOf(const platform::DisplayObject* view) {
    std::string path;
    for (; view; view = view->parent()) {
        if (!view->name().empty()) path = view->name() + (path.empty() ? "" : ".") + path;
    }
    return path.empty() ? "something without a name" : path;
}

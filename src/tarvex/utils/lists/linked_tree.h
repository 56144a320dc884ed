#pragma once

#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/errors.h"

namespace tarvex {

/// Makes its owner a node of a named tree. Paths are names joined by dots, read from this node downwards.
///
/// A Branch is an Object that can be made without arguments, owns its LinkedTree and answers
/// `LinkedTree<Branch>& treeController()` and `void disconnected()`, which it hears when it is taken off its
/// parent.
template <class Branch>
class LinkedTree {
public:
    using CreationListener = platform::Callback<platform::Ref<Branch>, std::string>;

    explicit LinkedTree(Branch* owner) : owner_(owner) {
        if (!owner) throw platform::ThrowError("Владелец должен быть определен!");
    }
    LinkedTree(const LinkedTree&) = delete;
    LinkedTree& operator=(const LinkedTree&) = delete;

    /// Attaches the branch; the nodes on the way are created. A node that it takes the place of is not told.
    void add(const platform::Ref<Branch>& branch, std::string_view path, bool replace = true) {
        const auto [way, name] = splitLast(path);
        Branch* above = find(way, true);
        auto& children = above->treeController().children_;
        if (!replace && children.contains(name)) return;
        children.insert_or_assign(name, branch);
        branch->treeController().attach(above, name);
    }

    platform::Ref<Branch> remove(std::string_view path) {
        const auto [way, name] = splitLast(path);
        Branch* above = find(way, false);
        if (!above) return {};
        auto& children = above->treeController().children_;
        const auto found = children.find(name);
        if (found == children.end()) return {};
        const platform::Ref<Branch> branch = std::move(found->second);
        children.erase(found);
        branch->treeController().parent_.reset();
        branch->disconnected();
        return branch;
    }

    /// With `embody` every missing node on the path is created.
    platform::Ref<Branch> get(std::string_view path, bool embody = false) { return find(path, embody); }
    bool has(std::string_view path) { return find(path, false) != nullptr; }

    /// Calls `visit(node)` for the direct children; with `inner` for every node below, each after those below
    /// it.
    template <class Visitor>
    void forEach(Visitor&& visit, bool inner = false) {
        const auto children = childList();
        if (inner) {
            for (const auto& child : children) child->treeController().forEach(visit, true);
        }
        for (auto child = children.rbegin(); child != children.rend(); ++child) visit(*child);
    }

    /// The listener hears of every node that is created by itself below this one, with its path from here.
    void addBranchAutoCreationListener(const CreationListener& listener) { creationListeners_.add(listener); }
    void removeBranchAutoCreationListener(const CreationListener& listener) {
        creationListeners_.remove(listener);
    }

    Branch* parent() const { return parent_.get(); }
    const std::string& name() const { return name_; }

    void destroy(bool withChildren = false) {
        for (const auto& child : childList()) {
            if (withChildren) child->treeController().destroy(true);
            child->disconnected();
        }
        children_.clear();
        parent_.reset();
        creationListeners_.clear();
        name_.clear();
    }

private:
    static std::pair<std::string_view, std::string> splitLast(std::string_view path) {
        const auto dot = path.rfind('.');
        if (dot == std::string_view::npos) return {{}, std::string(path)};
        return {path.substr(0, dot), std::string(path.substr(dot + 1))};
    }

    Branch* find(std::string_view path, bool embody) {
        Branch* node = owner_;
        while (!path.empty() && node) {
            const auto dot = path.find('.');
            node = node->treeController().child(std::string(path.substr(0, dot)), embody);
            path = dot == std::string_view::npos ? std::string_view() : path.substr(dot + 1);
        }
        return node;
    }

    Branch* child(const std::string& name, bool embody) {
        const auto found = children_.find(name);
        if (found != children_.end()) return found->second.get();
        if (!embody) return nullptr;
        // A new node is of the class of the one it grows under.
        const auto made = platform::refCast<Branch>(owner_->exactClass().create());
        children_.emplace(name, made);
        made->treeController().attach(owner_, name);
        announce(made, name);
        return made.get();
    }

    void announce(const platform::Ref<Branch>& made, const std::string& path) {
        creationListeners_.dispatch(made, path);
        if (parent_) parent_->treeController().announce(made, name_ + "." + path);
    }

    void attach(Branch* parent, std::string name) {
        parent_ = parent;
        name_ = std::move(name);
    }

    std::vector<platform::Ref<Branch>> childList() const {
        std::vector<platform::Ref<Branch>> list;
        for (const auto& [name, child] : children_) list.push_back(child);
        return list;
    }

    Branch* owner_;
    std::map<std::string, platform::Ref<Branch>, std::less<>> children_;
    platform::Weak<Branch> parent_;
    std::string name_;
    platform::ListenerList<platform::Ref<Branch>, std::string> creationListeners_;
};

}  // namespace tarvex

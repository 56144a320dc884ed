#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/core/errors.h"
#include "platform/core/object.h"

namespace tarvex {

/// A snapshot of a list's items, to be read one by one whatever happens to the list meanwhile.
template <class T>
class LinkedListIterator {
public:
    /// Puts the next item into `item`; at the end empties it and answers false.
    bool next(T& item) {
        if (position_ == items_.size()) {
            item = T{};
            return false;
        }
        item = items_[position_++];
        return true;
    }
    void clear() {
        items_.clear();
        position_ = 0;
    }
    void assign(std::vector<T> items) {
        items_ = std::move(items);
        position_ = 0;
    }

private:
    std::vector<T> items_;
    std::size_t position_ = 0;
};

/// An ordered list that may change while it is being walked. Adding an item gives its node, by which the
/// holder takes it out again in constant time. T is something small that compares by identity: a Ref, a
/// Callback, a number.
///
/// In strict mode, the default, a list refuses what it cannot do at the moment (positions during a walk,
/// anything after `dispose`) with an error.
template <class T>
class LinkedList {
public:
    class Node : public platform::Object {
    public:
        const T& data() const { return data_; }
        LinkedList* list() const { return list_; }
        Node* next() const { return next_.get(); }
        Node* prev() const { return prev_; }

        /// Takes the node out of its list and gives its item; an empty one when it is in no list.
        T remove() { return list_ ? list_->removeWithNode(this) : T{}; }
        platform::Ref<Node> addNext(T item) { return list_->link(std::move(item), this, next()); }
        platform::Ref<Node> addPrev(T item) { return list_->link(std::move(item), prev_, this); }
        T removeNext() { return next_ ? next_->remove() : T{}; }
        T removePrev() { return prev_ ? prev_->remove() : T{}; }

    private:
        friend class LinkedList;
        T data_{};
        LinkedList* list_ = nullptr;
        platform::Ref<Node> next_;
        Node* prev_ = nullptr;
    };

    LinkedList() = default;
    LinkedList(std::initializer_list<T> items) {
        for (const T& item : items) push(item);
    }
    LinkedList(const LinkedList& other) { concat(other); }
    LinkedList& operator=(const LinkedList&) = delete;
    ~LinkedList() { unlinkAll(); }

    platform::Ref<Node> push(T item) {
        edit(true, "add object to end of list");
        auto node = link(std::move(item), last_, nullptr);
        if (walks_ > 0 && !cursor_) cursor_ = node;
        return node;
    }
    platform::Ref<Node> unshift(T item) {
        edit(true, "add object to start of list");
        return linkFirst(std::move(item));
    }
    /// Adds the item so that it ends at this position; positions outside the list mean its ends.
    platform::Ref<Node> addAt(T item, int index) {
        edit(false, "add object at position");
        if (index <= 0) return linkFirst(std::move(item));
        if (index >= length_) return link(std::move(item), last_, nullptr);
        Node* before = nodeAt(index - 1);
        return link(std::move(item), before, before->next());
    }

    T pop() {
        edit(true, "remove object from end of list");
        return last_ ? unlink(last_) : T{};
    }
    T shift() {
        edit(true, "remove object from start of list");
        return first_ ? unlink(first_.get()) : T{};
    }
    void remove(const T& item) {
        edit(true, "remove object from list");
        for (Node* node = first_.get(); node; node = node->next()) {
            if (node->data_ == item) {
                unlink(node);
                return;
            }
        }
    }
    T removeWithNode(Node* node) {
        edit(true, "remove object from list with using Node");
        return unlink(node);
    }
    T removeAt(int index) {
        edit(false, "remove object at position");
        return index >= 0 && index < length_ ? unlink(nodeAt(index)) : T{};
    }
    void clear() {
        while (first_) removeWithNode(first_.get());
    }

    T first() const { return first_ ? first_->data_ : T{}; }
    T last() const { return last_ ? last_->data_ : T{}; }
    int length() const { return length_; }
    int indexOf(const T& item) const {
        check(false, "get obejct index in list");
        int index = 0;
        for (Node* node = first_.get(); node; node = node->next(), ++index) {
            if (node->data_ == item) return index;
        }
        return -1;
    }
    /// For walks that change nothing: `for (auto* n = list.firstNode(); n; n = n->next())`.
    Node* firstNode() const { return first_.get(); }
    Node* lastNode() const { return last_; }

    /// Calls `visit(item)` for every item and sees the edits made meanwhile: pushed items are visited,
    /// removed ones are not. A visitor that returns true ends the walk.
    template <class Visitor>
    void forEach(Visitor&& visit) {
        check(true, "linked list listening");
        const Walk walk(*this);
        for (platform::Ref<Node> node = first_; node && node->list_ == this; node = cursor_) {
            cursor_ = node->next_;
            const T item = node->data_;
            if constexpr (std::is_void_v<decltype(visit(item))>) {
                visit(item);
            } else if (visit(item)) {
                break;
            }
        }
    }

    LinkedList clone() const { return LinkedList(*this); }
    void concat(const LinkedList& other) {
        for (const T& item : other.items()) push(item);
    }
    std::vector<T> items() const {
        std::vector<T> items;
        items.reserve(static_cast<std::size_t>(length_));
        for (Node* node = first_.get(); node; node = node->next()) items.push_back(node->data_);
        return items;
    }
    void initIterator(LinkedListIterator<T>& iterator) const { iterator.assign(items()); }

    /// Hands the items over, first to last, and ends the list: in strict mode every later use is an error.
    template <class Receiver>
    void dispose(Receiver&& receiver) {
        while (first_) {
            receiver(first_->data_);
            if (first_) removeWithNode(first_.get());
        }
        if (strict_) guard_ = Guard::disposed;
    }
    void dispose() {
        dispose([](const T&) {});
    }

    bool strictMode() const { return strict_; }
    void setStrictMode(bool strict) {
        strict_ = strict;
        if (!strict) guard_ = Guard::none;
    }

private:
    enum class Guard { none, walking, disposed };

    /// One running walk: brings the outer walk's place back, also when a visitor throws.
    class Walk {
    public:
        explicit Walk(LinkedList& list) : list_(list), outer_(std::move(list.cursor_)) {
            ++list_.walks_;
            if (list_.strict_) list_.guard_ = Guard::walking;
        }
        ~Walk() {
            --list_.walks_;
            list_.cursor_ = std::move(outer_);
            if (list_.guard_ == Guard::walking) list_.guard_ = Guard::none;
        }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

    private:
        LinkedList& list_;
        platform::Ref<Node> outer_;
    };

    void check(bool whileWalking, std::string_view operation) const {
        if (guard_ == Guard::none || (guard_ == Guard::walking && whileWalking)) return;
        throw platform::ThrowError(
            "Нельзя " + std::string(operation) + "! Потому что " +
            (guard_ == Guard::walking ? "list sorting now." : "node was disposed and cached."));
    }
    /// The first edit of a walk lifts the ban on positions for the rest of it.
    void edit(bool whileWalking, std::string_view operation) {
        check(whileWalking, operation);
        guard_ = Guard::none;
    }

    platform::Ref<Node> link(T item, Node* prev, Node* next) {
        auto node = platform::make<Node>();
        node->data_ = std::move(item);
        node->list_ = this;
        node->prev_ = prev;
        // An item that lands right in front of the walk's next one is next itself.
        if (next && cursor_.get() == next) cursor_ = node;
        platform::Ref<Node>& place = prev ? prev->next_ : first_;
        node->next_ = std::move(place);
        place = node;
        (next ? next->prev_ : last_) = node.get();
        ++length_;
        return node;
    }
    /// No running walk visits it, or one that replaced each item by a new first one would never end.
    platform::Ref<Node> linkFirst(T item) {
        const platform::Ref<Node> upNext = cursor_;
        auto node = link(std::move(item), nullptr, first_.get());
        cursor_ = upNext;
        return node;
    }
    T unlink(Node* target) {
        const platform::Ref<Node> node(target);
        if (node->list_ != this) return T{};
        if (cursor_ == node) cursor_ = node->next_;
        (node->next_ ? node->next_->prev_ : last_) = node->prev_;
        platform::Ref<Node>& place = node->prev_ ? node->prev_->next_ : first_;
        place = std::move(node->next_);
        node->next_ = {};
        node->prev_ = nullptr;
        node->list_ = nullptr;
        --length_;
        return std::exchange(node->data_, T{});
    }
    void unlinkAll() {
        while (first_) unlink(first_.get());
    }
    Node* nodeAt(int index) const {
        Node* node = index < length_ / 2 ? first_.get() : last_;
        if (index < length_ / 2) {
            for (; index > 0; --index) node = node->next();
        } else {
            for (int i = length_ - 1; i > index; --i) node = node->prev();
        }
        return node;
    }

    platform::Ref<Node> first_;
    Node* last_ = nullptr;
    int length_ = 0;
    platform::Ref<Node> cursor_;  // what the running walk visits next
    int walks_ = 0;
    Guard guard_ = Guard::none;
    bool strict_ = true;
};

}  // namespace tarvex

#pragma once

#include <concepts>
#include <cstddef>
#include <map>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/core/clock.h"

namespace tarvex {

/// Items addressed by a line and a column, one a cell: the grid of bubbles, sounds by group, messages by
/// type. T is a reference (a Ref); a cell that holds none is empty. Visits see the map as it was when they
/// began.
template <class T, class Line = int, class Column = int>
class Map {
public:
    struct Cell {
        Line line{};
        Column column{};
        T data{};
    };

    /// Without a column, and without a line, the item takes the next free whole number.
    void put(T item)
        requires std::integral<Line> && std::integral<Column>
    {
        while (lines_.contains(nextLine_)) ++nextLine_;
        put(std::move(item), nextLine_++);
    }
    void put(T item, const Line& line)
        requires std::integral<Column>
    {
        const auto found = lines_.find(line);
        while (found != lines_.end() && found->second.contains(nextColumn_)) ++nextColumn_;
        put(std::move(item), line, nextColumn_++);
    }
    void put(T item, const Line& line, const Column& column) {
        if (lines_[line].insert_or_assign(column, std::move(item)).second) ++length_;
    }

    T get(const Line& line, const Column& column) const {
        const T* item = find(line, column);
        return item ? *item : T{};
    }
    /// Some item of the line.
    T get(const Line& line) const {
        const auto found = lines_.find(line);
        return found == lines_.end() ? T{} : found->second.begin()->second;
    }
    /// Some item in this column, on any line.
    T getInColumn(const Column& column) const {
        for (const auto& [line, cells] : lines_) {
            const auto found = cells.find(column);
            if (found != cells.end()) return found->second;
        }
        return T{};
    }

    bool exist(const Line& line) const { return lines_.contains(line); }
    bool exist(const Line& line, const Column& column) const { return find(line, column) != nullptr; }
    bool existsItem(const T& item) const {
        for (const Cell& cell : cells()) {
            if (cell.data == item) return true;
        }
        return false;
    }

    /// Removes the whole line.
    void remove(const Line& line) {
        const auto found = lines_.find(line);
        if (found == lines_.end()) return;
        length_ -= static_cast<int>(found->second.size());
        lines_.erase(found);
    }
    T remove(const Line& line, const Column& column) {
        const auto found = lines_.find(line);
        if (found == lines_.end()) return T{};
        const auto cell = found->second.find(column);
        if (cell == found->second.end()) return T{};
        const T item = std::move(cell->second);
        found->second.erase(cell);
        if (found->second.empty()) lines_.erase(found);
        --length_;
        return item;
    }
    bool removeItem(const T& item, const std::optional<Line>& onLine = {}) {
        for (const Cell& cell : cells(onLine)) {
            if (cell.data == item) {
                remove(cell.line, cell.column);
                return true;
            }
        }
        return false;
    }

    template <class Visitor>
    void forEach(Visitor&& visit) const {
        for (const Cell& cell : cells()) visit(cell.data);
    }
    /// Calls `visit(item, line, column)`.
    template <class Visitor>
    void forEachCell(Visitor&& visit) const {
        for (const Cell& cell : cells()) visit(cell.data, cell.line, cell.column);
    }
    template <class Visitor>
    void forEachAtLine(const Line& line, Visitor&& visit) const {
        for (const Cell& cell : cells(line)) visit(cell.data);
    }

    void swapLines(const Line& lineA, const Line& lineB) {
        if (lineA == lineB) return;
        auto a = lines_.extract(lineA);
        auto b = lines_.extract(lineB);
        if (a) {
            a.key() = lineB;
            lines_.insert(std::move(a));
        }
        if (b) {
            b.key() = lineA;
            lines_.insert(std::move(b));
        }
    }

    int getItemsCount(const Line& line) const {
        const auto found = lines_.find(line);
        return found == lines_.end() ? 0 : static_cast<int>(found->second.size());
    }
    int linesCount() const { return static_cast<int>(lines_.size()); }
    int length() const { return length_; }

    /// Every item of the map, or of the line, is equally likely.
    T getRandomItem(const std::optional<Line>& onLine = {}) const {
        int left = platform::Random::below(onLine ? getItemsCount(*onLine) : length_);
        for (const auto& [line, cells] : lines_) {
            if (onLine && line != *onLine) continue;
            const int count = static_cast<int>(cells.size());
            if (left < count) return std::next(cells.begin(), left)->second;
            left -= count;
        }
        return T{};
    }

    /// A copy of all cells, or of one line's, to be walked while the map changes.
    std::vector<Cell> cells(const std::optional<Line>& onLine = {}) const {
        std::vector<Cell> copy;
        copy.reserve(static_cast<std::size_t>(onLine ? getItemsCount(*onLine) : length_));
        for (const auto& [line, cells] : lines_) {
            if (onLine && line != *onLine) continue;
            for (const auto& [column, item] : cells) copy.push_back({line, column, item});
        }
        return copy;
    }

    /// The counters of the automatic keys go on from where they were.
    void clear() {
        lines_.clear();
        length_ = 0;
    }

private:
    const T* find(const Line& line, const Column& column) const {
        const auto found = lines_.find(line);
        if (found == lines_.end()) return nullptr;
        const auto cell = found->second.find(column);
        return cell == found->second.end() ? nullptr : &cell->second;
    }

    std::map<Line, std::map<Column, T>> lines_;
    int length_ = 0;
    std::conditional_t<std::integral<Line>, Line, int> nextLine_ = 0;
    std::conditional_t<std::integral<Column>, Column, int> nextColumn_ = 0;  // one for all lines
};

}  // namespace tarvex

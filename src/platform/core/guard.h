#pragma once

#include <memory>
#include <utility>

namespace platform {

/// Something that is switched on for as long as anybody wants it: player input locked, a window paused.
class Switch {
public:
    /// Keeps the switch on. `release()` gives it back early; destruction does too.
    class Guard {
    public:
        Guard() = default;
        explicit Guard(std::shared_ptr<int> count) : count_(std::move(count)) { ++*count_; }
        Guard(Guard&& other) noexcept = default;
        Guard& operator=(Guard&& other) noexcept {
            release();
            count_ = std::move(other.count_);
            return *this;
        }
        ~Guard() { release(); }
        void release() {
            if (const auto count = std::exchange(count_, nullptr)) --*count;
        }
        explicit operator bool() const { return count_ != nullptr; }

    private:
        std::shared_ptr<int> count_;
    };

    [[nodiscard]] Guard hold() { return Guard(count_); }
    bool on() const { return *count_ > 0; }

private:
    std::shared_ptr<int> count_ = std::make_shared<int>(0);
};

}  // namespace platform

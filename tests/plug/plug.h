#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "support/ledger.h"

/// What each game does that a test starts as a process of its own; the one word behind the program's name
/// says how. What ends it by itself is its last line.
void play(const platform::Value& setting);

/// Tells the ledger, a line of JSON at a time, what the player does and sees; and has this process killed.
class Plug {
public:
    /// The `moment` of the kill is counted from the beginning of a deed:
    ///   "start"    any moment, but counted from now
    ///   "any"      any moment
    ///   "shown"    the frame that first shows its outcome
    ///   "write"    inside the game's next work on a file
    ///   "saved"    as soon as its outcome is on the disk, before the game can tell anybody
    ///   "request"  while the server writes down a request, which it has not answered yet
    Plug(std::filesystem::path playersFolder, std::string moment);
    /// The test player's own folder would go with him: before the start it becomes a link to the one that
    /// stays.
    static void playIn(const std::filesystem::path& folder);

    /// The next deed is that one.
    void arm() { armed_ = true; }
    /// Right before the touch that decides it.
    void begins(const std::string& deed, const std::vector<test::Goods>& outcomes,
                const std::string& once = {});
    /// He has paid, and the goods are his, though they have yet to come.
    void owes(const test::Goods& outcome) const;
    /// In the first frame that shows it.
    void shows(const test::Goods& outcome) const;
    void holds(const test::Goods& goods) const;
    /// When the moment does not come.
    [[noreturn]] void pull() const;

private:
    std::filesystem::path folder_;
    std::string moment_;
    bool armed_ = false;
    bool fused_ = false;
};

/*
 * Checks which addresses Device::open hands to the desktop and how Device::writeMail builds its
 * link. A script named xdg-open, put first in PATH, records its argument in a file, which heard()
 * then reads and removes.
 */
#include "platform/app/device.h"

#include <doctest/doctest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include "support/folder.h"

using platform::Device;
namespace fs = std::filesystem;

namespace {

/// Stands where a desktop has the program that opens addresses, and writes them down.
class Desktop {
public:
    // The old PATH is kept before it is changed: it stays in use behind the script's folder, and
    // the destructor puts it back.
    Desktop() : path_(std::getenv("PATH")) {
        std::ofstream(folder_ / "xdg-open") << "#!/bin/sh\necho \"$1\" >>'" << asked().string() << "'\n";
        fs::permissions(folder_ / "xdg-open", fs::perms::owner_all);
        setenv("PATH", ((folder_ / "").string() + ":" + path_).c_str(), 1);
    }
    Desktop(const Desktop&) = delete;
    Desktop& operator=(const Desktop&) = delete;
    ~Desktop() { setenv("PATH", path_.c_str(), 1); }

    /// What it was asked for since the last time: one line. It takes a while.
    std::string heard() const {
        std::string line;
        // The program runs on its own time, so this looks every 10 ms for up to 10 seconds. A
        // closing newline tells that the line is complete.
        for (int i = 0; i < 1000 && !line.ends_with('\n'); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            std::ifstream file(asked());
            line.assign(std::istreambuf_iterator<char>(file), {});
        }
        // Removed so that the next call hears only what comes after this one.
        fs::remove(asked());
        return line;
    }

private:
    fs::path asked() const { return folder_ / "asked"; }

    test::Folder folder_;
    std::string path_;
};

}  // namespace

TEST_CASE("the desktop opens web pages and letters, and nothing else") {
    Desktop desktop;
    for (const char* file : {"file:///etc/hosts", "/etc/hosts", "javascript:1", ""})
        CHECK_FALSE(Device::open(file));
    CHECK(Device::open("https://example.org/terms?of=use&in=en"));
    CHECK(desktop.heard() == "https://example.org/terms?of=use&in=en\n");
    CHECK(Device::writeMail("help@example.org", "Hello & goodbye"));
    // The '&' must become %26, or it would end the body and begin another field of the link.
    CHECK(desktop.heard() == "mailto:help@example.org?body=Hello%20%26%20goodbye\n");
}

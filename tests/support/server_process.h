#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "server/message.h"

namespace test {

/// The build folder.
std::filesystem::path buildFolder();

/// Waits for it by the machine's own clock, half a minute at most.
bool comesTrue(const std::function<bool()>& condition);

/// Whether a game or a server runs on this folder.
bool isClaimed(const std::filesystem::path& folder);

/// A program that ends with the test.
class Process {
public:
    /// The first word is the program; `environment` holds "NAME=value".
    explicit Process(std::vector<std::string> words, const std::vector<std::string>& environment = {});
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;
    ~Process();

    /// The next line that it prints, also to its errors; empty when it has ended, or is silent for long.
    std::string readLine() const;
    /// A line for its standard input.
    void tell(const std::string& line) const;
    void kill();
    bool hasEnded() const;
    /// Waits for its end. After a signal it is 128 and the signal's number.
    int exitCode();
    int id() const { return id_; }

private:
    int id_ = 0;
    int input_ = -1;
    int output_ = -1;
};

/// The practice server as a program of its own, on a real socket.
class ServerProcess : public Process {
public:
    explicit ServerProcess(const std::filesystem::path& folder,
                           std::vector<std::string> options = {"--testing"});

    /// Waits for the answer, beside the game's own loading. Status 0: there was none.
    practice::Response respond(const practice::Message& message) const;

    std::string address;
};

}  // namespace test

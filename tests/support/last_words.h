#pragma once

#include <signal.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <string>

/// What a test that plays thousands of levels is at. After a crash nobody could ask it any more, so this is
/// said then, also in a fork.
class LastWords {
public:
    static void set(const std::string& words) {
        std::strncpy(text_, (words + "\n").c_str(), sizeof text_ - 1);
        for (std::size_t i = 0; i < signals.size(); ++i) {  // each test case begins with handlers of its own
            struct sigaction its{};
            sigaction(signals[i], nullptr, &its);
            if (its.sa_handler == say) continue;
            former_[i] = its;
            its = {};
            its.sa_handler = say;
            its.sa_flags = SA_ONSTACK;
            sigaction(signals[i], &its, nullptr);
        }
    }

private:
    static constexpr std::array signals{SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL};

    /// Then whoever was there before has his turn.
    static void say(int signal) {
        const auto said = write(STDERR_FILENO, text_, std::strlen(text_));
        static_cast<void>(said);
        for (std::size_t i = 0; i < signals.size(); ++i) sigaction(signals[i], &former_[i], nullptr);
        raise(signal);
    }

    inline static char text_[200];
    inline static struct sigaction former_[signals.size()];
};

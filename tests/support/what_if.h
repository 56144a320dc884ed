#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <exception>
#include <functional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace test {

/// A deed that is done in a copy of the process, so that the test goes on as if nothing had happened. Only
/// what the copy writes to the disk stays.
class Rehearsal {
public:
    explicit Rehearsal(const std::function<std::string()>& deed) {
        int ends[2];
        if (pipe(ends) != 0 || (copy_ = fork()) < 0) throw std::runtime_error("there is no second process");
        if (copy_ == 0) {
            tell(ends[1], outcomeOf(deed));
            _exit(0);
        }
        close(ends[1]);
        answer_ = ends[0];
    }
    /// What the deed has answered, or "fails: why". Once.
    std::string outcome() const {
        std::string outcome;
        char part[4096];
        for (ssize_t size = 1; size != 0;) {
            size = read(answer_, part, sizeof part);
            if (size > 0) outcome.append(part, static_cast<std::size_t>(size));
            if (size < 0 && errno != EINTR) break;
        }
        close(answer_);
        int status = 0;
        waitpid(copy_, &status, 0);
        return WIFEXITED(status) ? outcome : "fails: a crash";
    }

private:
    static std::string outcomeOf(const std::function<std::string()>& deed) {
        try {
            return deed();
        } catch (const std::exception& thrown) {
            return std::string("fails: ") + thrown.what();
        }
    }
    static void tell(int pipe, const std::string& outcome) {
        for (std::size_t at = 0; at < outcome.size();) {
            const ssize_t size = write(pipe, outcome.data() + at, outcome.size() - at);
            if (size <= 0) return;
            at += static_cast<std::size_t>(size);
        }
    }

    pid_t copy_ = 0;
    int answer_ = 0;
};

inline std::string whatIf(const std::function<std::string()>& deed) { return Rehearsal(deed).outcome(); }

/// The same for many, some at a time; `told` gets each outcome, in their order.
template <class Things, class Deed, class Told>
void whatIfEach(const Things& things, Deed deed, Told told) {
    const std::size_t atOnce = std::max(std::thread::hardware_concurrency() / 2, 1U);
    std::vector<Rehearsal> begun;
    std::size_t heard = 0;
    for (const auto& thing : things) {
        begun.emplace_back([&] { return deed(thing); });
        for (; begun.size() - heard >= atOnce; ++heard) told(things[heard], begun[heard].outcome());
    }
    for (; heard < begun.size(); ++heard) told(things[heard], begun[heard].outcome());
}

}  // namespace test

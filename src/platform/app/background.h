#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "platform/core/callback.h"
#include "platform/core/log.h"

namespace platform {

/// Work on other threads. A job takes and returns plain data only: no `Ref`, `Weak`, `Callback` or `Value`.
class Background {
public:
    /// `done` gets the result in a later step of the main loop. A job that throws gives an empty result.
    template <class Job, class Result = std::invoke_result_t<Job&>>
    static void run(Job job, Callback<Result&> done) {
        auto result = std::make_shared<Result>();
        auto error = std::make_shared<std::string>();
        start(
            [job = std::move(job), result, error]() mutable {
                try {
                    *result = job();
                } catch (const std::exception& thrown) {
                    *error = thrown.what();
                }
            },
            [done = std::move(done), result, error] {
                if (!error->empty()) Log::error("background work: " + *error);
                done(*result);
            });
    }

    /// Calls what is due for finished jobs; the main loop does so in each step.
    static void deliver();
    /// Sleeps that long, or until a job has finished, and delivers it: one answer often asks for the next.
    static void rest(double ms);
    /// Finishes and delivers everything, also what it leads to. For tests, and for pictures of a quiet
    /// moment.
    static void finish();
    static bool busy();

    /// Something outside the pool (a download) is on its way: `finish` is called on the main thread after
    /// `post(ticket)`, which any thread may call, once.
    using Ticket = std::uint64_t;
    static Ticket expect(std::function<void()> finish);
    static void post(Ticket ticket);

private:
    static void start(std::function<void()> work, std::function<void()> finish);
};

}  // namespace platform

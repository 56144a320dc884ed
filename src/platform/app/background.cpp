/*
 * Runs jobs on a few worker threads and calls what follows them on the main thread. A ticket joins
 * the two halves: `start` files the follow-up under it and queues the job, a worker reports the
 * ticket as finished, and `deliver` looks up the follow-up and calls it. Work outside the pool
 * takes the same way through `expect` and `post`. The mutex guards the pool but not the table of
 * follow-ups, which belongs to the main thread.
 */
#include "platform/app/background.h"

#include <pthread.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/core/errors.h"

namespace platform {

namespace {

struct Job {
    Background::Ticket ticket;
    std::function<void()> work;
};

/// What the threads share. It is never freed: they may still wait on it while the program ends.
struct Pool {
    std::mutex mutex;
    std::condition_variable wanted;
    std::condition_variable ready;
    std::deque<Job> jobs;
    std::vector<Background::Ticket> finished;
    unsigned idle = 0;
    unsigned threads = 0;
};

// Returns the pointer itself by reference, so that a forked process can put a new pool in place of
// one whose mutex may be locked forever.
Pool*& place() {
    static Pool* shared = [] {
        // A process that is forked off has no threads but its own.
        pthread_atfork(nullptr, nullptr, [] { place() = new Pool; });
        return new Pool;
    }();
    return shared;
}
Pool& pool() { return *place(); }

void work(Pool& shared) {
    std::unique_lock lock(shared.mutex);
    for (;;) {
        ++shared.idle;
        shared.wanted.wait(lock, [&] { return !shared.jobs.empty(); });
        --shared.idle;
        Job job = std::move(shared.jobs.front());
        shared.jobs.pop_front();
        lock.unlock();
        job.work();
        // Destroys what the job holds before its ticket is reported, so the worker has let go of
        // it when the follow-up runs.
        job.work = nullptr;
        lock.lock();
        shared.finished.push_back(job.ticket);
        shared.ready.notify_all();
    }
}

// Only the main thread knows what follows a job, as that may hold objects of the game.
std::map<Background::Ticket, std::function<void()>>& following() {
    static auto* const table = new std::map<Background::Ticket, std::function<void()>>;
    return *table;
}

}  // namespace

Background::Ticket Background::expect(std::function<void()> finish) {
    static Ticket last = 0;
    following().emplace(++last, std::move(finish));
    return last;
}

void Background::post(Ticket ticket) {
    Pool& shared = pool();
    const std::lock_guard lock(shared.mutex);
    shared.finished.push_back(ticket);
    shared.ready.notify_all();
}

void Background::start(std::function<void()> job, std::function<void()> finish) {
    Pool& shared = pool();
    const Ticket ticket = expect(std::move(finish));
    const std::lock_guard lock(shared.mutex);
    shared.jobs.push_back({ticket, std::move(job)});
    // Counting the cores is slow: the system reads a file for it.
    static const unsigned most = std::clamp(std::thread::hardware_concurrency(), 2U, 7U) - 1;
    // A thread is added only when more jobs wait than threads are idle. Eight cores allow 7 - 1 =
    // 6 threads, an unknown number (0) allows one.
    if (shared.idle < shared.jobs.size() && shared.threads < most) {
        ++shared.threads;
        std::thread([&shared] { work(shared); }).detach();
    }
    shared.wanted.notify_one();
}

void Background::deliver() {
    std::vector<Ticket> finished;
    {
        Pool& shared = pool();
        const std::lock_guard lock(shared.mutex);
        // Empties the list under the lock and calls later without it, so a follow-up can start new
        // jobs.
        finished.swap(shared.finished);
    }
    for (const Ticket ticket : finished) {
        // Taken out before the call: each follow-up runs once, and `busy` no longer counts it.
        const auto entry = following().extract(ticket);
        if (!entry.empty()) guarded("answer", entry.mapped());
    }
}

void Background::rest(double ms) {
    {
        Pool& shared = pool();
        std::unique_lock lock(shared.mutex);
        shared.ready.wait_for(lock, std::chrono::duration<double, std::milli>(ms),
                              [&] { return !shared.finished.empty(); });
    }
    deliver();
}

void Background::finish() {
    // A follow-up may start more work, so this goes on until the table is empty. An expected
    // ticket that is not posted keeps it waiting.
    while (busy()) {
        {
            Pool& shared = pool();
            std::unique_lock lock(shared.mutex);
            shared.ready.wait(lock, [&] { return !shared.finished.empty(); });
        }
        deliver();
    }
}

bool Background::busy() { return !following().empty(); }

}  // namespace platform

/*
 * Collects the rows and tasks that other files declare, then either measures rows or carries out
 * one task. The constructors of Row and Task fill two lists before main begins. When a row needs a
 * fresh process, run starts this same program again with the task's name as its argument, and main
 * in that child finds the name and does the work.
 */
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <map>
#include <stdexcept>
#include <vector>

#include "bench.h"
#include "platform/core/clock.h"

namespace bench {

namespace {

struct Entry {
    std::string subject;
    double budget;
    std::string unit;
    std::function<double()> measure;
};
// A static inside a function is made at its first use, so the list exists for the first Row, in
// whatever order the files are initialised. The tasks do the same.
std::vector<Entry>& rows() {
    static std::vector<Entry> list;
    return list;
}
std::map<std::string, std::function<void()>>& tasks() {
    static std::map<std::string, std::function<void()>> list;
    return list;
}

/// Of the rows whose subject contains these words.
int report(const std::string& words) {
    // The order of registration across files is not fixed; sorting gives the report a steady one.
    std::ranges::sort(rows(), {}, &Entry::subject);
    int over = 0;
    for (const Entry& row : rows()) {
        if (row.subject.find(words) == std::string::npos) continue;
        double best = 0;
        try {
            for (int i = 0; i < 5; ++i) {
                const double result = row.measure();
                best = i == 0 ? result : std::min(best, result);
            }
        } catch (const std::exception& error) {
            std::printf("%-52s failed: %s\n", row.subject.c_str(), error.what());
            ++over;
            continue;
        }
        const bool fits = best <= row.budget;
        over += fits ? 0 : 1;
        std::printf("%-52s %8.4g %-3s %8.3g %-3s  %s\n", row.subject.c_str(), row.budget, row.unit.c_str(),
                    best, row.unit.c_str(), fits ? "ok" : "over");
        std::fflush(stdout);
    }
    return over > 0 ? 1 : 0;
}

}  // namespace

Row::Row(std::string subject, double budget, std::string unit, std::function<double()> measure) {
    rows().push_back({std::move(subject), budget, std::move(unit), std::move(measure)});
}

Task::Task(std::string name, std::function<void()> work) {
    // The first task of a name stays; emplace ignores a later one with the same name.
    tasks().emplace(std::move(name), std::move(work));
}

double cpuSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double megabytesInUse() {
    double all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    // The second number in statm counts resident pages, taken here as 4096 bytes each: 25600 pages
    // make 100 MB.
    return resident * 4096 / (1 << 20);
}

double run(const std::string& task) {
    std::string program = "/proc/self/exe", name = task;
    char* words[] = {program.data(), name.data(), nullptr};
    const double start = platform::Clock::realMs();
    pid_t child = 0;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, words, environ) != 0)
        throw std::runtime_error("no process");
    int state = 0;
    waitpid(child, &state, 0);
    // The state is not zero after a failing exit code and also after a signal, so a crash counts
    // as failure.
    if (state != 0) throw std::runtime_error(task + " failed");
    return (platform::Clock::realMs() - start) / 1000;
}

}  // namespace bench

int main(int count, char** words) {
    // An exact task name wins; other words select rows by their subject.
    if (count < 2 || !bench::tasks().contains(words[1])) return bench::report(count < 2 ? "" : words[1]);
    try {
        bench::tasks().at(words[1])();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", words[1], error.what());
        return 1;
    }
}

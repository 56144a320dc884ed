#pragma once

#include <functional>
#include <string>

// Each file here measures some subjects and adds a row for each:
//     const bench::Row row("a full level, one step", 0.5, "ms", [] { return …; });

namespace bench {

/// One line of the report. `measure` is called five times; the smallest result counts.
struct Row {
    Row(std::string subject, double budget, std::string unit, std::function<double()> measure);
};

/// What this thread has spent so far.
double cpuSeconds();
/// What this process holds right now.
double megabytesInUse();

/// Something that needs a process of its own: a start, or the memory of a fresh program.
struct Task {
    Task(std::string name, std::function<void()> work);
};
/// Answers the seconds from its start to its end; throws when the task fails.
double run(const std::string& task);

}  // namespace bench

#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

#include <unistd.h>

#include <cstdio>
#include <utility>

/// Only a program with sanitizers has it.
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());

namespace {

/// A race fails no case: whoever looks for races sees all errors.
#ifdef __SANITIZE_THREAD__
constexpr bool racesAreTold = true;
#else
constexpr bool racesAreTold = false;
#endif

/// What a case writes to the terminal's error stream is shown when it fails; the errors of the others were
/// expected. Who watches a terminal sees all of it at once.
class ErrorStream final : public doctest::IReporter {
public:
    explicit ErrorStream(const doctest::ContextOptions&) {
        // A sanitizer says what it has found, and ends the program without telling doctest.
        current_ = this;
        if (__sanitizer_set_death_callback)
            __sanitizer_set_death_callback([] {
                if (current_) current_->giveBack(true);
            });
    }
    ~ErrorStream() override { current_ = nullptr; }

    void test_case_start(const doctest::TestCaseData&) override {
        if (isatty(STDERR_FILENO) || racesAreTold) return;
        kept_ = std::tmpfile();
        if (!kept_) return;
        shown_ = dup(STDERR_FILENO);
        dup2(fileno(kept_), STDERR_FILENO);
    }
    void test_case_end(const doctest::CurrentTestCaseStats& stats) override {
        giveBack(stats.failure_flags != 0);
    }
    void test_case_exception(const doctest::TestCaseException& exception) override {
        if (exception.is_crash) giveBack(true);  // such a case has no end
    }

    void report_query(const doctest::QueryData&) override {}
    void test_run_start() override {}
    void test_run_end(const doctest::TestRunStats&) override {}
    void test_case_reenter(const doctest::TestCaseData&) override {}
    void subcase_start(const doctest::SubcaseSignature&) override {}
    void subcase_end() override {}
    void log_assert(const doctest::AssertData&) override {}
    void log_message(const doctest::MessageData&) override {}
    void test_case_skipped(const doctest::TestCaseData&) override {}

private:
    void giveBack(bool show) {
        if (!kept_) return;
        dup2(shown_, STDERR_FILENO);
        close(shown_);
        std::rewind(kept_);
        char part[4096];
        while (const std::size_t size = show ? std::fread(part, 1, sizeof part, kept_) : 0)
            std::fwrite(part, 1, size, stderr);
        std::fclose(std::exchange(kept_, nullptr));
    }

    static inline ErrorStream* current_ = nullptr;  // null when all cases have run
    std::FILE* kept_ = nullptr;
    int shown_ = -1;
};

REGISTER_LISTENER("error stream", 1, ErrorStream);

}  // namespace

#ifdef __SANITIZE_ADDRESS__
// Leaks of the graphics driver keep their names, and are told apart from ours.
extern "C" int dlclose(void*) { return 0; }
#endif

#ifdef __SANITIZE_THREAD__
// The graphics driver has races of its own.
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so\n"; }
#endif

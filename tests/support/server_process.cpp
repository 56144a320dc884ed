/*
 * Runs programs as children of the test and speaks with them. A socket pair feeds the child's
 * standard input, and one pipe brings back its output and errors together. Process owns the
 * child's id and both descriptors; the id falls back to 0 once the end is collected, which tells
 * its methods that nothing is left to signal. ServerProcess reads lines until the address comes,
 * and only then can respond send HTTP requests there.
 */
#include "support/server_process.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>
#include <thread>
#include <utility>

namespace test {

namespace {

std::vector<std::string> serverWords(const std::filesystem::path& folder, std::vector<std::string> options) {
    options.insert(options.begin(), {buildFolder() / "tools/practice-server", "--folder", folder});
    return options;
}

std::size_t append(const char* data, std::size_t size, std::size_t count, void* to) {
    static_cast<std::string*>(to)->append(data, size * count);
    return size * count;
}

}  // namespace

std::filesystem::path buildFolder() {
    // Two parents lead from /b/tests/run to /b, so the test binary must lie one folder below.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

bool comesTrue(const std::function<bool()>& condition) {
    // The 6000 sleeps of 5 ms make 30 s. A condition that held is asked again after the loop, so
    // it must bear that.
    for (int i = 0; i < 6000 && !condition(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    return condition();
}

bool isClaimed(const std::filesystem::path& folder) {
    const int file = ::open((folder / "running").c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool claimed = ::flock(file, LOCK_SH | LOCK_NB) != 0;
    ::flock(file, LOCK_UN);  // another thread may have forked, and the child would hold it on
    ::close(file);
    return claimed;
}

Process::Process(std::vector<std::string> words, const std::vector<std::string>& environment) {
    // With {"A=1"} and {"server"} this runs /usr/bin/env A=1 server; env then becomes the program
    // itself, so the id stays right.
    words.insert(words.begin(), environment.begin(), environment.end());
    words.insert(words.begin(), "/usr/bin/env");
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    pointers.push_back(nullptr);

    const pid_t parent = ::getpid();
    int ends[2],
        orders[2];  // a socket, since writing to a pipe whose reader has ended would end this one, too
    // Close-on-exec keeps these ends out of programs that other threads start; one holding the
    // pipe's writing end would hide the child's end from readLine.
    if (::pipe2(ends, O_CLOEXEC) != 0 || ::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, orders) != 0 ||
        (id_ = ::fork()) < 0)
        throw std::runtime_error("cannot start a program");
    if (id_ == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (::getppid() != parent) ::_exit(127);  // it was killed before that
        ::dup2(orders[1], STDIN_FILENO);
        ::dup2(ends[1], STDOUT_FILENO);
        ::dup2(ends[1], STDERR_FILENO);
        ::execv(pointers.front(), pointers.data());
        ::_exit(127);
    }
    ::close(ends[1]);
    ::close(orders[1]);
    output_ = ends[0];
    input_ = orders[0];
}

Process::~Process() {
    kill();
    ::close(output_);
    ::close(input_);
}

void Process::tell(const std::string& line) const {
    const std::string whole = line + '\n';
    if (::send(input_, whole.data(), whole.size(), MSG_NOSIGNAL) != std::ssize(whole))
        throw std::runtime_error("the program hears nothing");
}

std::string Process::readLine() const {
    std::string line;
    // Reads byte by byte, since nothing could keep what was read past the line. The 30 s hold for
    // each byte, not for the line; empty lines are skipped, so "\n\nhi\n" gives "hi".
    pollfd output{output_, POLLIN, 0};
    for (char letter = 0; ::poll(&output, 1, 30'000) > 0 && ::read(output_, &letter, 1) == 1;) {
        if (letter == '\n' && !line.empty()) break;
        if (letter != '\n') line += letter;
    }
    return line;
}

void Process::kill() {
    if (id_ > 0) ::kill(id_, SIGKILL), exitCode();
}

bool Process::hasEnded() const {
    // WNOWAIT leaves the status for exitCode to collect. A running child leaves si_pid at 0, hence
    // the zeroed struct.
    siginfo_t end{};
    return id_ <= 0 || ::waitid(P_PID, static_cast<id_t>(id_), &end, WEXITED | WNOHANG | WNOWAIT) != 0 ||
           end.si_pid != 0;
}

int Process::exitCode() {
    int status = 0;
    // The id is cleared before the wait, so a second call gives -1 and kill cannot hit a reused
    // id. SIGKILL, 9, gives 137.
    if (id_ <= 0 || ::waitpid(std::exchange(id_, 0), &status, 0) < 0) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

ServerProcess::ServerProcess(const std::filesystem::path& folder, std::vector<std::string> options)
    : Process(serverWords(folder, std::move(options))) {
    std::string said;
    // Lines before the address are kept for the error; an empty one means that the program has
    // ended or fallen silent.
    for (; !(address = readLine()).starts_with("http"); said += address) {
        if (address.empty()) throw std::runtime_error("the server does not start: " + said);
    }
}

practice::Response ServerProcess::respond(const practice::Message& message) const {
    CURL* handle = curl_easy_init();
    practice::Response response;
    curl_easy_setopt(handle, CURLOPT_URL, (address + message.target.substr(1)).c_str());
    curl_easy_setopt(handle, CURLOPT_PROXY, "");
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, 20L);
    // It is the test's own server; whether the game believes it is for the game to say.
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 0L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 0L);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &response.body);
    if (!message.body.empty()) {
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE, static_cast<long>(message.body.size()));
        // libcurl does not copy the body, so message must outlive the transfer below.
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, message.body.data());
    }
    long status = 0;
    if (curl_easy_perform(handle) == CURLE_OK) curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_cleanup(handle);
    response.status = static_cast<int>(status);
    return response;
}

}  // namespace test

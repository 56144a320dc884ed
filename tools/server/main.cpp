// The practice server's socket. The HTTP library is heavy to compile: no other file includes it.

#include <httplib.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <deque>

#include "server/server.h"

namespace {

using practice::Message;
using practice::Response;

constexpr const char* help =
    "practice-server [--folder FOLDER] [--parent PROCESS] [--certificate FILE --private-key FILE] "
    "[--testing]\n"
    "Listens on a free port of this machine, and prints its address, or why it does not.\n"
    "  --folder       where it keeps its state; else \"practice\" among the player's data\n"
    "  --parent       the process that starts it; it ends when that does\n"
    "  --certificate  speaks TLS\n"
    "  --testing      lets tests set faults and the clock, and read what was received\n";

constexpr const char* loopback = "127.0.0.1";
constexpr std::size_t largestMessage = std::size_t{16} << 20;
constexpr std::size_t mostOfAllMessages = 2 * largestMessage;
constexpr std::size_t mostFormFields = 16;
constexpr std::size_t seats = 48;
/// Longer than the game waits.
constexpr double silenceSeconds = 20;

struct Options {
    platform::Path folder = platform::Files::privateFolder() / "practice";
    std::string parent;
    std::string certificate;
    std::string privateKey;
    bool testing = false;
};

Options read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string option = words[i];
        const auto value = [&] { return ++i < count ? words[i] : throw std::runtime_error(help); };
        if (option == "--folder") {
            options.folder = value();
        } else if (option == "--parent") {
            options.parent = value();
        } else if (option == "--certificate") {
            options.certificate = value();
        } else if (option == "--private-key") {
            options.privateKey = value();
        } else if (option == "--testing") {
            options.testing = true;
        } else {
            throw std::runtime_error(help);
        }
    }
    return options;
}

/// However the parent ends. The state is whole at every moment, so there is nothing to finish.
void endWith(const std::string& parent) {
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (std::to_string(::getppid()) != parent) throw std::runtime_error("the game has ended already");
}

/// What one visitor has brought. All who are here together may not bring more than fits.
class Luggage {
public:
    Luggage() = default;
    Luggage(const Luggage&) = delete;
    Luggage& operator=(const Luggage&) = delete;
    ~Luggage() { ofAll_ -= size_; }

    bool takes(std::size_t more) {
        size_ += more;
        return (ofAll_ += more) <= mostOfAllMessages && size_ <= largestMessage;
    }

private:
    static inline std::atomic<std::size_t> ofAll_ = 0;
    std::size_t size_ = 0;
};

/// By a reader, as the library itself refuses a form-typed body above 8192 bytes, and a push is longer.
bool readContent(const httplib::Request& request, const httplib::ContentReader& reader, Message& message,
                 Luggage& luggage) {
    const auto receive = [&](const char* data, std::size_t length) {
        if (!luggage.takes(length)) return false;
        (message.form.empty() ? message.body : message.form.back().value).append(data, length);
        return true;
    };
    if (!request.is_multipart_form_data()) return reader(receive);
    return reader(
        [&](const httplib::MultipartFormData& field) {
            message.form.push_back({field.name, {}, field.filename});
            return message.form.size() <= mostFormFields;
        },
        receive);
}

void deliver(const Response& response, httplib::Response& out) {
    const bool never = response.delivery == Response::Delivery::never;
    std::this_thread::sleep_for(
        std::chrono::duration<double>(never ? silenceSeconds : response.delaySeconds));
    out.status = response.status;
    if (response.delivery == Response::Delivery::whole) {
        out.set_content(response.body, response.contentType);
    } else {
        // A body is promised, and the connection closed without it.
        out.set_content_provider(1, response.contentType,
                                 [](std::size_t, std::size_t, httplib::DataSink&) { return false; });
    }
}

/// A connection whose reads and writes end by the time limits that the library gives each socket.
class Line final : public httplib::Stream {
public:
    explicit Line(socket_t socket) : socket_(socket) {}

    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, std::size_t size) override { return ::recv(socket_, to, size, 0); }
    ssize_t write(const char* from, std::size_t size) override {
        return ::send(socket_, from, size, MSG_NOSIGNAL);
    }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return socket_; }

private:
    socket_t socket_;
};

/// Silent and slow visitors hold up nobody: when all seats are taken, whoever has sat there longest must go.
class Door final : public httplib::Server {
    bool process_and_close_socket(socket_t visitor) override {
        sit(visitor);
        Line line(visitor);
        bool isClosed = false;
        const bool served = process_request(line, true, isClosed, nullptr);
        // What he still sends must be heard, or the system takes the answer back.
        ::shutdown(visitor, SHUT_WR);
        for (std::array<char, 4096> rest; line.read(rest.data(), rest.size()) > 0;) {
        }
        leave(visitor);
        ::close(visitor);
        return served;
    }

    void sit(socket_t visitor) {
        const std::lock_guard lock(change_);
        if (sitting_.size() >= seats) {
            ::shutdown(sitting_.front(), SHUT_RDWR);
            sitting_.pop_front();
        }
        sitting_.push_back(visitor);
    }
    void leave(socket_t visitor) {
        const std::lock_guard lock(change_);
        std::erase(sitting_, visitor);
    }

    std::mutex change_;
    std::deque<socket_t> sitting_;
};

/// Web pages in the player's browser can reach this port, too. The browser tells where they come from, and a
/// name that leads here is not this address.
bool comesFromAPage(const httplib::Request& request, const std::string& host) {
    return request.has_header("Origin") || request.get_header_value("Host") != host;
}

void serve(const Options& options) {
    platform::Files::setPrivateFolder(options.folder);
    if (!platform::Files::claimPrivateFolder()) throw std::runtime_error("it is running already");

    practice::Server server(options.folder, options.testing);
    std::mutex oneAtATime;
    const auto respond = [&](const Message& message) {
        const std::lock_guard lock(oneAtATime);
        return server.respond(message);
    };

    const bool secure = !options.certificate.empty();
    std::unique_ptr<httplib::Server> http = std::make_unique<Door>();
    if (secure) {
        http = std::make_unique<httplib::SSLServer>(options.certificate.c_str(), options.privateKey.c_str());
    }
    http->new_task_queue = [] { return new httplib::ThreadPool(seats + 1); };
    http->set_keep_alive_max_count(1);
    http->set_payload_max_length(largestMessage);
    socket_t entrance = -1;
    // By default it would share its port with another server.
    http->set_socket_options([&](socket_t its) { entrance = its; });
    http->Get(".*", [&](const httplib::Request& request, httplib::Response& out) {
        deliver(respond({request.target}), out);
    });
    http->Post(".*", [&](const httplib::Request& request, httplib::Response& out,
                         const httplib::ContentReader& reader) {
        Message message{request.target};
        Luggage luggage;
        if (readContent(request, reader, message, luggage)) return deliver(respond(message), out);
        deliver({out.status == 413 ? 413 : 400, toJson(refusal(practice::Error::postDataRequired))}, out);
    });

    const int port = http->is_valid() ? http->bind_to_any_port(loopback) : -1;
    if (port < 0)
        throw std::runtime_error(secure ? "no port, or a bad certificate" : "there is no free port");
    ::listen(entrance, SOMAXCONN);  // the library lets five wait there, and others try again a second later
    const std::string host = std::string(loopback) + ':' + std::to_string(port);
    http->set_pre_routing_handler([&](const httplib::Request& request, httplib::Response& out) {
        if (!comesFromAPage(request, host)) return httplib::Server::HandlerResponse::Unhandled;
        out.status = 403;
        return httplib::Server::HandlerResponse::Handled;
    });
    std::printf("%s://%s/\n", secure ? "https" : "http", host.c_str());
    std::fflush(stdout);
    http->listen_after_bind();
}

}  // namespace

int main(int count, char** words) {
    try {
        const Options options = read(count, words);
        if (!options.parent.empty()) endWith(options.parent);
        serve(options);
    } catch (const std::exception& error) {
        std::puts(error.what());
        return 1;
    }
}

// The practice server's socket. The HTTP library is heavy to compile: no other file includes it.

#include <httplib.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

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
constexpr std::size_t mostFormFields = 16;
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

/// By a reader, as the library itself refuses a form-typed body above 8192 bytes, and a push is longer.
bool readContent(const httplib::Request& request, const httplib::ContentReader& reader, Message& message) {
    std::size_t size = 0;
    const auto receive = [&](const char* data, std::size_t length) {
        if ((size += length) > largestMessage) return false;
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
    const std::unique_ptr<httplib::Server> http =
        secure ? std::make_unique<httplib::SSLServer>(options.certificate.c_str(), options.privateKey.c_str())
               : std::make_unique<httplib::Server>();
    http->set_keep_alive_max_count(1);
    http->set_payload_max_length(largestMessage);
    http->set_socket_options([](socket_t) {});  // by default it would share its port with another server
    http->Get(".*", [&](const httplib::Request& request, httplib::Response& out) {
        deliver(respond({request.target}), out);
    });
    http->Post(".*", [&](const httplib::Request& request, httplib::Response& out,
                         const httplib::ContentReader& reader) {
        Message message{request.target};
        if (readContent(request, reader, message)) return deliver(respond(message), out);
        deliver({out.status == 413 ? 413 : 400, toJson(refusal(practice::Error::postDataRequired))}, out);
    });

    const int port = http->is_valid() ? http->bind_to_any_port(loopback) : -1;
    if (port < 0)
        throw std::runtime_error(secure ? "no port, or a bad certificate" : "there is no free port");
    std::printf("%s://%s:%d/\n", secure ? "https" : "http", loopback, port);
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

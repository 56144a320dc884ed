// The practice server's socket.

#include <arpa/inet.h>
#include <microhttpd.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

#include "server/server.h"

namespace {

using practice::Message;
using practice::Response;

// Also the error for an unknown option or a missing value.
constexpr const char* help =
    "practice-server [--folder FOLDER] [--parent PROCESS] [--certificate FILE --private-key FILE] "
    "[--testing]\n"
    "Listens on a free port of this machine, and prints its address, or why it does not.\n"
    "  --folder       where it keeps its state; else \"practice\" among the player's data\n"
    "  --parent       the process that starts it; it ends when that does\n"
    "  --certificate  speaks TLS\n"
    "  --testing      lets tests set faults and the clock, and read what was received\n";

constexpr std::size_t largestMessage = std::size_t{16} << 20;
// Shared by all visits at once, so two of the largest messages just fit.
constexpr std::size_t mostOfAllMessages = 2 * largestMessage;
constexpr std::size_t mostFormFields = 16;
constexpr std::size_t longestFormLine = 4096;
constexpr std::size_t seats = 48;
/// Longer than the game waits.
constexpr double silenceSeconds = 20;

// An empty text means that the option was not given: no parent to follow, no TLS.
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
        // Moves the loop's own index on, so the value is not read as an option next. An option at
        // the end of the line has no value, and throws.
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
    // Must follow the call above: a parent that ended before it sends no signal, but then this
    // process already has another parent, and the numbers differ.
    if (std::to_string(::getppid()) != parent) throw std::runtime_error("the game has ended already");
}

/// One request, from its first line to its answer. All who are here together may not bring more than fits.
class Visit {
public:
    explicit Visit(const char* target) : message_{target ? target : ""} {}
    // A visit owns its form processor and its share of the common sum; a copy would give both back
    // twice.
    Visit(const Visit&) = delete;
    Visit& operator=(const Visit&) = delete;
    // Gives back the share and the form processor of a visit that was never answered, too.
    ~Visit() { refuse(0); }

    /// Answers false after the first time.
    bool begins() { return std::exchange(isNew_, false); }

    /// Whatever still comes is heard, or the answer would be lost; but it is not kept.
    void refuse(int status) {
        refusal_ = status;
        message_ = {};
        // The size is set to zero as it is given back, so a second refusal, or the destructor
        // after one, subtracts nothing.
        ofAll_ -= std::exchange(size_, 0);
        if (form_) MHD_destroy_post_processor(std::exchange(form_, nullptr));
    }

    void expectForm(MHD_Connection* connection) {
        // The processor keeps a pointer into this visit, so the visit must stay where it is. If
        // the library cannot make one, form_ stays null and the body is gathered as plain bytes.
        form_ = MHD_create_post_processor(connection, longestFormLine, takeField, &message_.form);
    }

    void take(const char* data, std::size_t length) {
        if (refusal_ != 0) return;
        // Counted before the check, as a refusal gives back the whole size, this part included. If
        // two visits hold 15 MiB each, a third is refused with 413 once it passes 2 MiB, and the
        // other two go on.
        size_ += length;
        if ((ofAll_ += length) > mostOfAllMessages || size_ > largestMessage) {
            refuse(413);
        } else if (!form_) {
            message_.body.append(data, length);
        } else if (MHD_post_process(form_, data, length) == MHD_NO) {
            refuse(400);
        }
    }

    Response answer(practice::Server& server) {
        // It tells whether the form was whole.
        if (form_ && MHD_destroy_post_processor(std::exchange(form_, nullptr)) == MHD_NO) refuse(400);
        if (refusal_ != 0) return {refusal_, toJson(refusal(practice::Error::postDataRequired))};
        // One lock for all visits: each runs on its own thread, but the server hears one message
        // at a time. It is released before deliver sleeps, so a delayed answer holds up nobody
        // else.
        static std::mutex oneAtATime;
        const std::lock_guard lock(oneAtATime);
        return server.respond(message_);
    }

private:
    static MHD_Result takeField(void* its, MHD_ValueKind, const char* name, const char* fileName, const char*,
                                const char*, const char* data, std::uint64_t offset, std::size_t length) {
        if (!name) return MHD_NO;
        auto& form = *static_cast<std::vector<platform::FormField>*>(its);
        // A field may begin twice, the first time without a letter.
        if (offset == 0 && (form.empty() || form.back().name != name))
            form.push_back({name, {}, fileName ? fileName : ""});
        // A long value comes in several pieces, each with a higher offset, and they are joined
        // here. The first piece has opened a field, so the list is not empty.
        form.back().value.append(data, length);
        // The 17th field stops the form, and take then refuses the visit with 400.
        return form.size() <= mostFormFields ? MHD_YES : MHD_NO;
    }

    // The sum of size_ over all living visits; atomic, as their threads change it together.
    static inline std::atomic<std::size_t> ofAll_ = 0;
    std::size_t size_ = 0;
    bool isNew_ = true;
    // The HTTP status of the refusal, or 0 while the visit is welcome.
    int refusal_ = 0;
    Message message_;
    MHD_PostProcessor* form_ = nullptr;
};

MHD_Result deliver(const Response& response, MHD_Connection* connection) {
    // A visitor who is never answered keeps his thread and his seat for the whole silence. The
    // sleep comes before the choice below, so a dropped answer can be late as well.
    const bool never = response.delivery == Response::Delivery::never;
    std::this_thread::sleep_for(
        std::chrono::duration<double>(never ? silenceSeconds : response.delaySeconds));
    if (response.delivery != Response::Delivery::whole) return MHD_NO;  // which closes the connection

    // The library sends the body after this function has returned, when the response is gone;
    // hence the copy.
    MHD_Response* const out = MHD_create_response_from_buffer(
        response.body.size(), const_cast<char*>(response.body.data()), MHD_RESPMEM_MUST_COPY);
    MHD_add_response_header(out, "Content-Type", response.contentType.c_str());
    MHD_add_response_header(out, "Connection", "close");
    const MHD_Result result = MHD_queue_response(connection, static_cast<unsigned>(response.status), out);
    // Gives up only this function's hold; the queue has its own until the answer is sent.
    MHD_destroy_response(out);
    return result;
}

/// The socket. Each visitor has a thread of its own.
class Door {
public:
    explicit Door(practice::Server& server) : server_(server) {}

    /// Answers its address.
    std::string open(const Options& options) {
        // The certificate alone decides; a private key without one still means plain HTTP.
        const bool secure = !options.certificate.empty();
        const auto contents = [](const std::string& file) {
            return std::string(platform::textOf(platform::Files::read(file).value_or(platform::Bytes())));
        };
        // Zeroed, so the port is 0 and the system picks a free one.
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // The callbacks get this door's address, so it must outlive the daemon. For each request
        // enter makes the visit, hear fills and answers it, and leave deletes it.
        MHD_Daemon* const daemon = MHD_start_daemon(
            MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_THREAD_PER_CONNECTION | (secure ? MHD_USE_TLS : 0), 0,
            nullptr, nullptr, hear, this,                                      //
            MHD_OPTION_SOCK_ADDR, &place,                                      //
            MHD_OPTION_NOTIFY_CONNECTION, seat, this,                          //
            MHD_OPTION_URI_LOG_CALLBACK, enter, nullptr,                       //
            MHD_OPTION_NOTIFY_COMPLETED, leave, nullptr,                       //
            MHD_OPTION_HTTPS_MEM_CERT, contents(options.certificate).c_str(),  // unread without TLS
            MHD_OPTION_HTTPS_MEM_KEY, contents(options.privateKey).c_str(), MHD_OPTION_END);
        if (!daemon)
            throw std::runtime_error(secure ? "no port, or a bad certificate" : "there is no free port");
        // The daemon's threads run already, which is why the port is atomic.
        port_ = MHD_get_daemon_info(daemon, MHD_DAEMON_INFO_BIND_PORT)->port;
        return (secure ? "https://" : "http://") + host() + '/';
    }

private:
    /// Silent and slow visitors hold up nobody: when all seats are taken, whoever has sat there longest must
    /// go.
    static void seat(void* its, MHD_Connection* connection, void**, MHD_ConnectionNotificationCode change) {
        std::deque<int>& sitting = static_cast<Door*>(its)->sitting_;
        const int visitor =
            MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
        if (change == MHD_CONNECTION_NOTIFY_CLOSED) {
            std::erase(sitting, visitor);
            return;
        }
        // With 48 seated, the 49th sends the first away. He leaves the list at once, as word of
        // his closing comes only later and then finds nothing to erase. The socket is shut down
        // but not closed, for closing it is the library's task.
        if (sitting.size() >= seats) {
            ::shutdown(sitting.front(), SHUT_RDWR);
            sitting.pop_front();
        }
        sitting.push_back(visitor);
    }

    // Made here because this callback gets the whole target with its query, which the library cuts
    // off before it calls hear.
    static void* enter(void*, const char* target, MHD_Connection*) { return new Visit(target); }
    static void leave(void*, MHD_Connection*, void** visit, MHD_RequestTerminationCode) {
        delete static_cast<Visit*>(std::exchange(*visit, nullptr));
    }

    /// Is called when the head of a request has come, for each part of its body, and at the end.
    static MHD_Result hear(void* its, MHD_Connection* connection, const char*, const char*, const char*,
                           const char* data, std::size_t* length, void** of) {
        const Door& door = *static_cast<Door*>(its);
        Visit& visit = *static_cast<Visit*>(*of);
        // The first call brings only the head. A refusal is just noted now, and is sent when the
        // body has been heard.
        if (visit.begins()) {
            if (door.comesFromAPage(connection))
                visit.refuse(403);
            else if (headerOf(connection, "Content-Type").starts_with("multipart/form-data"))
                visit.expectForm(connection);
            return MHD_YES;
        }
        if (*length == 0) return deliver(visit.answer(door.server_), connection);
        // Zero tells the library that the whole part was used; what is left over would be offered
        // again.
        visit.take(data, std::exchange(*length, 0));
        return MHD_YES;
    }

    /// Web pages in the player's browser can reach this port, too. The browser tells where they come from,
    /// and a name that leads here is not this address.
    bool comesFromAPage(MHD_Connection* connection) const {
        return MHD_lookup_connection_value(connection, MHD_HEADER_KIND, "Origin") ||
               headerOf(connection, "Host") != host();
    }

    static std::string_view headerOf(MHD_Connection* connection, const char* name) {
        const char* value = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, name);
        // The text belongs to the connection, so the view is good only while the request lasts.
        return value ? value : "";
    }

    std::string host() const { return "127.0.0.1:" + std::to_string(port_); }

    practice::Server& server_;
    std::atomic<int> port_ = 0;
    std::deque<int> sitting_;  // seen only by the thread that lets them in
};

void serve(const Options& options) {
    platform::Files::setPrivateFolder(options.folder);
    // Keeps a second server from working on the same folder.
    if (!platform::Files::claimPrivateFolder()) throw std::runtime_error("it is running already");

    practice::Server server(options.folder, options.testing);
    Door door(server);
    std::puts(door.open(options).c_str());
    // Output into a pipe is held back until its buffer is full, and a reader would wait for the
    // address in vain.
    std::fflush(stdout);
    // A handled signal ends a pause, hence the loop. As it never returns, the server and the door
    // outlive the daemon's threads.
    for (;;) ::pause();
}

}  // namespace

int main(int count, char** words) {
    try {
        const Options options = read(count, words);
        // Done before the folder is claimed or a port is opened.
        if (!options.parent.empty()) endWith(options.parent);
        serve(options);
    } catch (const std::exception& error) {
        // Goes where the address would have gone, so a reader of the first line learns either; the
        // exit code tells them apart.
        std::puts(error.what());
        return 1;
    }
}

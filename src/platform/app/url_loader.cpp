/*
 * Reads web addresses with libcurl on a thread of its own, and files through `Background`. Each
 * `load` gets a number and an entry in `running()`, which holds the loader and its `Transfer`
 * until `tell` takes the entry out and dispatches the answer. `close` takes the entry out earlier,
 * so an answer that still arrives finds nothing and is dropped. The network thread fills the
 * `Transfer` and posts its ticket last; until then the game looks only at the atomics.
 */
#include "platform/app/url_loader.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/app/background.h"
#include "platform/app/files.h"
#include "platform/app/timers.h"
#include "platform/core/errors.h"

namespace platform {

namespace {

/// Unpacked: a few packed bytes may stand for any number. Nothing that a server has to tell or show comes
/// near it.
constexpr std::size_t largestAnswer = std::size_t{16} << 20;
/// A read without a time limit may take as long as it likes, but not stand still for longer than this.
constexpr long silentSeconds = 30;

/// One read, shared by the game and the thread that does it.
struct Transfer {
    UrlRequest request;
    bool failOnStatus = false;
    std::string authorities;  // a file; empty for the system's
    Background::Ticket ticket = 0;
    curl_slist* headers = nullptr;  // these two are the network thread's own
    curl_mime* form = nullptr;
    UrlAnswer answer;  // the game looks at it when the ticket has come back
    std::atomic<std::int64_t> read = 0;
    std::atomic<std::int64_t> all = 0;
    // Set by `close`; the network thread sees it in `dropUnwanted` or `progressed` and ends the
    // transfer.
    std::atomic<bool> unwanted = false;
    std::int64_t told = 0;  // of `read`; the game's own
};
using TransferRef = std::shared_ptr<Transfer>;

bool startsWith(std::string_view text, std::string_view lowerCaseStart) {
    return text.size() >= lowerCaseStart.size() &&
           std::equal(lowerCaseStart.begin(), lowerCaseStart.end(), text.begin(),
                      [](char a, char b) { return a == std::tolower(static_cast<unsigned char>(b)); });
}

bool isOnTheWeb(std::string_view url) { return startsWith(url, "http://") || startsWith(url, "https://"); }

bool isOnThisMachine(std::string_view url) {
    url.remove_prefix(url.find("//") + 2);
    const std::string_view host = url.substr(0, url.find_first_of(":/?"));
    return host == "127.0.0.1" || host == "localhost" || url.starts_with("[::1]");
}

// An error that is already there stays, as it tells more than the status. The bytes stay too, so a
// listener can still read what came with a 404.
void judgeStatus(Transfer& transfer) {
    UrlAnswer& answer = transfer.answer;
    if (answer && transfer.failOnStatus && answer.status >= 400)
        answer.error = "the server answered " + std::to_string(answer.status);
}

/// The thread that talks to servers.
class Network {
public:
    static Network& instance() {
        static Network* const network = new Network;  // its thread may outlive the program's statics
        return *network;
    }

    void add(TransferRef transfer) {
        {
            const std::lock_guard lock(mutex_);
            added_.push_back(std::move(transfer));
        }
        // The thread may be asleep in `curl_multi_poll`. A wakeup that comes before the poll is
        // not lost: the next poll then returns at once.
        wake();
    }
    void wake() { curl_multi_wakeup(multi_); }

private:
    Network() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = curl_multi_init();
        std::thread([this] { run(); }).detach();
    }

    // The easy handles are touched on this thread alone; other threads only fill `added_` and wake
    // it. New transfers are taken before unwanted ones are dropped, so one that was closed before
    // it began is still ended properly and its ticket posted.
    void run() {
        for (;;) {
            takeNew();
            dropUnwanted();
            int active = 0;
            curl_multi_perform(multi_, &active);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                if (message->msg == CURLMSG_DONE) end(message->easy_handle, message->data.result);
            }
            // Sleeps until a socket is ready, a timeout of curl's is near, or `wake` is called;
            // the minute is only the upper bound.
            curl_multi_poll(multi_, nullptr, 0, 60'000, nullptr);
        }
    }

    void takeNew() {
        std::vector<TransferRef> added;
        {
            // Only the swap is done under the lock, so `add` never waits for the setup of a
            // transfer.
            const std::lock_guard lock(mutex_);
            added.swap(added_);
        }
        for (TransferRef& transfer : added) begin(std::move(transfer));
    }

    void dropUnwanted() {
        for (auto entry = running_.begin(); entry != running_.end();) {
            // `end` takes the entry out of the map, so the iterator has to move on first, and the
            // handle and reference are copies.
            const auto [handle, transfer] = *entry++;
            if (transfer->unwanted) end(handle, CURLE_ABORTED_BY_CALLBACK);
        }
    }

    void begin(TransferRef transfer) {
        CURL* handle = curl_easy_init();
        const UrlRequest& request = transfer->request;
        curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
        // Both lists are needed: the second one keeps a redirect from leading to a scheme such as
        // "file:".
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 5L);
        // An empty string offers every encoding that libcurl can unpack. `received` therefore
        // sees, and counts, unpacked bytes.
        curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "");
        // Timeouts must not use signals in a program with several threads.
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 30L);
        // Seconds become milliseconds: 2.5 gives 2500. For curl 0 means no limit, and then the
        // rule for silence below takes over: less than one byte a second for `silentSeconds` ends
        // the read.
        curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeLimit * 1000));
        if (request.timeLimit == 0) {
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
            curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, silentSeconds);
        }
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Network::received);
        // A bare pointer is enough, because `running_` holds the transfer until `end` has done
        // away with the handle.
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
        curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &Network::progressed);
        curl_easy_setopt(handle, CURLOPT_XFERINFODATA, transfer.get());
        // Without this curl would not call `progressed` at all.
        curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
        // An empty proxy also overrules one set in the environment, which could not reach this
        // machine's own servers.
        if (isOnThisMachine(request.url)) curl_easy_setopt(handle, CURLOPT_PROXY, "");
        if (!transfer->authorities.empty())
            curl_easy_setopt(handle, CURLOPT_CAINFO, transfer->authorities.c_str());
        setContent(handle, *transfer);
        running_.emplace(handle, std::move(transfer));
        curl_multi_add_handle(multi_, handle);
    }

    // A form wins over a body; with neither, the request stays a GET. The header list and the form
    // belong to the transfer, since curl goes on using them until the handle is cleaned up.
    static void setContent(CURL* handle, Transfer& transfer) {
        const UrlRequest& request = transfer.request;
        const auto addHeader = [&](const std::string& line) {
            transfer.headers = curl_slist_append(transfer.headers, line.c_str());
        };
        if (!request.form.empty()) {
            transfer.form = curl_mime_init(handle);
            for (const FormField& field : request.form) {
                curl_mimepart* part = curl_mime_addpart(transfer.form);
                curl_mime_name(part, field.name.c_str());
                curl_mime_data(part, field.value.data(), field.value.size());
                if (!field.fileName.empty()) curl_mime_filename(part, field.fileName.c_str());
            }
            curl_easy_setopt(handle, CURLOPT_MIMEPOST, transfer.form);
        } else if (!request.body.empty()) {
            // The size is given so that a body with zero bytes in it is not cut short. curl does
            // not copy the body; it reads it from the request, which must stay unchanged while the
            // transfer runs.
            curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE,
                             static_cast<curl_off_t>(request.body.size()));
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.data());
            if (!request.contentType.empty()) addHeader("Content-Type: " + request.contentType);
        }
        for (const std::string& line : request.headers) addHeader(line);
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer.headers);
    }

    // Ends a transfer, whether it is complete, failed or unwanted. The extracted node keeps it
    // alive to the last line. The status is asked for while the handle exists, and the headers and
    // form are freed only after the handle that uses them. Posting the ticket comes last, for from
    // then on the answer is the game's.
    void end(CURL* handle, CURLcode result) {
        const auto entry = running_.extract(handle);
        Transfer& transfer = *entry.mapped();
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        transfer.answer.status = static_cast<int>(status);
        if (result != CURLE_OK) transfer.answer.error = curl_easy_strerror(result);
        judgeStatus(transfer);
        curl_multi_remove_handle(multi_, handle);
        curl_easy_cleanup(handle);
        curl_slist_free_all(transfer.headers);
        curl_mime_free(transfer.form);
        Background::post(transfer.ticket);
    }

    static std::size_t received(const char* data, std::size_t size, std::size_t count, void* to) {
        Bytes& bytes = static_cast<Transfer*>(to)->answer.bytes;
        const std::size_t length = size * count;
        // Returning another number than `length` makes curl break off with a write error, so an
        // answer that is too large fails instead of being cut.
        if (bytes.size() + length > largestAnswer) return 0;
        bytes.insert(bytes.end(), data, data + length);
        return length;
    }

    static int progressed(void* of, curl_off_t all, curl_off_t now, curl_off_t, curl_off_t) {
        auto* transfer = static_cast<Transfer*>(of);
        transfer->all = all;
        transfer->read = now;
        // Anything but 0 makes curl abort; the transfer then reaches `end` as a finished one with
        // an error.
        return transfer->unwanted;
    }

    CURLM* multi_ = nullptr;
    std::map<CURL*, TransferRef> running_;
    std::mutex mutex_;
    std::vector<TransferRef> added_;
};

/// Nothing where a link leads out of the content.
Path localFile(std::string_view url) {
    const bool ofContent = startsWith(url, "app:/");
    if (ofContent) {
        url.remove_prefix(5);
    } else if (startsWith(url, "file://")) {
        url.remove_prefix(7);
    }
    const Path path = Path(url.substr(0, url.find('?'))).lexically_normal();
    if (!ofContent) return path;
    const Path inside = path.relative_path();
    return inside.empty() || *inside.begin() == ".." ? Path() : Files::contentFolder() / inside;
}

struct Running {
    Ref<UrlLoader> loader;  // held until it has answered
    TransferRef transfer;
};
std::map<std::uint64_t, Running>& running() {
    static auto* const table = new std::map<std::uint64_t, Running>;
    return *table;
}

}  // namespace

void UrlLoader::load(UrlRequest request) {
    close();
    const auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->failOnStatus = failOnStatus;
    static std::uint64_t reads = 0;
    // Numbers start at 1, so that 0 in `running_` can mean that nothing is being read.
    running_ = ++reads;
    running().emplace(running_, Running{Ref(this), transfer});
    // Holds the number and not the loader: after `close` or another `load` the old number is no
    // longer in the table, and `tell` does nothing.
    const auto done = [read = running_] { tell(read); };

    const std::string& url = transfer->request.url;
    if (isOnTheWeb(url) && otherNetwork) {
        LateAnswer late = otherNetwork(transfer->request);
        transfer->answer = std::move(late.answer);
        judgeStatus(*transfer);
        // Even with 0 seconds the answer waits for a timer, so it is not told inside `load`.
        Timers::after(late.seconds * 1000, Callback<>::unowned(done));
        return;
    }
    if (isOnTheWeb(url)) {
        // The ticket has to be in place before `add`, as the network thread may finish and post it
        // at once.
        transfer->ticket = Background::expect(done);
        if (const char* file = std::getenv("SSL_CERT_FILE")) transfer->authorities = file;
        Network::instance().add(transfer);
        return;
    }
    // Takes only the path along and fills an answer of its own, so the read shares nothing with
    // the transfer.
    const auto read = [path = localFile(url)] {
        UrlAnswer answer;
        if (auto bytes = Files::read(path, &answer.error)) answer.bytes = std::move(*bytes);
        return answer;
    };
    Background::run(read, Callback<UrlAnswer&>::unowned([transfer, done](UrlAnswer& answer) {
                        transfer->answer = std::move(answer);
                        done();
                    }));
}

void UrlLoader::tell(std::uint64_t read) {
    const auto entry = running().extract(read);
    if (entry.empty()) return;  // closed meanwhile
    const auto& [loader, transfer] = entry.mapped();
    // The entry is out and the loader idle before listeners are called, so that one of them may
    // start the next read on the same loader. The extracted node holds the loader meanwhile.
    loader->running_ = 0;
    loader->complete.dispatch(transfer->answer);
}

void UrlLoader::close() {
    const auto entry = running().extract(running_);
    running_ = 0;
    if (entry.empty()) return;
    // The flag goes before the wakeup, or the thread could look, find nothing to drop and sleep
    // again. A file read is not interrupted; its answer is just not told.
    entry.mapped().transfer->unwanted = true;
    if (isOnTheWeb(entry.mapped().transfer->request.url) && !otherNetwork) Network::instance().wake();
}

void UrlLoader::dispose() {
    close();
    Object::dispose();
}

void UrlLoader::tellProgress() {
    // A copy of the entries with news, as listeners may load or close and so change the table
    // during the loop.
    std::map<std::uint64_t, Running> now;
    for (const auto& [read, entry] : running()) {
        if (entry.transfer->read != entry.transfer->told) now.emplace(read, entry);
    }
    for (const auto& [read, entry] : now) {
        const Ref<UrlLoader>& loader = entry.loader;
        const TransferRef& transfer = entry.transfer;
        transfer->told = transfer->read;
        // The end is told by the answer alone.
        const std::int64_t all = transfer->all > transfer->told ? transfer->all.load() : 0;
        // A listener called earlier in this loop may have closed this loader or given it another
        // read.
        if (loader->running_ == read) {
            guarded("progress", [&] { loader->progress.dispatch(transfer->told, all); });
        }
    }
}

}  // namespace platform

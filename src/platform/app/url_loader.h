#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "platform/app/bytes.h"
#include "platform/core/callback.h"

namespace platform {

/// Of a multipart form; with a file name it is a file.
struct FormField {
    std::string name;
    std::string value;
    std::string fileName{};
};

struct UrlRequest {
    std::string url;       // "https:", "http:", "file://", "app:/" (a file of the content), or a plain path
    std::string body{};    // sent by POST when it is not empty
    double timeLimit = 0;  // seconds, 0 = none
    std::string contentType{};           // of the body
    std::vector<std::string> headers{};  // "Accept: application/json"
    std::vector<FormField> form{};       // sent by POST instead of a body
};

struct UrlAnswer {
    Bytes bytes;
    int status = 0;     // of the server; 0 for files
    std::string error;  // not empty when the read failed

    explicit operator bool() const { return error.empty(); }
};

/// Reads one file or address at a time. Everything is told in a later step, never inside `load`.
/// Certificates are held against the system's authorities, or those in the file that SSL_CERT_FILE names.
class UrlLoader final : public Object {
public:
    /// The answer may be moved out of. Any answer with a body counts as read, whatever its status, unless
    /// `failOnStatus` is set. Files ignore what follows a "?".
    ListenerList<UrlAnswer&> complete;
    /// Bytes read and in all (0 when unknown), at most once a step. The end is told by `complete` alone.
    ListenerList<std::int64_t, std::int64_t> progress;
    bool failOnStatus = false;

    /// Ends a running read without an answer. A loader that loads is held until it has answered.
    void load(UrlRequest request);
    void close();
    bool loading() const { return running_ != 0; }
    void dispose() override;

    /// For the main loop, once a step.
    static void tellProgress();

    /// Tests put this in the place of the network. Its answers take their time by the game's clock.
    struct LateAnswer {
        UrlAnswer answer;
        double seconds = 0;
    };
    static inline std::function<LateAnswer(const UrlRequest&)> otherNetwork;

private:
    static void tell(std::uint64_t read);

    std::uint64_t running_ = 0;
};

}  // namespace platform

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "server/feature.h"
#include "server/state.h"
#include "server/testing.h"

namespace practice {

/// The practice server without its socket: a message goes in, a response comes out. It serves one player,
/// one message at a time, by the platform's clock and from the game's content folder.
class Server {
public:
    /// A JSON body may not be longer.
    static constexpr std::size_t largestBody = std::size_t{1} << 20;

    /// With `testing` it does what `Testing` describes.
    explicit Server(platform::Path folder, bool testing = false);

    Response respond(const Message& message);

private:
    struct Route {
        std::string name;
        const Feature* feature = nullptr;
        const Request* request = nullptr;
        const Address* address = nullptr;
    };
    struct Asked {
        std::string name;
        std::string body;
        std::int64_t time = 0;
    };

    Route routeOf(std::string_view path);
    Response answerAndSave(const Route& route, const Message& message);
    Response answerRequest(const Route& route, const Message& message);
    void addToLogin(const Value& body, Value& answer);
    void takePush(const Value& body);
    std::int64_t now() const;

    State state_;
    std::optional<Testing> testing_;
    Asked last_;
};

}  // namespace practice

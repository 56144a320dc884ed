#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/core/value.h"
#include "server/message.h"

namespace practice {

/// What a test may do to the server, by posting JSON to these addresses:
///
///   /testing/fault     {"request": NAME, "fault": KIND, "times": 1, "with": …} spoils its next calls:
///                      "delay" (with seconds), "silence", "dropBefore", "dropAfter" (it was taken), "holdUp"
///                      (it is taken after the next login), "errorPage", "garbage", "empty", "error" (with
///                      the code), "answer" (with the answer)
///   /testing/down      {"down": true}: nothing is answered, not even the probes
///   /testing/clock     {"now": seconds since 1970}: it stands there
///   /testing/received  answers [{"name", "target", "body"}], oldest first
///
/// An address that is no request of the game goes by its path: "logs/upload.php".
class Testing {
public:
    Response control(std::string_view command, const platform::Value& body);

    /// Notes the message, and has it answered or spoilt.
    Response pass(const std::string& name, const Message& message, const std::function<Response()>& answer);
    std::optional<std::int64_t> now() const { return now_; }

private:
    struct Fault {
        std::string kind;
        platform::Value with;
        int times = 1;
    };
    std::optional<Fault> takeFault(const std::string& name);

    std::map<std::string, std::deque<Fault>> faults_;
    std::vector<std::function<Response()>> heldUp_;
    platform::Value received_ = platform::Value::list();
    std::optional<std::int64_t> now_;
    bool down_ = false;
};

}  // namespace practice

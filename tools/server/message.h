#pragma once

#include <string>
#include <vector>

#include "platform/app/url_loader.h"

namespace practice {

/// What comes in.
struct Message {
    std::string target;  // "/api/serverTest?mobv=android"
    std::string body{};
    std::vector<platform::FormField> form{};
};

/// What goes out, and how.
struct Response {
    enum class Delivery { whole, dropped, never };

    int status = 200;
    std::string body{};
    std::string contentType = "application/json";
    Delivery delivery = Delivery::whole;
    double delaySeconds = 0;
};

}  // namespace practice

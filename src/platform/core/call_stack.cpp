#include "platform/core/call_stack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdlib>
#include <memory>

namespace platform {

namespace {

struct Calls {
    std::array<void*, 24> places;
    int count;

    [[gnu::always_inline]] void take() { count = backtrace(places.data(), static_cast<int>(places.size())); }

    std::string text(int first) const {
        std::string lines;
        for (int i = first; i < count; ++i) {
            Dl_info info{};
            if (!dladdr(places[static_cast<std::size_t>(i)], &info) || !info.dli_sname) continue;
            const std::unique_ptr<char, void (*)(void*)> name(
                abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, nullptr), std::free);
            lines += std::string("at ") + (name ? name.get() : info.dli_sname) + "\n";
        }
        return lines;
    }
};

thread_local Calls latestThrow;

}  // namespace

std::string callStack(int skipped) {
    Calls calls;
    calls.take();
    return calls.text(1 + skipped);
}

std::string stackOfLatestError() { return latestThrow.text(1); }

}  // namespace platform

/// Where an error is caught, the calls that raised it are gone. Every `throw` of the program, also one in the
/// standard library, comes through here first.
extern "C" void __cxxabiv1::__cxa_throw(void* error, std::type_info* type, void (*destroy)(void*)) {
    using Throw = void (*)(void*, std::type_info*, void (*)(void*));
    static const auto runtimesOwn = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    platform::latestThrow.take();
    runtimesOwn(error, type, destroy);
    std::abort();
}

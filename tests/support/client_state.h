/*
 * Tries proxies on the shared facade alone, which is reset before and after each use. Settings go
 * in through settle, whose listener answers content requests from a JSON object, and client states
 * through transfer. Proxies are registered and fetched with add.
 */
#pragma once

#include <doctest/doctest.h>

#include <string_view>

#include "game/dataBase/update_data_vo.h"
#include "platform/facade/facade.h"
#include "support/folder.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"

/// A bare facade for trying proxies on client states: no screen, no server, and settings written in the test.
struct ClientState {
    using Value = platform::Value;

    ClientState() { facade.reset(); }
    ~ClientState() { facade.reset(); }

    static Value json(std::string_view text) {
        const Value value = platform::parseJson(text);
        REQUIRE_MESSAGE(value.isSet(), text);
        return value;
    }
    static void transfer(std::string_view state, std::string_view type = {}) {
        game::transferData(json(state), type);
    }

    /// Each of them is there as settings and as a file of that name.
    void settle(const Value& files) {
        // Holds files by value, since the listener can be called after settle has returned.
        const auto serve = [files](const platform::Notification& asked) {
            const auto* request = asked.body<tarvex::ContentRequestVO>();
            request->progress->finishProcess(platform::make<tarvex::DataJSON>(files[request->url]));
        };
        facade.addListener(tarvex::BaseNotifications::CONTENT_REQUEST,
                           platform::Callback<const platform::Notification&>::unowned(serve));
        // Each name links to itself, so the url asked for is also the key: "levels" gets
        // files["levels"].
        Value links;
        for (const auto& [name, file] : files.fields()) links.set(name, name);
        add<tarvex::AppProxy>().setConfig(Value::object({{"configs", links}}), {});
    }
    template <class Proxy>
    Proxy& add() {
        facade.model.reg<Proxy>();
        return *facade.model.get<Proxy>();
    }

    // Made before the constructor's body and destroyed after the destructor's, so both resets run
    // with it in place.
    test::QuietLog log;
    platform::Facade& facade = platform::Facade::instance();
};

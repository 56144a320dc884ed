/*
 * Runs the connection check against a faked network and a hand-driven clock, once per row of a
 * table. A round rebuilds the proxies, installs a probe handler that fails a chosen number of
 * times, sends two requests and moves time on by tenths of a second until an answer is heard. The
 * facade and the network hook outlive a round, so both are put back at the end.
 */
#include "tarvex/framework/data/loading/connection_check.h"

#include <doctest/doctest.h>

#include "platform/app/background.h"
#include "support/folder.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"

using namespace tarvex;
using platform::UrlLoader;

TEST_CASE("a connection check asks again after a pause, and all who ask meanwhile get one answer") {
    struct Row {
        const char* address;
        int failures;
        std::string_view answer;
        int probes, seconds;
    };
    const test::QuietLog quiet;
    auto& facade = platform::Facade::instance();
    for (const Row& row : {Row{"https://garden.invalid/", 0, ConnectionResult::EXISTS, 1, 0},
                           Row{"https://garden.invalid/", 1, ConnectionResult::EXISTS, 2, 3},
                           Row{"https://garden.invalid/", 99, ConnectionResult::LOST, 2, 3},
                           Row{"", 0, ConnectionResult::LOST, 0, 3}}) {
        CAPTURE(row.address);
        CAPTURE(row.failures);
        facade.reset();
        facade.model.reg<AppProxy>()->setConfig(
            platform::parseJson(R"({"values": {"ping": {"attempts": 1, "timeout": 3}}})"), {});
        facade.model.reg<ActiveProcessingProxy>();
        facade.model.reg<ContentProxy>();
        CheckConnectionCommand::defaultService = row.address;
        int probes = 0;
        UrlLoader::otherNetwork = [&](const platform::UrlRequest&) {
            UrlLoader::LateAnswer late;
            // Counts the probe first, then fails it while the count is within row.failures: with
            // 1, the first probe errs and the second succeeds.
            if (++probes <= row.failures) late.answer.error = "no way";
            return late;
        };

        std::vector<std::string> answers;
        const auto hear = [&](const platform::Body& answer) { answers.push_back(answer.value().asText()); };
        facade.addListener(BaseNotifications::CHECK_CONNECTION_RESULT,
                           platform::Callback<const platform::Notification&>::unowned(
                               [&](const platform::Notification& told) { hear(told.body()); }));
        for (int asker = 0; asker < 2; ++asker) {
            facade.send(BaseNotifications::CHECK_CONNECTION,
                        Progress::get(Progress::ReadyListener::unowned(
                            [&](const Result& result) { hear(result.data()); })));
        }
        int tenths = 0;
        // The bound of 100 turns, ten seconds on the faked clock, ends the wait when no answer
        // comes.
        for (; answers.empty() && tenths < 100; ++tenths) {
            platform::Background::finish();
            platform::Timers::advance(100);
        }
        // One answer comes from the broadcast and one through the Progress of each asker.
        CHECK(answers == std::vector<std::string>(3, std::string(row.answer)));
        CHECK(probes == row.probes);
        // Integer division drops the tenths: 30 to 39 turns count as 3 seconds, and an answer in
        // the first turn as 0.
        CHECK(tenths / 10 == row.seconds);
    }
    UrlLoader::otherNetwork = nullptr;
    CheckConnectionCommand::defaultService.clear();
    facade.reset();
}

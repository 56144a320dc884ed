/*
 * Sends the picture requests as notifications and counts the answers that reach the caller through
 * its Progress handle. The first test asks twice, before the content is there and after, and wants
 * one answer each time with the same object. The other two let a caller give up by failing its
 * handle: another waiter must still be served, and the command behind the request must still end.
 * The tests call settle before they count answers, so that pending work is done by then.
 */
#include <doctest/doctest.h>

#include "tarvex/framework/render/compositions/compositions_proxy.h"
#include "tarvex/framework/render/controller/definition_requests.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/framework/render/render_notifications.h"

using namespace tarvex;
using platform::make;

// Nothing in the game sends these: whoever builds on does.
TEST_CASE("who asks for a picture by notification is answered once, now or when it has come") {
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = true;
    const std::string kit = "kits/room.kit", picture = "bitmaps/cake.png", composition = "shelf.json";
    struct Row {
        std::string_view request;
        std::string link;
        bool loads;
    };
    // The last field tells whether the request loads the content itself. A listener only waits, so
    // its early answer has to come from a load that somebody else starts.
    for (const Row& row : {Row{RenderNotifications::ADD_DEFINITION_LISTENER, kit + "/ball", false},
                           Row{RenderNotifications::ADD_DEFINITION_LISTENER, kit, false},
                           Row{RenderNotifications::ADD_DEFINITION_LISTENER, picture, false},
                           Row{RenderNotifications::ADD_DEFINITION_LISTENER, composition, false},
                           Row{RenderNotifications::GET_COMPOSITION, composition, true},
                           Row{RenderNotifications::PREPARE_IMAGE, picture, true}}) {
        CAPTURE(row.request);
        CAPTURE(row.link);
        PictureGame game;
        game.writeKit("room", {{"ball", PictureGame::plain(60, 50)}});
        game.write(picture, platform::encodePng(PictureGame::plain(100, 50)));
        const std::string_view json =
            R"({"key": "shelf", "version": "1.1.2", "exemplars": {}, "frames": [{}]})";
        game.write(composition, {json.begin(), json.end()});

        const auto ask = [&row](Answers& answers) {
            const auto handle = Progress::get(answers.receiver());
            platform::Body body = make<AddDefinitionListenerVO>(row.link, handle);
            if (row.request == RenderNotifications::GET_COMPOSITION)
                body = make<GetCompositionVO>(row.link, handle);
            if (row.request == RenderNotifications::PREPARE_IMAGE)
                body = make<PrepareImageVO>(row.link, "", handle);
            platform::Facade::instance().send(row.request, body);
        };
        const auto early = make<Answers>(), late = make<Answers>();
        ask(*early);
        game.settle();
        CHECK(early->count == (row.loads ? 1 : 0));
        // Both the kit and the ball inside it arrive by loading the whole kit; the picture and the
        // composition are fetched by asking for a view.
        if (row.link.starts_with(kit)) {
            Render::loadContentToGPU(kit);
        } else {
            Render::getView(row.link);
        }
        game.settle();
        // For the requests that load by themselves this is still the first answer: loading the
        // content again must not bring a second one.
        CHECK(early->count == 1);
        CHECK_FALSE(early->last.empty());
        ask(*late);
        game.settle();
        CHECK(late->count == 1);
        CHECK(late->last.object<platform::Object>() == early->last.object<platform::Object>());
    }
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = false;
}

TEST_CASE("who waits for a picture gets it although another who waited has given up") {
    PictureGame game;
    game.write("bitmaps/cake.png", platform::encodePng(PictureGame::plain(100, 50)));
    const auto patient = make<Answers>();
    const auto handle = Progress::get();
    // Both wait for the same link, and the patient one is entered first. The other handle fails
    // before the picture is asked for, so the answer meets a waiter that has already ended.
    for (const auto& waiting : {Progress::get(patient->receiver()), handle}) {
        platform::Facade::instance().send(RenderNotifications::ADD_DEFINITION_LISTENER,
                                          make<AddDefinitionListenerVO>("bitmaps/cake.png", waiting));
    }
    handle->fail("Nobody waits any more.");
    Render::getView("bitmaps/cake.png");
    game.settle();
    CHECK(patient->count == 1);
}

TEST_CASE("a request ends although its caller has given up") {
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = true;
    PictureGame game;
    game.write("bitmaps/cake.png", platform::encodePng(PictureGame::plain(100, 50)));
    const auto handle = Progress::get();
    auto& facade = platform::Facade::instance();
    facade.send(RenderNotifications::PREPARE_IMAGE, make<PrepareImageVO>("bitmaps/cake.png", "", handle));
    // Without this check the zero at the end would also be reached by a request that never
    // started.
    CHECK(facade.control.running() > 0);
    handle->fail("Nobody waits any more.");
    game.settle();
    CHECK(facade.control.running() == 0);
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = false;
}

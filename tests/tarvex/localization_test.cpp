/*
 * Follows texts from a referrer, which lists the packs of each language, through the content store
 * into the localization proxy. The packs are put into the store beforehand under their links, so
 * most languages need no disk. A listener writes down each notification together with the text of
 * one key at that moment, which shows whether the new texts were already in force when the news
 * went out.
 */
#include <doctest/doctest.h>

#include "platform/app/background.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

using namespace tarvex;
using platform::Value;

namespace {

struct Fixture {
    Fixture() {
        facade.reset();
        auto& app = *facade.model.reg<AppProxy>();
        // Nothing is found under this address, so a pack that was not added by hand fails to load.
        app.setDirectoryLocation("file:///nowhere/");
        app.setPlatform("MOB");
        facade.model.reg<ContentProxy>();
        // Four situations: two packs in memory, one that a test adds later, one that never
        // arrives, and a language with an empty list.
        add("referrer.json",
            R"({"en": ["en1.json", "en2.json"], "de": ["de.json"], "fr": ["missing.json"], "it": []})");
        // "hello" stands in two sections; the first one is kept, so "again" must never be heard.
        add("en1.json", R"({"a": {"hello": "Hello"}, "b": {"bye": "Bye", "hello": "again"}})");
        add("en2.json", R"({"c": {"play": "Play"}})");
        // The proxy learns the referrer's link from this configuration, so both have to be in
        // place before a test registers it.
        app.setConfig(Value::object({{"configs", Value::object({{"localization", "referrer.json"}})}}), {});
        const auto note = platform::Callback<const platform::Notification&>::unowned(
            [this](const platform::Notification& notification) {
                heard += notification.name() + ":" + texts().getText("hello") + " ";
            });
        facade.addListener(TextCommands::LOCALIZATION_READY, note);
        facade.addListener(TextCommands::LANGUAGE_CHANGED, note);
    }
    // The listeners refer to this fixture, so the facade is reset while it still exists.
    ~Fixture() { facade.reset(); }

    void add(const std::string& link, std::string_view json) {
        facade.model.get<ContentProxy>()->addContent(
            link, platform::make<DataJSON>(platform::parseJson(json), link));
    }
    LocalizationProxy& texts() { return *facade.model.get<LocalizationProxy>(); }

    platform::Facade& facade = platform::Facade::instance();
    std::string heard;
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "texts come from all packs of the language, and a repeated key stops nothing") {
    // Registering is enough to load a language: no test line asks for English here.
    facade.model.reg<LocalizationProxy>();
    CHECK(heard == "localozationReady:Hello languageChanged:Hello ");
    CHECK(texts().getText("play") == "Play");
    CHECK(texts().getText("bye") == "Bye");
    CHECK(texts().getText("missing") == "");
    // hello, bye and play: the repeated key counts once and the sections are not keys.
    CHECK(texts().generateKeysList().size() == 3);
}

TEST_CASE_FIXTURE(Fixture, "a new language is in force when all its texts are there") {
    facade.model.reg<LocalizationProxy>();
    heard.clear();
    facade.model.get<ContentProxy>()->multiloading = true;
    texts().setLanguage("fr");  // read from the disk, and missing there
    // The language is named at once, but the old texts stay until the new ones have come.
    CHECK(texts().language() == "fr");
    CHECK(texts().getText("play") == "Play");
    // The English packs are in memory, so this takes effect immediately, while the French read is
    // still under way.
    texts().setLanguage("en");
    CHECK(heard == "languageChanged:Hello ");
    // The French answer comes late and without a pack. One more languageChanged goes out, but
    // language and texts remain English.
    platform::Background::finish();
    CHECK(heard == "languageChanged:Hello languageChanged:Hello ");
    CHECK(texts().language() == "en");

    heard.clear();
    add("de.json", R"({"a": {"hello": "Hallo"}})");
    texts().setLanguage("de");
    // An empty list and a language unknown to the referrer are both ignored: German stays and
    // nothing is announced.
    texts().setLanguage("it");
    texts().setLanguage("xx");
    CHECK(texts().language() == "de");
    CHECK(heard == "languageChanged:Hallo ");
}

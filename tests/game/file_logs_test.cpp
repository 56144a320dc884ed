// The logs on the device, and their way to the server.

#include <doctest/doctest.h>
#include <sys/resource.h>

#include <cstdlib>

#include "game/controller/shop/store_purchase.h"
#include "game/controller/support_mail.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/filelog/log_folder.h"
#include "game/game_notifications.h"
#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/app/packed_text.h"
#include "platform/app/url_loader.h"
#include "platform/services/device_services.h"
#include "platform/services/services.h"
#include "support/player.h"
#include "tarvex/utils/log.h"

using namespace game;
using platform::Files;
using platform::PackedTextFile;
using platform::Path;

namespace {

namespace fs = std::filesystem;

// 24 * 60 * 60 seconds, the unit in which the restarts below are told how long the player stays
// away.
constexpr int day = 86'400;

// The files come in whatever order the file system gives. A folder that is missing, or that is a
// file itself, yields an empty list, for the error code takes the place of an exception.
std::vector<Path> filesIn(const std::string& folder, std::string_view ending = "") {
    std::vector<Path> found;
    std::error_code none;
    for (const auto& file : fs::directory_iterator(Files::privateFolder() / folder, none)) {
        if (file.path().string().ends_with(ending)) found.push_back(file);
    }
    return found;
}

// Ends the work in the background first, and only then gives the game a second in which to act on
// its results.
void settle(Player& player) {
    platform::Background::finish();
    player.wait(1);
}

/// All that the server has got, unpacked.
std::string uploaded(Player& player) {
    settle(player);
    std::string text;
    // Nothing is removed here, so a second call in the same test returns the text of the earlier
    // archives again.
    for (const Path& archive : filesIn("practice/uploads")) {
        // The gzip tool judges each archive too, so a mistake that platform::gunzip shares with
        // the writer cannot hide.
        CHECK(std::system(("gzip -t '" + archive.string() + "'").c_str()) == 0);
        text += platform::gunzip(*Files::read(archive));
    }
    return text;
}

bool has(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

void fail(Player& player, const std::string& message) { player.facade.send("SaveErrorInLog", message); }

struct OnMobileData final : platform::DeviceServices {
    std::string uniqueId() override { return "phone"; }
    platform::DeviceDetails details() const override { return {}; }
    bool isOnWiFi() const override { return false; }
    void schedule(const platform::LocalNotification&) override {}
    void cancelAllNotifications() override {}
};

}  // namespace

TEST_CASE("a packed text is whole after each addition, whatever has become of its file") {
    Player player({.plays = false});
    const Path path = Files::privateFolder() / "text";
    const auto whole = [&] {
        return std::string(platform::textOf(platform::inflateRaw(*Files::read(path)).value()));
    };

    // Written through an object that is gone at once, so the next one has to go on with a file
    // that it did not begin.
    PackedTextFile(path).append("one ");
    PackedTextFile file(path);
    file.append("two ");
    file.append("two ");
    CHECK(whole() == "one two two ");

    // Three bytes are cut off behind the back of the object at work, and yet all of "one two two "
    // still stands before "three".
    fs::resize_file(path, fs::file_size(path) - 3);
    file.append("three");
    CHECK(whole() == "one two two three");

    // With the file gone a new one begins, and nothing of the earlier text comes back.
    fs::remove(path);
    file.append("three");
    CHECK(whole() == "three");

    // The disk is full.
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    // Four more bytes fit. The hard limit stays as it was, or the process could not raise the soft
    // one again.
    const rlimit full{fs::file_size(path) + 4, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool written = file.append(", and too much");
    // The limit holds for the whole process, so it is lifted before a check or anything else
    // writes to a file.
    setrlimit(RLIMIT_FSIZE, &room);
    CHECK(!written);
    // The refused text leaves no trace: this one follows "three" directly.
    file.append(", and too little");
    CHECK(whole() == "three, and too little");
    // The path is a file, so nothing can lie below it, and append answers false.
    CHECK(!PackedTextFile(path / "no folder").append("lost"));
}

TEST_CASE(
    "the errors of a killed run reach the server at the next start, and a flood of them is one archive") {
    Player player({.online = true});
    // A log of the day before that is no packed text. It must neither keep the others from the
    // server nor stay behind itself, as the last check shows.
    Files::replace(Files::privateFolder() / "logDir/2026_03_09_00_00_00_xxx",
                   platform::bytesOf("\xff damaged"));
    tarvex::log::info("before ", 1);
    for (int frame = 0; frame < 900; ++frame) {
        fail(player, "error " + std::to_string(frame));
        player.run(1);
    }
    platform::Background::finish();
    CHECK(filesIn("logDir", ".gz").size() == 1);

    player.outside.useSocket();
    player.killAndRestart(60);
    const std::string text = uploaded(player);
    // A log is named after the start of its run, and that name heads its text in the upload.
    CHECK(has(text, "\nFile = 2026_03_10_12_00_00_xxx  >>>"));
    CHECK(has(text, "INFO:,before ,1"));
    CHECK(has(text, "error 899"));
    CHECK(filesIn("logDir", ".gz").empty());
    CHECK(filesIn("logDir", "_xxx").empty());
}

TEST_CASE("old runs are deleted, but archives wait until their own upload has succeeded") {
    Player player;
    fail(player, "long ago");
    settle(player);
    player.restart(6 * day);
    CHECK(filesIn("logDir", "_xxx").empty());
    CHECK(filesIn("logDirSupport").size() == 2);
    fail(player, "lately");
    settle(player);

    player.outside.useServer();
    // Of an upload whose file is dated the 10th, the day of the first run, only the first form
    // field gets through, and so it fails. The archive of the later run passes unharmed. The
    // capture copies the former function before the new one takes its place.
    platform::UrlLoader::otherNetwork =
        [server = platform::UrlLoader::otherNetwork](platform::UrlRequest request) {
            if (!request.form.empty() && request.form[0].fileName.starts_with("2026_03_10"))
                request.form.resize(1);
            return server(request);
        };
    player.restart(day);
    CHECK(has(uploaded(player), "lately"));
    REQUIRE(filesIn("logDir", ".gz").size() == 1);
    CHECK(has(platform::gunzip(*Files::read(filesIn("logDir", ".gz")[0])), "long ago"));
}

TEST_CASE("an archive waits for Wi-Fi") {
    Player player({.online = true});
    auto& device = platform::Services::instance().device;
    // The former device is kept, so that Wi-Fi can come back before the restart.
    const auto atHome = std::exchange(device, std::make_shared<OnMobileData>());
    contactSupport();
    settle(player);
    CHECK(uploaded(player).empty());
    device = atHome;
    player.restart();
    CHECK(has(uploaded(player), "\nevent:1 "));
}

TEST_CASE("an archive that could not be read goes with the next upload of the same run") {
    Player player({.online = true});
    const auto logs = platform::make<LogFolder>(LogFolder::Kind{"trial", 1000 * day, "", "upload.php"});
    const Path archive = Files::privateFolder() / "trial/2026.gz";
    // A folder with the name of an archive is found like one, but cannot be read as a file.
    fs::create_directory(archive);
    logs->upload();
    CHECK(uploaded(player).empty());
    fs::remove(archive);
    Files::replace(archive, platform::gzip("late", 0));
    // The same LogFolder object is asked again, so its failure must not have made it give up the
    // name.
    logs->upload();
    CHECK(uploaded(player) == "late");
}

TEST_CASE("the game goes on when its logs cannot be written") {
    Player player({.online = true});
    // Unlike missing rights, a file in the folder's place stops every user.
    for (const char* folder : {"logDir", "logDirSupport"}) {
        fs::remove_all(Files::privateFolder() / folder);
        Files::replace(Files::privateFolder() / folder, platform::bytesOf("in the way"));
    }
    // The second run starts with the obstacles already in place.
    for (int run = 0; run < 2; ++run) {
        fail(player, "unheard");
        contactSupport();
        CHECK(uploaded(player).empty());
        player.state().coins += 1;
        player.restart();
    }
    // One coin for each of the two runs on top of 100: the state is saved though the logs are not.
    CHECK(player.state().coins == 102);
    CHECK(platform::textOf(*Files::read(Files::privateFolder() / "logDir")) == "in the way");
}

TEST_CASE("the support gets the player's history, and no log holds a secret") {
    Player player({.level = 5, .connected = true});
    player.outside.agrees = true;
    buyInStore(player.proxy<ShopProxy>().bankDefault().getItemByAlias("bank;zq_bank_group_2"), TagPlace::BANK,
               TagCurrency::PACK, {});
    player.waitUntil([&] { return player.state().coins >= 200; });
    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
    player.wait(1);
    const std::string key = player.proxy<PlayerProxy>().authKey();
    const std::string token = player.outside.received("paymentMobile").at(0).text("token");

    contactSupport();
    const std::string history = uploaded(player);
    CHECK(has(history, "\nevent:1   Request"));
    CHECK(has(history, "LOG MobilePaymentCommand"));
    CHECK(has(history, "\"deviceModel\""));
    CHECK(filesIn("logDirSupport", ".gz").empty());
    CHECK(filesIn("logDirSupport").size() == 1);

    fail(player, "the end");
    // The log of the present run has not been sent, so it is read from the disk.
    const std::string all = history + PackedTextFile::read(filesIn("logDir", "_xxx").at(0)) +
                            player.outside.file("analytics.log") + player.outside.file("attribution.log");
    for (const std::string& secret : {key, token}) {
        // Shows what leads up to the secret. Found at 1000, the excerpt runs from 800 to 999;
        // found at 50, it starts at 0 instead of wrapping below zero. When nothing is found, min
        // turns npos into the size.
        INFO(all.substr(std::max<std::size_t>(std::min(all.find(secret), all.size()), 200) - 200, 200));
        CHECK(!has(all, secret));
    }
}

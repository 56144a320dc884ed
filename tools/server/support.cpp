#include <algorithm>

#include "platform/app/codec.h"
#include "server/feature.h"

namespace practice {

namespace {

constexpr int keptUploads = 20;
constexpr std::uintmax_t mostOfAllUploads = std::uintmax_t{32} << 20;
constexpr int thanksInCoins = 5;

const platform::FormField* field(const Message& message, std::string_view name) {
    const auto found = std::ranges::find(message.form, name, &platform::FormField::name);
    return found == message.form.end() ? nullptr : &*found;
}

platform::Path uploadAt(const Call& call, int place) {
    return call.folder() / "uploads" / (std::to_string(place) + ".gz");
}

/// The oldest go until all are within the limit.
void makeRoom(const Call& call, int newest, std::uintmax_t size) {
    for (int age = 1; age < keptUploads; ++age) {
        const platform::Path older = uploadAt(call, (newest - 1 - age + keptUploads) % keptUploads + 1);
        std::error_code missing;
        const std::uintmax_t itsSize = std::filesystem::file_size(older, missing);
        if (!missing && (size += itsSize) > mostOfAllUploads) platform::Files::remove(older);
    }
}

/// Under a name of our own, in the place of the oldest.
Response keepUpload(Call& call, const Message& message) {
    const auto* file = field(message, "file");
    const auto* key = field(message, "key");
    if (!file || !key || key->value != platform::md5(platform::bytesOf(file->fileName)))
        return {400, toJson(refusal(Error::postDataRequired))};

    const int place = std::clamp(call.kept().integer("lastUpload"), 0, keptUploads) % keptUploads + 1;
    call.kept().set("lastUpload", place);
    makeRoom(call, place, file->value.size());
    return {platform::Files::replace(uploadAt(call, place), platform::bytesOf(file->value)) ? 200 : 500,
            "{}"};
}

Response keepSupportUpload(Call& call, const Message& message) {
    const Response response = keepUpload(call, message);
    if (response.status == 200 && !call.kept().has("gift")) call.kept().set("gift", "due");
    return response;
}

/// The game takes whatever is listed, every time: so the gift is listed once, and again only for a retry.
Value supportInfoReward(Call& call) {
    const std::string gift = call.kept().text("gift");
    if (gift == "due" || (gift == "listed" && call.isRetry)) {
        call.kept().set("gift", "listed");
        return Value::list({Value::object({{"type", "coins"}, {"count", thanksInCoins}})});
    }
    if (gift == "listed") call.kept().set("gift", "given");
    return Value::list();
}

}  // namespace

/// Takes the game's logs, and thanks the player for the first that he sends.
Feature support() {
    return {.name = "support",
            .requests = {{.name = "supportInfoReward",
                          .answer = supportInfoReward,
                          .path = "support/inforeward"}},
            .addresses = {{"logs/upload.php", keepUpload}, {"logs/upload_sup.php", keepSupportUpload}}};
}

}  // namespace practice

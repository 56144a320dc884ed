/*
 * Turns the picture links of profiles into round textures and hands them to the player and his
 * friends. makeAvatars first loads the stranger's picture, and its callback then serves whoever
 * still lacks a fitting definition. A new definition starts with the stranger's bitmap under the
 * person's link as its name, and a second load later puts the real picture under that same name.
 * The link thus ties together the texture, the definition and the test in needsAvatar.
 */
#include "game/dataBase/friends/avatars.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/player/player_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/sample.h"

namespace game {

using platform::Bitmap;
using platform::Ref;
using tarvex::DataIMAGE;

namespace {

constexpr const char* stranger = "bitmaps/demoAvatar.png";

platform::Model& model() { return platform::Facade::instance().model; }

/// The mean of the pixels that one of the avatar's stands for, on paper.
std::array<double, 3> colourAt(const Bitmap& picture, int x, int y) {
    constexpr std::array paper{255.0, 250.0, 240.0};
    const int left = x * picture.width / AVATAR_SIZE, top = y * picture.height / AVATAR_SIZE;
    // A picture smaller than the avatar would give empty blocks: at width 50, x = 2 has left 1 and
    // also 3 * 50 / 100 = 1 on the right. At least one pixel is taken, so the count stays above 0.
    const int right = std::max(left + 1, (x + 1) * picture.width / AVATAR_SIZE);
    const int bottom = std::max(top + 1, (y + 1) * picture.height / AVATAR_SIZE);
    std::array<double, 4> sum{};
    for (int row = top; row < bottom; ++row) {
        for (int column = left; column < right; ++column) {
            for (std::size_t i = 0; i < 4; ++i) sum[i] += picture.at(column, row) >> (8 * i) & 0xff;
        }
    }
    // Filling up with paper by the missing alpha suits colours already multiplied by theirs: a
    // wholly clear block sums to 0 and gives plain paper, 255, 250, 240.
    const double count = (right - left) * (bottom - top), clear = 1 - sum[3] / count / 255;
    return {sum[0] / count + paper[0] * clear, sum[1] / count + paper[1] * clear,
            sum[2] / count + paper[2] * clear};
}

/// The cache keeps only the small picture. Null when the file has not come, or is no picture.
DataIMAGE::Picture takeAvatar(const tarvex::Result& file) {
    auto* loaded = file.data().object<DataIMAGE>();
    if (!loaded || loaded->state() != DataIMAGE::STATE_FULL || !loaded->image) return nullptr;
    const Bitmap& picture = *loaded->image;
    // The cut picture replaces the loaded one in the data itself, so the same data may come back
    // here already cut. Its size and clear corner tell it; a second cut would mix paper into the
    // soft edge.
    const bool isCut = picture.width == AVATAR_SIZE && picture.height == AVATAR_SIZE && picture.at(0, 0) == 0;
    if (!isCut) loaded->image = std::make_shared<const Bitmap>(cutAvatar(picture));
    return loaded->image;
}

/// Links come from outside. They may lead to the web or to one of the birds' portraits, and to no other file.
bool mayBeLoaded(std::string_view link) {
    constexpr std::string_view portraits = "bitmaps/friends/";
    if (link.starts_with("https://") || link.starts_with("http://")) return true;
    return link.starts_with(portraits) && link.find_first_of("/:", portraits.size()) == link.npos;
}

std::string_view pictureOf(const IUser& person) {
    return mayBeLoaded(person.avatar()) ? std::string_view(person.avatar()) : stranger;
}

/// The texture goes by the picture's link: who share a picture share it.
Ref<tarvex::ViewDefinition> makeAvatar(const IUser& person, const DataIMAGE::Picture& placeholder) {
    const std::string name(pictureOf(person));
    auto* textures = model().get<tarvex::TexturesProxy>();
    // The stranger's definition is shared once it exists. For another link a new definition is
    // made and the picture is requested again.
    if (auto known = textures->getDefinition(name); known && name == stranger) return known;

    const auto definition = platform::make<tarvex::ImageDefinition>();
    definition->setConfig(textures->addKeptBitmap({placeholder}, name));
    textures->addDefinition(definition, name);
    if (name == stranger) return definition;
    const auto show = [textures, name](const tarvex::Result& file) {
        // Without a usable picture nothing is replaced, and the placeholder stays under this name.
        if (const auto picture = takeAvatar(file)) textures->addKeptBitmap({picture}, name);
    };
    tarvex::Sample::requestContent(name, {textures, show}, {}, &platform::classOf<DataIMAGE>(), false);
    return definition;
}

/// He has none yet, or his profile has come later than that, or has changed.
template <class Person>
bool needsAvatar(const Person& one) {
    return !one.avatarDef() || one.avatarDef()->urn != pictureOf(one);
}

}  // namespace

void makeAvatars() {
    auto* friends = model().get<FriendsProxy>();
    auto* player = model().get<PlayerProxy>();
    if (!player || !model().has<tarvex::TexturesProxy>()) return;
    // The list is built anew at each call, because friends may be added, changed or served between
    // the request and its answer.
    const auto withoutAvatar = [friends] {
        return friends->generateFriendsListForRequest(needsAvatar<FriendData>);
    };
    if (!needsAvatar(*player) && withoutAvatar().empty()) return;

    const auto makeAll = [friends, withoutAvatar](const tarvex::Result& file) {
        const auto placeholder = takeAvatar(file);
        auto* he = model().get<PlayerProxy>();
        // Without the placeholder nobody is given a definition, so they still count as lacking one
        // at the next call.
        if (!placeholder || !he) return;
        for (const auto& one : withoutAvatar()) one->setAvatarDef(makeAvatar(*one, placeholder).get());
        if (needsAvatar(*he)) he->setAvatarDef(makeAvatar(*he, placeholder).get());
    };
    tarvex::Sample::requestContent(stranger, {friends, makeAll});
}

Bitmap cutAvatar(const Bitmap& picture) {
    constexpr double radius = AVATAR_SIZE / 2.0;
    Bitmap avatar(AVATAR_SIZE, AVATAR_SIZE);
    for (int y = 0; y < AVATAR_SIZE; ++y) {
        for (int x = 0; x < AVATAR_SIZE; ++x) {
            // The share of the pixel within the disc, fading over the last pixel of the radius. At
            // x = 0, y = 50 the distance is about 49.5, the share 0.497 and the alpha 127.
            const double inside =
                std::clamp(radius - std::hypot(x + 0.5 - radius, y + 0.5 - radius), 0.0, 1.0);
            const auto [red, green, blue] = colourAt(picture, x, y);
            const auto faded = [inside](double part) {
                return static_cast<int>(std::min(part, 255.0) * inside + 0.5);
            };
            avatar.row(y)[x] = Bitmap::pixel(faded(red), faded(green), faded(blue), faded(255));
        }
    }
    return avatar;
}

}  // namespace game

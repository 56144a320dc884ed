/*
 * Finds the link of a product's icon in an ordered table, loads it and puts it into a container. A
 * request lives in an observer that holds itself until the answer comes, so the caller need keep
 * nothing. The answer adds the icon, then ends the progress, then starts the motion if the product
 * is a booster. A caller's special case is asked before the table, and goods that neither knows
 * raise an error before any loading starts.
 */
#include "game/views/widgets/product_icon.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "game/callers.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/views/widgets/picture.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/image.h"
#include "tarvex/utils/components/tween_component.h"

namespace game {

using platform::Ref;
using tarvex::Composition2D;
using tarvex::TweenComponent;

namespace {

constexpr std::string_view COINS_01 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_01$coins_01";
constexpr std::string_view COINS_02 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_02$coins_02";
constexpr std::string_view COINS_03 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_03$coins_03";
constexpr std::string_view COINS_04 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_04$coins_04";
constexpr std::string_view COINS_05 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_05$coins_05";
constexpr std::string_view COINS_06 = "kits/Windows_front_panel.kit/kit$ui$intefaces$coins$coins_06$coins_06";
constexpr std::string_view CHICK = "kits/Windows_front_panel.kit/kit$ui$intefaces$pictures$mc_chick_small";
constexpr std::string_view FROG = "compositions/boosters/spiral/spiral_bubble.json";
constexpr std::string_view FIREBALL = "compositions/boosters/fireball/fireball_icon.json";
constexpr std::string_view PANDA = "compositions/boosters/super_sharing/super_sharing_icon.json";
constexpr std::string_view SNOWBALL = "compositions/boosters/snowball/booster_icon.json";
constexpr std::string_view PENGUIN = "compositions/boosters/add_moves/add_moves_anim.json";
constexpr std::string_view SURPRISE = "compositions/boosters/surprise/surprise_ico.json";
constexpr std::string_view HEART_UNLIM =
    "kits/Windows_front_panel.kit/kit$ui$intefaces$pictures$mc_heart_small";
constexpr std::string_view HEART = "kits/Windows_front_panel.kit/kit$ui$intefaces$new$heartLight";
constexpr std::string_view FORTUNE_SPIN = "kits/Windows_front_panel.kit/kit$ui$intefaces$items$fortune_wheel";
constexpr std::string_view FEATHERS_ICON =
    "kits/Windows_front_panel.kit/kit$ui$intefaces$new$feathers$feather_w";
constexpr std::string_view BALLOON = "kits/Windows_front_panel.kit/kit$ui$intefaces$new$moon_balloon$mcO2";
constexpr std::string_view INFINITY_BALLOON =
    "kits/Windows_front_panel.kit/kit$ui$intefaces$new$moon_balloon$mcO2I";
constexpr std::string_view DISCOUNT =
    "kits/Windows_front_panel.kit/kit$ui$intefaces$window_discount$parts$discount_art";

// The texts are views, so they must point to constants that outlive the table.
struct Icon {
    std::string_view type;
    std::string_view alias;  // any when empty
    int most;                // the highest count that it shows
    std::string_view link;
};

// As `most` it sets no limit, since no int is greater.
constexpr int anyCount = std::numeric_limits<int>::max();

/// The first row that fits counts.
constexpr Icon icons[] = {
    {"soft", "gold", 1, COINS_01},
    {"soft", "gold", 2, COINS_02},
    {"soft", "gold", 5, COINS_03},
    {"soft", "gold", 10, COINS_04},
    {"soft", "gold", 50, COINS_05},
    {"soft", "gold", anyCount, COINS_06},
    {"soft", "chicks", anyCount, CHICK},
    {"booster", BoosterAlias::FROG, anyCount, FROG},
    {"booster", BoosterAlias::TURTLE, anyCount, FIREBALL},
    {"booster", BoosterAlias::PANDA, anyCount, PANDA},
    {"booster", BoosterAlias::HEDGEHOG, anyCount, SNOWBALL},
    {"booster", BoosterAlias::PENGUIN, anyCount, PENGUIN},
    {"booster", BoosterAlias::FAIRY, anyCount, SURPRISE},
    {"fullLifeProduct", "", anyCount, HEART},
    {"fortune", "", anyCount, FORTUNE_SPIN},
    {"fullBalloonsProduct", "", anyCount, BALLOON},
    {"infinityBalloons", "", anyCount, INFINITY_BALLOON},
    {"feathers", "", anyCount, FEATHERS_ICON},
    {"discount", "", anyCount, DISCOUNT},
    {"infinityLife", "", anyCount, HEART_UNLIM},
    // Goods without a picture of their own show the heart.
    {"soft", "", anyCount, HEART_UNLIM},
    {"booster", "", anyCount, HEART_UNLIM},
};

// The icons of the boosters are not quite at rest. Frames count from 0, times in seconds.

void animateFireball(Composition2D& icon) {
    // Glows between 0.7 and full, one second each way; the first value is set before the loop so
    // that it starts without a jump.
    icon.child<tarvex::Image2D>("fireball_2")
        .addComponent<TweenComponent>()
        .value("alpha", 0.7)
        .loopStart()
        .to(1, {{"alpha", 1}})
        .to(1, {{"alpha", 0.7}})
        .play();
    // Turns orange over one second and back to the picture's own colours over the next, as a white
    // tint changes nothing.
    icon.child<tarvex::Image2D>("fireball_1")
        .addComponent<TweenComponent>()
        .tint(1, 0xFF6600)
        .tint(1, 0xFFFFFF)
        .play();
    // The colour is set once, ahead of `loopStart`; only the fading in and out is repeated.
    icon.child<tarvex::Image2D>("light")
        .addComponent<TweenComponent>()
        .value("color", 0xFF6600)
        .value("alpha", 0)
        .loopStart()
        .to(1, {{"alpha", 1}})
        .to(1, {{"alpha", 0}})
        .play();
}

void animate(Composition2D& icon, const std::string& alias) {
    // The fireball's scripts sit on its parts, so it leaves before a script is added to the icon
    // itself.
    if (alias == BoosterAlias::TURTLE) return animateFireball(icon);
    auto& script = icon.addComponent<TweenComponent>();
    if (alias == BoosterAlias::FAIRY) {
        script.value("currentFrame", 0);
        // Three stretches, each after a rest of 3 seconds: 0 to 9, 9 to 19 and 19 to 29. One round
        // takes 3 * 3.4 = 10.2 seconds.
        for (const int frame : {9, 19, 29})
            script.delay(3).to(0.4, {{"currentFrame", frame}}).easing(platform::ease::linear);
    } else if (alias == BoosterAlias::PANDA) {
        // One full turn in radians, so the arrows end as they began.
        script.chain("arrows_s").delay(5).to(3, {{"rotation", 2 * std::numbers::pi}});
    } else if (alias == BoosterAlias::FROG) {
        // The sequence is stopped first, so that its own playing does not move `currentFrame`
        // against the tween.
        script.chain("spiral_bubble_sequence")
            .call("stop")
            .delay(5)
            .to(1, {{"currentFrame", 18}})
            .easing(platform::ease::linear);
    } else if (alias == BoosterAlias::HEDGEHOG) {
        // It rests on frame 60, jumps to 0 after 5 seconds and runs back to 60 in 3, which is 20
        // frames a second.
        script.value("currentFrame", 60)
            .delay(5)
            .value("currentFrame", 0)
            .to(3, {{"currentFrame", 60}})
            .easing(platform::ease::linear);
    } else if (alias == BoosterAlias::PENGUIN) {
        // No tween of frames here: after 6 seconds the clip is set to its start and plays by
        // itself.
        script.delay(6).value("currentFrame", 0).value("fps", 18).value("playing", true);
    }
    script.play();
}

// A composition is asked for its exemplars as well as its children, so the name is free among
// both. With "icon" and "icon1" taken the result is "icon11".
std::string freeName(const platform::Container& container) {
    const auto* composition = dynamic_cast<const Composition2D*>(&container);
    std::string name(ProductIcon::ICON_DEFAULT_NAME);
    while (container.getChildByName(name) || (composition && composition->getExemplarByName(name)))
        name += "1";
    return name;
}

/// An icon on its way.
class LoadIconObserver final : public platform::Object {
public:
    Ref<IProduct> product;
    Ref<platform::Container> container;
    Ref<tarvex::Progress> progress;
    // A copy, because the caller's precept may be gone when the answer comes.
    std::optional<ViewPrecept> precept;
    Ref<LoadIconObserver> self;  // held until the answer comes

    void onReady(const tarvex::Result& result) {
        // Taking `self` into a local ends the circle of the object holding itself, yet keeps it
        // alive until this method returns.
        const Ref<LoadIconObserver> held = std::exchange(self, nullptr);
        // A container disposed of meanwhile gets no view; the case then runs on like a failed
        // load.
        const Ref<platform::DisplayObject> icon = container->alive() ? viewFrom(result) : nullptr;
        if (icon) add(*icon);
        // Ended after the icon is added, so whoever waits for it finds the icon in place.
        endHandle(progress, icon ? platform::Body(container) : platform::Body());
        // A null icon casts to null, so a failed load is not animated either.
        auto* composition = dynamic_cast<Composition2D*>(icon.get());
        if (composition && product && product->type() == ItemProduct::TYPE)
            animate(*composition, product->alias());
    }

private:
    void add(platform::DisplayObject& icon) {
        // The scale replaces the icon's own, while offset and rotation are added to it: an icon at
        // x 5 with an `xOffset` of 10 comes to 15.
        if (precept) {
            icon.setScaleX(precept->scaleX);
            icon.setScaleY(precept->scaleY);
            icon.setPosition({icon.x() + precept->xOffset, icon.y() + precept->yOffset});
            icon.setRotation(icon.rotation() + precept->rotationOffset);
        }
        // Named before it is added, so the search for a free name cannot meet the icon itself.
        icon.setName(freeName(*container));
        container->addChild(&icon);
    }
};

}  // namespace

std::string ProductIcon::getIconLink(const IProduct* product, const SpecialCase& specCase) {
    if (specCase) {
        // An empty link means that the special case has nothing to say, and the table decides.
        if (std::string link = specCase(product); !link.empty()) return link;
    }
    const std::string type = product ? product->type() : std::string();
    const std::string alias = product ? product->alias() : std::string();
    // Order matters: 7 of gold passes the rows for 1, 2 and 5 and stops at 10, so it shows
    // `COINS_04`. The rows with an empty alias at the end catch the soft goods and boosters not
    // named above them. A null product has an empty type, which fits no row, so its count is not
    // read and the error below follows.
    const auto* found = std::ranges::find_if(icons, [&](const Icon& icon) {
        return icon.type == type && (icon.alias.empty() || icon.alias == alias) &&
               product->count() <= icon.most;
    });
    if (found == std::end(icons)) {
        throw platform::ThrowError("Для продукта с типом \"" + type + "\" и идентификатором \"" + alias +
                                   "\" не предусмотрена иконка.");
    }
    return std::string(found->link);
}

void ProductIcon::getIcon(const Ref<IProduct>& product, const Ref<platform::Container>& container,
                          const Ref<tarvex::Progress>& progress, const SpecialCase& specCase,
                          const ViewPrecept* precept) {
    if (!container) throw platform::ThrowError("Параметр container не может быть null!");
    // May throw, and then `progress` is left as it was; the error reaches the caller directly.
    const std::string link = getIconLink(product.get(), specCase);
    const auto loading = platform::make<LoadIconObserver>();
    loading->product = product;
    loading->container = container;
    loading->progress = progress;
    if (precept) loading->precept = *precept;
    // Set before the request: if the answer came within `getView`, a `self` set afterwards would
    // not be let go.
    loading->self = loading;
    tarvex::Render::getView(link, {loading.get(), &LoadIconObserver::onReady});
}

Products ProductIcon::parseRewardProducts(const platform::Value& rewards) { return readRewards(rewards); }

}  // namespace game

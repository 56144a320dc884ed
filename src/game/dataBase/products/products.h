#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/object.h"
#include "platform/core/value.h"

namespace game {

/// A good and how much of it: what is bought, won or given.
class IProduct {
public:
    virtual ~IProduct() = default;
    virtual std::string type() const = 0;
    /// Tells goods of one type apart.
    virtual const std::string& alias() const = 0;
    virtual int count() const = 0;

    /// `product.is<CoinsProduct>()`; the type alone does not tell coins from chicks.
    template <class Kind>
    bool is() const {
        return dynamic_cast<const Kind*>(this) != nullptr;
    }
};

using Products = std::vector<platform::Ref<IProduct>>;

/// The ways of all goods; `Kind` is the good itself and names its TYPE and, when it has only one, its ALIAS.
template <class Kind>
class Product : public platform::Object, public IProduct {
public:
    explicit Product(int count = 0, std::string alias = {}) : alias_(std::move(alias)), count_(count) {
        if constexpr (requires { Kind::ALIAS; }) alias_ = Kind::ALIAS;
    }
    std::string type() const override { return std::string(Kind::TYPE); }
    const std::string& alias() const override { return alias_; }
    int count() const override { return count_; }

private:
    std::string alias_;
    int count_;
};

struct CoinsProduct final : Product<CoinsProduct> {
    static constexpr std::string_view TYPE = "soft", ALIAS = "gold";
    using Product::Product;
};
/// Of the moon. They share the type of the coins: look at the alias.
struct ChicksProduct final : Product<ChicksProduct> {
    static constexpr std::string_view TYPE = "soft", ALIAS = "chicks";
    using Product::Product;
};
struct FeathersProduct final : Product<FeathersProduct> {
    static constexpr std::string_view TYPE = "feathers", ALIAS = "feathers";
    using Product::Product;
};
/// Boosters of one kind, by the booster's alias.
struct ItemProduct final : Product<ItemProduct> {
    static constexpr std::string_view TYPE = "booster";
    using Product::Product;
};
/// Unlimited lives, in minutes.
struct InfinityLifeProduct final : Product<InfinityLifeProduct> {
    static constexpr std::string_view TYPE = "infinityLife";
    using Product::Product;
};
/// Unlimited balloons, in minutes.
struct InfinityBalloonsProduct final : Product<InfinityBalloonsProduct> {
    static constexpr std::string_view TYPE = "infinityBalloons";
    using Product::Product;
};
struct FullLifeProduct final : Product<FullLifeProduct> {
    static constexpr std::string_view TYPE = "fullLifeProduct";
    using Product::Product;
};
struct FullBalloonsProduct final : Product<FullBalloonsProduct> {
    static constexpr std::string_view TYPE = "fullBalloonsProduct";
    using Product::Product;
};
/// Spins of the wheel of fortune.
struct FortuneProduct final : Product<FortuneProduct> {
    static constexpr std::string_view TYPE = "fortune";
    using Product::Product;
};
/// A discount in the bank, in seconds.
struct DiscountProduct final : Product<DiscountProduct> {
    static constexpr std::string_view TYPE = "discount", ALIAS = "discount";
    using Product::Product;
};

/// A reward as servers and data files write it: {"type": "coins", "count": 5}. With `ownNames` the products'
/// own type names count, too. Null for a type that names no product.
platform::Ref<IProduct> readReward(const platform::Value& reward, bool ownNames = false);
/// A list of them, in its order; with `accepted`, only those of these reward types.
Products readRewards(const platform::Value& rewards, std::initializer_list<std::string_view> accepted = {});

}  // namespace game

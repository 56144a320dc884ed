#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace platform {

class Object;
template <class T>
class Ref;
template <class T, class... Args>
Ref<T> make(Args&&... args);

/// What the game knows of a class at run time. Two classes are the same when their records have one address.
struct Class {
    std::string_view fullName;  // "game::OpenMapVO"
    std::string_view name;      // "OpenMapVO"
    /// Makes an instance without arguments; null where the class needs some.
    Ref<Object> (*create)();
    mutable std::int64_t living = 0;

    Class(std::string_view full, Ref<Object> (*creator)());
    Class(const Class&) = delete;
    Class& operator=(const Class&) = delete;
    bool operator==(const Class& other) const { return this == &other; }
};

/// How many objects live, by class: the test that a reload or a level reset leaves nothing behind.
struct LivingCount {
    std::string_view name;
    std::int64_t count;
    bool operator==(const LivingCount&) const = default;
};
std::vector<LivingCount> livingObjects();

/// The class of this name ("OpenMapVO"), among all that the program's code asks for; null when there is none.
const Class* findClass(std::string_view name);

template <class T>
const Class& classOf();

namespace detail {

template <class T>
constexpr std::string_view typeName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    return text.substr(0, text.find_first_of(";]"));
}

/// Tells the constructor of `Object` which class is being made.
class Making {
public:
    explicit Making(const Class& made) : former_(current) { current = &made; }
    ~Making() { current = former_; }
    Making(const Making&) = delete;
    Making& operator=(const Making&) = delete;
    static const Class* current;

private:
    const Class* former_;
};

template <class T>
constexpr Ref<Object> (*creator())() {
    if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T> &&
                  std::is_base_of_v<Object, T>) {
        return [] { return Ref<Object>(make<T>()); };
    } else {
        return nullptr;
    }
}

/// Makes the record before the program's first line runs, so that data can name a class that is yet unused.
template <class T>
inline const bool isListed = (classOf<T>(), true);

}  // namespace detail

template <class T>
const Class& classOf() {
    static const Class record(detail::typeName<T>(), detail::creator<T>());
    static_cast<void>(&detail::isListed<T>);
    return record;
}

}  // namespace platform

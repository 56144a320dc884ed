#pragma once

// Every test includes doctest by way of this file: the folder of the tests is searched first.
#include_next <doctest/doctest.h>

#include <ranges>
#include <string>

namespace doctest {

/// CHECK(text == doctest::Contains("words")) shows the text in which it did not find them.
inline bool operator==(const std::string& text, const Contains& words) {
    return words.checkWith(text.c_str());
}

/// A table's row is captured by its name, not by the address of that.
template <>
struct StringMaker<const char*> {
    static String convert(const char* text) { return text ? text : "(null)"; }
};

// What a failing test would otherwise show as {?}: lists, loose data, and places on the screen.

template <class T>
concept Loose = requires(const T& value) { toJson(value); };
template <class T>
concept Listed = std::ranges::range<const T> && !detail::has_insertion_operator<T>::value && !Loose<T>;
template <class T>
concept Placed = requires(const T& place) { place.x + place.y; };

template <Listed T>
struct StringMaker<T> {
    static String convert(const T& list) {
        String text = "{";
        for (const auto& item : list) text += (text.size() > 1 ? ", " : "") + toString(item);
        return text + "}";
    }
};

template <Loose T>
struct StringMaker<T> {
    static String convert(const T& value) { return toJson(value).c_str(); }
};

template <Placed T>
struct StringMaker<T> {
    static String convert(const T& place) {
        String text = "x " + toString(place.x) + ", y " + toString(place.y);
        if constexpr (requires { place.width; })
            text += ", width " + toString(place.width) + ", height " + toString(place.height);
        return text;
    }
};

}  // namespace doctest

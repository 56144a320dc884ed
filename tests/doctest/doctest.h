#pragma once

// Every test includes doctest by way of this file: the folder of the tests is searched first.
#include_next <doctest/doctest.h>

/// A table's row is captured by its name, not by the address of that.
template <>
struct doctest::StringMaker<const char*> {
    static String convert(const char* text) { return text ? text : "(null)"; }
};

/*
 * Hands its one argument, parsed as JSON, to play, and prints an exception's text.
 */
#include <cstdio>

#include "plug/plug.h"

int main(int count, char** words) {
    if (count != 2) return 1;
    try {
        play(platform::parseJson(words[1]));
        return 0;
    } catch (const std::exception& error) {
        std::puts(error.what());
        std::fflush(stdout);
        return 1;
    }
}

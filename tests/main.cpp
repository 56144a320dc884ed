#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

#ifdef __SANITIZE_ADDRESS__
// Leaks of the graphics driver keep their names, and are told apart from ours.
extern "C" int dlclose(void*) { return 0; }
#endif

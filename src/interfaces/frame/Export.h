#pragma once

// Marks what a shared library of our own offers to the others; everything else stays hidden.
#ifdef _WIN32
#define TELQUIN_API // the build exports all symbols of such a library
#else
#define TELQUIN_API __attribute__((visibility("default")))
#endif

#pragma once

// The one rounding of the program: fifteen significant digits first, then to that many decimals,
// halves away from zero.
double RoundTo(int decimals, double value);

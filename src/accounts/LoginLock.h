#pragma once

// Five wrong passwords lock offline logins for five minutes. Tries and lock are stored at once, and the time
// is taken from the machine's running, so that neither a new start of the program nor another clock helps.
namespace LoginLock {

int TriesLeft(); // 0 while locked
int SecondsLeft();
void WrongPassword();
void Reset(); // after a right password

} // namespace LoginLock

#pragma once

// Whether this thread may go on waiting for an answer; whoever waits asks it again and again. On the main thread the
// progress window is there after two seconds, with 取消: who clicks it waits for nothing more until his next click.
// Any other thread waits until it is asked to end.
bool MayWait();

// For a click that doesn't need the answer, given up or not: it goes on, and may ask the user again.
void GoOnWithoutAnswer();

// Between a request and the question what became of it. The windows stay alive, but nobody can do anything in them.
void Pause(int milliseconds);

// The user's wish to stop a long command. A command looks at it where it can stop without harm.
#pragma once

void ABORT_request() noexcept; // a signal handler may call it
bool ABORT_is_requested();     // false while a lock is set: the command has to end first
void ABORT_clear();
void ABORT_stop_if_asked(); // raises 210; the request is settled with that
int ABORT_ask_lock();
void ABORT_set_lock(int);

#pragma once

#include <sys/types.h>

// Runs the servers of a ./play, which prints their address and becomes the client: the parent of this process. They end
// with him, and when they crash they begin anew with all accounts. Gives the program's result.
int Accompany(pid_t client);

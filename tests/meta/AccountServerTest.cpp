#include "meta/server/AccountServer.h"

#include "engine/TestWorld.h"

namespace {}

#include "meta/TestMetaConnection.h"

#include "engine/reflect/Reflect.h"

REFLECT(TestMetaConnection, Meta::ServerConnection)

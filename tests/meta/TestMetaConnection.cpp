#include "meta/TestMetaConnection.h"

REFLECT(TestMetaConnection, Meta::ServerConnection)

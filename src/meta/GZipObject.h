#pragma once

#include "engine/base/Bytes.h"
#include "engine/json/Json.h"
#include "engine/reflect/Reflected.h"

namespace Meta {

// A document that goes to the server as compressed JSON. It takes the rest of its frame and is never sent to clients.
struct GZipObject {
    REFLECTED_RECORD(GZipObject)

    void Write(Engine::ByteWriter& writer) const;
    // Fails the reader.
    void Read(Engine::ByteReader& reader);

    Engine::Json _obj;
};

} // namespace Meta

/*
 * Turns the document into JSON text and compresses all of it in memory before the writer gets a
 * byte. Reading logs an error and fails the reader.
 */
#include "meta/GZipObject.h"

#include "engine/base/Gzip.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

namespace Meta {

REFLECT(GZipObject, Engine::NoBase)

void GZipObject::Write(Engine::ByteWriter& writer) const {
    const std::string text = _obj.ToText();
    const std::vector<std::uint8_t> compressed = Engine::Compress(text.data(), text.size());
    writer.Write(compressed.data(), compressed.size());
}

void GZipObject::Read(Engine::ByteReader& reader) {
    Engine::Log::Error("Reading a compressed document is not implemented");
    reader.Fail();
}

} // namespace Meta

#include "engine/base/Gzip.h"

#include <zlib.h>

#include <algorithm>

namespace Engine {

namespace {

constexpr int GzipFormat = 15 + 16;

} // namespace

std::vector<std::uint8_t> Compress(const void* data, std::size_t size) {
    z_stream stream = {};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        return {};
    std::vector<std::uint8_t> out(deflateBound(&stream, size));
    stream.next_in = static_cast<Bytef*>(const_cast<void*>(data));
    stream.avail_in = static_cast<uInt>(size);
    stream.next_out = out.data();
    stream.avail_out = static_cast<uInt>(out.size());
    const bool isDone = deflate(&stream, Z_FINISH) == Z_STREAM_END;
    out.resize(isDone ? stream.total_out : 0);
    deflateEnd(&stream);
    return out;
}

std::optional<std::vector<std::uint8_t>> Decompress(const void* data, std::size_t size, std::size_t limit) {
    z_stream stream = {};
    if (inflateInit2(&stream, GzipFormat) != Z_OK)
        return {};
    stream.next_in = static_cast<Bytef*>(const_cast<void*>(data));
    stream.avail_in = static_cast<uInt>(size);
    std::vector<std::uint8_t> out(std::min(limit, std::max<std::size_t>(size * 4, 4096)));
    int state = Z_OK;
    while (state == Z_OK) {
        if (stream.total_out == out.size()) {
            if (out.size() >= limit)
                break;
            out.resize(std::min(limit, out.size() * 2));
        }
        stream.next_out = out.data() + stream.total_out;
        stream.avail_out = static_cast<uInt>(out.size() - stream.total_out);
        state = inflate(&stream, Z_NO_FLUSH);
    }
    out.resize(stream.total_out);
    inflateEnd(&stream);
    if (state != Z_STREAM_END)
        return {};
    return out;
}

} // namespace Engine

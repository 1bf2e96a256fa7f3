#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

// Writes plain values one behind the other, little-endian, without padding.
class ByteWriter {
public:
    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value) {
        Write(&value, sizeof value);
    }
    void Write(const void* data, std::size_t size) {
        const auto* bytes = static_cast<const std::uint8_t*>(data);
        _bytes.insert(_bytes.end(), bytes, bytes + size);
    }

    // The number of bytes in groups of seven bits, low ones first, then the text.
    void WriteText(std::string_view text);

    std::size_t Size() const { return _bytes.size(); }
    const std::vector<std::uint8_t>& Bytes() const { return _bytes; }
    std::vector<std::uint8_t> Take() { return std::move(_bytes); }

private:
    std::vector<std::uint8_t> _bytes;
};

// Reads what ByteWriter wrote. Reading beyond the end gives zeros and sets the failure flag, which stays: test it once,
// after a whole message.
class ByteReader {
public:
    ByteReader(const void* data, std::size_t size) : _at(static_cast<const std::uint8_t*>(data)), _end(_at + size) {}
    explicit ByteReader(const std::vector<std::uint8_t>& bytes) : ByteReader(bytes.data(), bytes.size()) {}

    template <class T>
        requires std::is_arithmetic_v<T>
    T Read() {
        T value{};
        Read(&value, sizeof value);
        return value;
    }

    void Read(void* data, std::size_t size) {
        if (size > Left()) [[unlikely]] {
            Fail();
            std::memset(data, 0, size);
            return;
        }
        if (size > 0) // the target of nothing may be null
            std::memcpy(data, _at, size);
        _at += size;
    }

    // The bytes where they lie, valid as long as the source is; empty after a failure.
    std::string_view Take(std::size_t size) {
        if (size > Left()) [[unlikely]] {
            Fail();
            return {};
        }
        const std::string_view taken(reinterpret_cast<const char*>(_at), size);
        _at += size;
        return taken;
    }

    // What WriteText wrote, where it lies. Its letters may be damaged: see ValidUtf8.
    std::string_view TakeText();

    std::size_t Left() const { return static_cast<std::size_t>(_end - _at); }
    bool HasFailed() const { return _failed; }
    void Fail() {
        _failed = true;
        _at = _end;
    }

private:
    const std::uint8_t* _at;
    const std::uint8_t* _end;
    bool _failed = false;
};

static_assert(std::endian::native == std::endian::little);

// A copy in which each damaged sequence is replaced by U+FFFD; sound texts are copied as they are.
std::string ValidUtf8(std::string_view text);
// Reads one letter of a UTF-8 text and moves on; damaged bytes read as U+FFFD.
char32_t NextLetter(std::string_view text, std::size_t& at);

std::u16string ToUtf16(std::string_view text);
// Halves of pairs that stand alone, as where a text was cut, become U+FFFD.
std::string ToUtf8(const std::u16string& units);

} // namespace Engine

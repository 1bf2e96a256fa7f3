#pragma once

#include "engine/math/Quaternion.h"

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Vexnet {

// The numbers on which the width of some fields depends. Both ends of a connection must use the same.
struct WireLimits {
    int msInFixedUpdate = 15;
    int maxGameTime = 600000;
    int maxMsgTypesCount = 128;
    int maxObjectId = 2048;
    int maxTemplateId = 0;
    int packetSize = 450;
};

// The bits of the battle wire. Fields follow each other without gaps, each in as many bits as its range needs. Writing
// and reading share one cursor. A field that runs into the next 32-bit word leaves its high part behind and takes its
// low part over.
class BinaryStream {
public:
    BinaryStream() = default;
    explicit BinaryStream(std::size_t bytes) { Init(nullptr, bytes); }
    BinaryStream(const void* data, std::size_t bytes) { Init(data, bytes); }

    // Starts anew with a copy of these bytes, or with so many empty ones.
    void Init(const void* data, std::size_t bytes);
    void Expand(std::size_t bytes);
    void SetLimits(const WireLimits& limits) { _limits = &limits; }
    const WireLimits& Limits() const { return *_limits; }

    const std::uint8_t* Buffer() {
        StoreTail();
        return reinterpret_cast<const std::uint8_t*>(_words.data());
    }
    std::size_t ByteSize() const { return _bits / 8; }
    // In bits from the start.
    std::uint32_t Offset() const { return static_cast<std::uint32_t>(_offset); }
    std::size_t UsedBytes() const { return (_offset + 7) / 8; }
    bool IsEmpty() const { return _offset == 0; }
    bool IsFull() const { return _offset >= _bits; }
    // False, with a warning logged, for a place that the cursor has not passed.
    bool GetBit(std::uint32_t index);
    void Reset() {
        StoreTail();
        _offset = _backupOffset = 0;
        _failed = false;
    }

    // Marks a place, and goes back to it as if nothing had happened since.
    void Backup() {
        StoreTail();
        _backupOffset = _offset;
        _backupWord = _offset / 32 < _words.size() ? _words[_offset / 32] : 0;
    }
    void Restore() {
        _isTailAhead = false;
        _offset = _backupOffset;
        if (_offset / 32 < _words.size())
            _words[_offset / 32] = _backupWord;
    }

    // A reader met something that can't be: the rest of the data means nothing. Test it once for each message.
    bool HasFailed() const { return _failed; }
    void Fail() { _failed = true; }

    // The bits that a number between 0 and the range needs.
    static constexpr unsigned GetBitsCount(std::uint32_t range) { return static_cast<unsigned>(std::bit_width(range)); }
    static constexpr unsigned GetBitsCount(int minValue, int maxValue) {
        return GetBitsCount(static_cast<std::uint32_t>(maxValue) - static_cast<std::uint32_t>(minValue));
    }

    // Writers are false, with the field left out, when the stream has no room for it.
    bool WriteBits(std::uint32_t value, unsigned count) {
        if (!_isTailAhead) [[unlikely]]
            TakeTail();
        // The members are stored on every way through, so that they can stay in registers from field to field.
        std::uint64_t tail = _tail, offset = _offset;
        const bool fits = offset + count <= _bits;
        if (fits) [[likely]] {
            const std::uint64_t bits = value & ((std::uint64_t{1} << count) - 1);
            const unsigned start = offset % 32, end = start + count;
            if (end < 32) {
                tail |= bits << start;
            } else {
                const unsigned rest = end - 32;
                _words[offset / 32] = static_cast<std::uint32_t>(tail | bits >> rest << start);
                tail = bits & ((std::uint64_t{1} << rest) - 1);
            }
            offset += count;
        }
        _tail = tail;
        _offset = offset;
        return fits;
    }
    std::uint32_t ReadBits(unsigned count) {
        if (_offset + count > _bits) [[unlikely]] {
            _failed = true;
            return 0;
        }
        return Take(count);
    }

    bool WriteBool(bool value) { return WriteBits(value, 1); }
    bool ReadBool() { return ReadBits(1) != 0; }

    // A value beyond the range is written as the nearest one within it; read, it is a failure.
    bool WriteInt(int value, int minValue, int maxValue) {
        const std::uint32_t range = static_cast<std::uint32_t>(maxValue) - static_cast<std::uint32_t>(minValue);
        std::uint32_t step = static_cast<std::uint32_t>(value) - static_cast<std::uint32_t>(minValue);
        if (step > range) [[unlikely]]
            step = value < minValue ? 0 : range;
        return WriteBits(step, GetBitsCount(range));
    }
    int ReadInt(int minValue, int maxValue) {
        const std::uint32_t range = static_cast<std::uint32_t>(maxValue) - static_cast<std::uint32_t>(minValue);
        const std::uint32_t value = ReadBits(GetBitsCount(range));
        if (value > range) [[unlikely]] {
            _failed = true;
            return maxValue;
        }
        return static_cast<int>(value + static_cast<std::uint32_t>(minValue));
    }

    // As one of evenly spaced steps between the two bounds, more the more fraction bits.
    bool WriteFloat(float value, unsigned fractionBits, int minValue, int maxValue);
    float ReadFloat(unsigned fractionBits, int minValue, int maxValue);

    // Whole steps of game time, cut towards zero.
    bool WriteGameTime(int time);
    // The time as the other end reads it: in whole steps, and none beyond the longest match.
    int GameTimeOnWire(int time) const;
    int ReadGameTime();

    bool WriteObjectId(int id) { return WriteInt(id, 0, _limits->maxObjectId); }
    int ReadObjectId() { return ReadInt(0, _limits->maxObjectId); }
    bool WriteTemplateId(int id) { return WriteInt(id, 0, _limits->maxTemplateId); }
    int ReadTemplateId() { return ReadInt(0, _limits->maxTemplateId); }

    // One bit when the type is the same as that of the message before.
    bool WriteMessageType(int type, int lastType);
    // False at the end of the data.
    bool ReadMessageType(int lastType, int& type);

    // The three smaller parts; the largest follows from them.
    bool WriteQuaternion(const Engine::Quaternion& rotation, unsigned fractionBits);
    Engine::Quaternion ReadQuaternion(unsigned fractionBits);

    // Another stream's bits up to its cursor. After reading, the target's cursor stands at its start.
    bool WriteStream(BinaryStream& stream);
    int ReadStream(BinaryStream& stream);

    // In UTF-16 on the wire, cut to so many bytes there.
    bool WriteString(std::string_view text, int maxBytes);
    std::string ReadString(int maxBytes);
    bool WriteGuid(std::string_view guid) { return WriteString(guid, maxGuidBytes); }
    std::string ReadGuid() { return ReadString(maxGuidBytes); }

private:
    static constexpr int maxGuidBytes = 128;

    // Begins to write behind what the word under the cursor holds. Old bits behind the cursor never reach the wire.
    void TakeTail() {
        _tail = _words[_offset / 32] & ((std::uint64_t{1} << _offset % 32) - 1);
        _isTailAhead = true;
    }
    void StoreTail() {
        if (!_isTailAhead)
            return;
        _words[_offset / 32] = static_cast<std::uint32_t>(_tail);
        _isTailAhead = false;
    }

    std::uint32_t Take(unsigned count) {
        if (count == 0)
            return 0;
        if (_isTailAhead) [[unlikely]]
            StoreTail();
        const std::size_t word = _offset / 32;
        const unsigned start = _offset % 32, room = 32 - start;
        _offset += count;
        const std::uint32_t here = _words[word] >> start;
        if (count <= room)
            return count == 32 ? here : here & ((1u << count) - 1);
        const unsigned rest = count - room;
        return here << rest | (_words[word + 1] & ((1u << rest) - 1));
    }

    static const WireLimits defaults;

    std::vector<std::uint32_t> _words = std::vector<std::uint32_t>(1); // always one more than the bits need
    // Wider than the words, so that writing those leaves these in registers.
    std::uint64_t _bits = 0;
    std::uint64_t _offset = 0;
    // While fields are written, the word under the cursor grows here.
    std::uint64_t _tail = 0;
    bool _isTailAhead = false;
    std::uint64_t _backupOffset = 0;
    std::uint32_t _backupWord = 0;
    bool _failed = false;
    const WireLimits* _limits = &defaults;
};

} // namespace Vexnet

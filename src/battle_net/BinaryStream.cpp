/*
 * Packs and unpacks the larger fields of the battle wire on top of the inline bit operations.
 * Readers must be called in the order of the writers, with the same bounds and limits, since
 * nothing on the wire tells a field's width. Writers report a lack of room through their result; a
 * read past the end sets _failed and yields zero bits. The newest bits may be in _tail alone until
 * StoreTail puts them into the words.
 */
#include "battle_net/BinaryStream.h"

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Vexnet {

const WireLimits BinaryStream::defaults;

namespace {

constexpr float root2 = 1.4142135f;

} // namespace

void BinaryStream::Init(const void* data, std::size_t bytes) {
    // Rounds up to whole words and adds a spare one: 5 bytes take 2 + 1 words. A larger buffer
    // from before is kept, as ByteSize follows _bits.
    const std::size_t words = (bytes + 3) / 4 + 1;
    if (_words.size() < words)
        _words.resize(words);
    if (data && bytes > 0) {
        // Cleared before the copy, because the last bytes may fill this word only in part and old
        // bits would remain behind them.
        _words[words - 2] = 0;
        std::memcpy(_words.data(), data, bytes);
        _words[words - 1] = 0;
    } else {
        std::fill(_words.begin(), _words.end(), 0u);
    }
    _bits = static_cast<std::uint32_t>(bytes * 8);
    // Must come before Reset, which would otherwise store the old tail over the new data.
    _isTailAhead = false;
    Reset();
}

void BinaryStream::Expand(std::size_t bytes) {
    _bits += static_cast<std::uint32_t>(bytes * 8);
    _words.resize(std::max(_words.size(), static_cast<std::size_t>(_bits / 32 + 2)));
}

bool BinaryStream::GetBit(std::uint32_t index) {
    StoreTail();
    if (index < _offset)
        return _words[index / 32] >> (index % 32) & 1;
    Engine::Log::Warning("Bit index is out of range: {0} >= {1}", index, _offset);
    return false;
}

bool BinaryStream::WriteFloat(float value, unsigned fractionBits, int minValue, int maxValue) {
    const float low = static_cast<float>(minValue), high = static_cast<float>(maxValue);
    const float held = value < low ? low : value > high ? high : value;
    // With 8 fraction bits and bounds of -1 and 1 this is 8 + 2 = 10 bits, or 1023 steps: 0
    // becomes 511.5, is sent as 512 and is read back as about 0.001. The sum must stay below 32
    // for the shifts.
    const unsigned bits = fractionBits + GetBitsCount(minValue, maxValue);
    const float steps = static_cast<float>((1u << bits) - 1);
    const float quantized = (held - low) * steps / static_cast<float>(maxValue - minValue);
    // Rounds halves to the even neighbour. A value that is no number travels as the lowest.
    // From 25 bits on, the greatest number of steps is rounded up to one that no longer fits.
    const std::uint32_t greatest = (1u << bits) - 1;
    return WriteBits(quantized > 0 ? std::min(static_cast<std::uint32_t>(std::nearbyint(quantized)), greatest) : 0,
                     bits);
}

float BinaryStream::ReadFloat(unsigned fractionBits, int minValue, int maxValue) {
    const unsigned bits = fractionBits + GetBitsCount(minValue, maxValue);
    if (bits == 0)
        return static_cast<float>(minValue); // the only value there is
    const float steps = static_cast<float>((1u << bits) - 1);
    const float share = static_cast<float>(ReadBits(bits)) / steps;
    const float value = share * static_cast<float>(maxValue - minValue) + static_cast<float>(minValue);
    return std::clamp(value, static_cast<float>(minValue), static_cast<float>(maxValue));
}

int BinaryStream::GameTimeOnWire(int time) const {
    // With the default limits 1000 becomes 66 steps, which is 990. Connection keeps this value to
    // recognise the time in a confirmation.
    const int steps = time / _limits->msInFixedUpdate;
    const int most = _limits->maxGameTime / _limits->msInFixedUpdate;
    return std::clamp(steps, -most, most) * _limits->msInFixedUpdate;
}

bool BinaryStream::WriteGameTime(int time) {
    const int steps = time / _limits->msInFixedUpdate;
    const int most = _limits->maxGameTime / _limits->msInFixedUpdate;
    return WriteBool(steps < 0) && WriteInt(steps < 0 ? -steps : steps, 0, most);
}

int BinaryStream::ReadGameTime() {
    const bool isNegative = ReadBool();
    const int most = _limits->maxGameTime / _limits->msInFixedUpdate;
    const int time = static_cast<int>(ReadBits(GetBitsCount(0, most))) * _limits->msInFixedUpdate;
    return isNegative ? -time : time;
}

bool BinaryStream::WriteMessageType(int type, int lastType) {
    if (type == lastType)
        return WriteBool(true);
    return WriteBool(false) && WriteInt(type, 0, _limits->maxMsgTypesCount);
}

bool BinaryStream::ReadMessageType(int lastType, int& type) {
    type = 0;
    if (_failed || _offset / 8 >= ByteSize())
        return false;
    if (ReadBool()) {
        type = lastType;
        return true;
    }
    // A type that would reach the end of the data is taken for the end, not for a failure: what is
    // left may be only the padding of the last byte.
    if ((_offset + GetBitsCount(0, _limits->maxMsgTypesCount)) / 8 >= ByteSize())
        return false;
    type = ReadInt(0, _limits->maxMsgTypesCount);
    return !_failed;
}

bool BinaryStream::WriteQuaternion(const Engine::Quaternion& rotation, unsigned fractionBits) {
    const float length = std::sqrt(Engine::Quaternion::Dot(rotation, rotation));
    float parts[4] = {rotation.x / length, rotation.y / length, rotation.z / length, rotation.w / length};
    int largest = 0;
    for (int i = 1; i < 4; ++i)
        if (std::abs(parts[i]) > std::abs(parts[largest]))
            largest = i;
    if (!WriteInt(largest, 0, 3))
        return false;
    // A quaternion and its negative are the same rotation. Turning the largest part positive lets
    // the reader take the positive root without a sign bit: (0, 0, 0, -1) comes back as about (0,
    // 0, 0, 1).
    const float sign = parts[largest] < 0 ? -1.0f : 1.0f;
    for (int i = 0; i < 4; ++i)
        if (i != largest && !WriteFloat(parts[i] * sign / root2, fractionBits, -1, 1))
            return false;
    return true;
}

Engine::Quaternion BinaryStream::ReadQuaternion(unsigned fractionBits) {
    const int largest = ReadInt(0, 3);
    float parts[4] = {};
    float rest = 1;
    for (int i = 0; i < 4; ++i) {
        if (i == largest)
            continue;
        parts[i] = ReadFloat(fractionBits, -1, 1) * root2;
        rest -= parts[i] * parts[i];
    }
    // Rounding can push the sum of the three squares above 1, and a negative rest has no real
    // root.
    parts[largest] = std::sqrt(std::max(rest, 0.0f));
    return {parts[0], parts[1], parts[2], parts[3]};
}

bool BinaryStream::WriteStream(BinaryStream& stream) {
    const int most = _limits->packetSize * 8;
    // Without this test WriteInt would cut the length to most while the loop still wrote all the
    // bits.
    if (stream._offset > static_cast<std::uint64_t>(most))
        return false;
    stream.StoreTail();
    bool isGood = WriteInt(static_cast<int>(stream._offset), 0, most);
    std::size_t word = 0;
    for (std::uint32_t left = stream._offset; left > 0 && isGood; ++word) {
        const unsigned count = std::min(left, 32u);
        isGood = WriteBits(stream._words[word], count);
        left -= count;
    }
    return isGood;
}

int BinaryStream::ReadStream(BinaryStream& stream) {
    const int bits = ReadInt(0, _limits->packetSize * 8);
    // Checked once for the whole length, because Take below doesn't look at the end of the data.
    if (_failed || static_cast<std::uint32_t>(bits) > _bits - _offset) {
        _failed = true;
        return 0;
    }
    stream.SetLimits(*_limits);
    stream.Init(nullptr, std::max(stream.ByteSize(), static_cast<std::size_t>(bits + 7) / 8));
    std::size_t word = 0;
    for (int left = bits; left > 0; left -= 32)
        stream._words[word++] = Take(static_cast<unsigned>(std::min(left, 32)));
    return bits;
}

bool BinaryStream::WriteString(std::string_view text, int maxBytes) {
    const std::u16string units = Engine::ToUtf16(text);
    const int count = static_cast<int>(std::min(units.size() * 2, static_cast<std::size_t>(maxBytes)));
    bool isGood = WriteInt(count, 0, maxBytes);
    for (int i = 0; i < count; ++i)
        isGood = isGood && WriteBits(static_cast<std::uint32_t>(units[i / 2]) >> (i % 2 * 8), 8);
    return isGood;
}

std::string BinaryStream::ReadString(int maxBytes) {
    const int count = ReadInt(0, maxBytes);
    std::u16string units;
    for (int i = 0; i + 1 < count && !_failed; i += 2) {
        // Read in a statement of its own, since the order in which the operands of | are evaluated
        // isn't fixed.
        const std::uint32_t low = ReadBits(8);
        units += static_cast<char16_t>(low | ReadBits(8) << 8);
    }
    // An odd limit can cut a unit in half. Its byte is skipped, so that the next field starts in
    // the right place.
    if (count % 2)
        ReadBits(8);
    return Engine::ToUtf8(units);
}

} // namespace Vexnet

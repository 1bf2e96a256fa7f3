#pragma once

#include "battle_net/BinaryStream.h"
#include "battle_net/GameTime.h"

#include <concepts>
#include <type_traits>

namespace Vexnet {

// One list of fields that serves for writing and for reading: a message names each field once, with its form on the
// wire. The result of all writes is kept, so that it needs to be asked for only once.
class Wire {
public:
    Wire(BinaryStream& stream, bool isWriting) : _stream(stream), _isWriting(isWriting) {}

    bool IsWriting() const { return _isWriting; }
    bool IsReading() const { return !_isWriting; }
    bool IsGood() const { return _isGood && !_stream.HasFailed(); }
    void Fail() {
        _isGood = false;
        // A message that finds no room says nothing about the next one.
        if (!_isWriting)
            _stream.Fail();
    }
    BinaryStream& Stream() { return _stream; }

    void Bool(bool& value) {
        if (_isWriting)
            Keep(_stream.WriteBool(value));
        else
            value = _stream.ReadBool();
    }

    // The low bits as they are.
    template <class T>
        requires std::integral<T> || std::is_enum_v<T>
    void Bits(T& value, unsigned count) {
        if (_isWriting)
            Keep(_stream.WriteBits(static_cast<std::uint32_t>(value), count));
        else
            value = static_cast<T>(_stream.ReadBits(count));
    }

    template <class T>
        requires std::integral<T> || std::is_enum_v<T>
    void Int(T& value, int minValue, int maxValue) {
        if (_isWriting)
            Keep(_stream.WriteInt(static_cast<int>(value), minValue, maxValue));
        else
            value = static_cast<T>(_stream.ReadInt(minValue, maxValue));
    }

    void Float(float& value, unsigned fractionBits, int minValue, int maxValue) {
        if (_isWriting)
            Keep(_stream.WriteFloat(value, fractionBits, minValue, maxValue));
        else
            value = _stream.ReadFloat(fractionBits, minValue, maxValue);
    }

    void GameTime(int& time) {
        if (_isWriting)
            Keep(_stream.WriteGameTime(time));
        else
            time = _stream.ReadGameTime();
    }

    void GameTime(Vexnet::GameTime& time) {
        int milliseconds = time.InMilliseconds();
        GameTime(milliseconds);
        time = Vexnet::GameTime::Milliseconds(milliseconds);
    }

    void ObjectId(int& id) { Int(id, 0, _stream.Limits().maxObjectId); }

    // A record's id; ids stay below the capacity of a collection.
    template <class Id>
    void DataId(Id& id) {
        constexpr int last = 0xFFFF - 1;
        if (_isWriting)
            Keep(_stream.WriteInt(id.Value(), 0, last));
        else
            id = Id(_stream.ReadInt(0, last));
    }

    void Rotation(Engine::Quaternion& rotation, unsigned fractionBits) {
        if (_isWriting)
            Keep(_stream.WriteQuaternion(rotation, fractionBits));
        else
            rotation = _stream.ReadQuaternion(fractionBits);
    }

    void String(std::string& text, int maxBytes) {
        if (_isWriting)
            Keep(_stream.WriteString(text, maxBytes));
        else
            text = _stream.ReadString(maxBytes);
    }

    // Gives the other stream's length in bits.
    int Nested(BinaryStream& stream) {
        if (!_isWriting)
            return _stream.ReadStream(stream);
        Keep(_stream.WriteStream(stream));
        return static_cast<int>(stream.Offset());
    }

    // A count over the range, then that many elements, each by the call.
    template <class List, class Call>
    void Elements(List& list, int maxCount, Call call) {
        int count = static_cast<int>(list.size());
        Int(count, 0, maxCount);
        if (!_isWriting)
            list.resize(static_cast<std::size_t>(IsGood() ? count : 0));
        for (std::size_t i = 0; i < list.size() && i < static_cast<std::size_t>(maxCount); ++i)
            call(list[i]);
    }

private:
    void Keep(bool isWritten) {
        if (!isWritten) [[unlikely]]
            _isGood = false;
    }

    BinaryStream& _stream;
    bool _isWriting;
    bool _isGood = true;
};

} // namespace Vexnet

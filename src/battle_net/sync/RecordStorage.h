#pragma once

#include "battle_net/BinaryStream.h"
#include "engine/assets/ConfigAsset.h"

namespace Vexnet {

class AbstractMessage;

enum class RecordStatus { None = 0, Record = 1, Play = 2 };

// What one networked object sent while a scene was recorded. Streams lie in the asset as Base64.
class RecordStorage : public Engine::ConfigAsset {
    REFLECTED(RecordStorage)

public:
    // Appends to one of the streams, which grows when it is full.
    static void Append(BinaryStream& stream, AbstractMessage& message, std::string_view owner);
    // Ends the recording: the stream keeps just the records and an end marker.
    void Close();
    void Clear();
    void Rewind();

    void OnEnable() override;

    bool isPlaying = false;
    int delay = 0; // ms that are added to every recorded time
    BinaryStream syncStream;
    BinaryStream triggerStream;

private:
    std::string _syncData;
    std::string _triggerData;
};

} // namespace Vexnet

#pragma once

#include "battle_net/GameTime.h"
#include "battle_net/sync/RecordStorage.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Vexnet {

// The root of a scripted scene, whose networked objects are played from recordings, or recorded.
class Director : public Engine::Component {
    REFLECTED(Director)

public:
    Vexnet::RecordStatus RecordStatus() const { return _recordStatus; }

    // Starts the scene so long after the recorded times. It plays once.
    void Play(GameTime delay);
    // Records the scene instead. To be called before the match takes in its objects.
    void Record();

    void Awake() override;
    void OnApplicationQuit() override;

    Vexnet::RecordStatus _recordStatus = Vexnet::RecordStatus::None;
    std::string _recordsStoragePath; // where the authoring tool keeps the recordings
    bool _playOnAwake = false;
    float _playDelay = 0; // in seconds

private:
    void Prepare();

    std::vector<RecordStorage*> _storages; // of all objects below, which may be gone by the end
    bool _isPlaying = false;
};

} // namespace Vexnet

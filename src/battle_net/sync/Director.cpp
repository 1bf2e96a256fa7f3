/*
 * Gathers the storages of the networked objects below it and switches them together between
 * recording and playback. Prepare fills the list that Play and OnApplicationQuit walk, so it has
 * to run before them. Awake sees to that, and Record runs it again once the status has changed.
 */
#include "battle_net/sync/Director.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"

namespace Vexnet {

REFLECT(Director, Engine::Component, FIELD(_recordStatus), FIELD(_recordsStoragePath), FIELD(_playOnAwake),
        FIELD(_playDelay))

void Director::Awake() {
    Prepare();
    if (_recordStatus == Vexnet::RecordStatus::Play && _playOnAwake)
        Play(GameTime::Seconds(_playDelay));
}

void Director::Record() {
    _recordStatus = Vexnet::RecordStatus::Record;
    Prepare();
}

void Director::Prepare() {
    // Prepare runs a second time when Record follows Awake; without this, each storage would be
    // listed twice.
    _storages.clear();
    for (NetworkIdentity* identity : GetSceneObject().GetComponentsInChildren<NetworkIdentity>(true)) {
        identity->recordStatus = _recordStatus;
        for (RecordStorage* storage : identity->recordStorage) {
            _storages.push_back(storage);
            storage->isPlaying = false;
            if (_recordStatus == Vexnet::RecordStatus::Play)
                storage->Rewind();
            else if (_recordStatus == Vexnet::RecordStatus::Record)
                storage->Clear();
        }
    }
}

void Director::Play(GameTime delay) {
    if (_isPlaying)
        return;
    _isPlaying = true;
    const int step = NetworkEnviroment::Settings().MsInFixedUpdate();
    for (RecordStorage* storage : _storages) {
        storage->isPlaying = true;
        // Cut down to whole fixed updates: with a step of 20 ms, a delay of 50 ms becomes 40.
        storage->delay = delay.InMilliseconds() / step * step;
    }
}

void Director::OnApplicationQuit() {
    if (_recordStatus != Vexnet::RecordStatus::Record)
        return;
    for (RecordStorage* storage : _storages)
        storage->Close();
}

} // namespace Vexnet

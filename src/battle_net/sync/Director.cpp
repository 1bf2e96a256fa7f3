#include "battle_net/sync/Director.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"

namespace Vexnet {

REFLECT(Director, Engine::Component, FIELD(_recordStatus), FIELD(_recordsStoragePath), FIELD(_playOnAwake),
        FIELD(_playDelay))

void Director::Awake() {
    _identities = GetSceneObject().GetComponentsInChildren<NetworkIdentity>(true);
    for (NetworkIdentity* identity : _identities) {
        identity->recordStatus = _recordStatus;
        for (RecordStorage* storage : identity->recordStorage) {
            storage->isPlaying = false;
            if (_recordStatus == Vexnet::RecordStatus::Play)
                storage->Rewind();
            else if (_recordStatus == Vexnet::RecordStatus::Record)
                storage->Clear();
        }
    }
    if (_recordStatus == Vexnet::RecordStatus::Play && _playOnAwake)
        Play(static_cast<int>(_playDelay * 1000));
}

void Director::Play(int delay) {
    if (_isPlaying)
        return;
    _isPlaying = true;
    const int step = NetworkEnviroment::Settings().MsInFixedUpdate();
    for (NetworkIdentity* identity : _identities) {
        for (RecordStorage* storage : identity->recordStorage) {
            storage->isPlaying = true;
            storage->delay = delay / step * step;
        }
    }
}

void Director::OnApplicationQuit() {
    if (_recordStatus != Vexnet::RecordStatus::Record)
        return;
    for (NetworkIdentity* identity : _identities)
        for (RecordStorage* storage : identity->recordStorage)
            storage->Close();
}

} // namespace Vexnet

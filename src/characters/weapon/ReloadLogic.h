#pragma once

#include "battle_net/WireRecord.h"
#include "characters/AbstractLogic.h"

namespace Game {
class AbstractWeapon;
}

namespace Game::CharacterLogic {

// Refills clips: of the weapon in use at once, of the other one bit by bit.
class ReloadLogic : public AbstractLogic {
    REFLECTED(ReloadLogic)

public:
    struct SyncData : Vexnet::WireRecord<SyncData> {
        void Fields(Vexnet::Wire& wire);
        bool operator==(const SyncData&) const = default;

        bool isReloading = false;
        GameTime reloadStartTime;
        GameTime reloadEndTime;
        bool isAutoReloading = false;
        int _autoReloadWeaponId = -1; // its object id
        GameTime autoReloadTickStartTime;
        GameTime autoReloadTickFinishTime;
        int autoReloadTickStartAmmo = 0;
        int autoReloadTickFinishAmmo = 0;
    };

    void StartReload(bool manual);
    // Fills the clip if the time has come; otherwise the reload is lost.
    void FinishReload();
    void CancelReload();
    void CancelAutoReload() { sync.isAutoReloading = false; }
    float Progress() const;
    bool IsAutoReloading() const { return sync.isAutoReloading; }
    AbstractWeapon* AutoReloadWeapon() const;
    float AutoReloadProgress() const;

    void OnRevive() override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override { ShowTimeLeft(); }

    SyncData sync;

private:
    bool IsReloadWanted(const AbstractWeapon& weapon) const;
    void ShowTimeLeft();
    void UpdateAutoReload();
    void RestartAutoReload(AbstractWeapon* weapon);
    void BeginTick(const AbstractWeapon& weapon, GameTime startTime);
    void ApplyAutoReload(AbstractWeapon& weapon);

    float _minReloadTime = 1; // seconds, as below
    float _autoReloadTickDefaultDuration = 1;
    AbstractWeapon* _reloadWeapon = nullptr;
    float _autoReloadTickDuration = 0;
    int _autoReloadTickAmmoGain = 0;
};

} // namespace Game::CharacterLogic

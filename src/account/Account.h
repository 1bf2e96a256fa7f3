#pragma once

#include "account/AccountCallbacks.h"
#include "account/AccountModel.h"
#include "account/AccountView.h"
#include "engine/base/Event.h"
#include "meta/messages/AccountCopy.h"
#include "meta/mock/IAccount.h"

namespace Game {

// The player's account: rebuilt from every snapshot of the meta server. The client itself changes only marks for news
// and the choice of the active loadout. What the player does with it is in AccountActions.h.
class Account : public AccountModel, public AccountCallbacks, public Meta::Mock::IAccount {
public:
    using AccountData = AccountCapture;

    // Made on first use, with what a new player has on this device.
    static Account& Instance();
    static bool IsInstanceCreated();

    // After any change.
    static Engine::Event<>& OnChanged();
    // After a snapshot of another player, and after a newer one of the same player.
    static Engine::Event<>& OnPlayerIdChanged();
    static Engine::Event<>& OnVersionChanged();

    // Takes in a snapshot, unless it is older than the last one of the same player.
    void Init(const Meta::Account& account, bool callUpdate);
    // The last snapshot that came, even when it was too old to be taken in.
    Meta::Account GetData() const override;
    bool IsDataInited() const { return _isDataInited; }

    void Update() override;
    // The news that it tells, anew, without anybody else hearing of it.
    void ForceGenerateAlerts();
    // To be called by the clan when something changed that views of the account show.
    void ForceOnChangedFromClan() { OnChanged().Raise(); }

    const std::string& PlayerId() const { return _playerId; }
    // The one that is shown to players.
    const std::string& PublicId() const { return _publicId; }
    void SetPublicId(std::string value) { _publicId = std::move(value); }
    // The server's and the client's own.
    std::pair<std::int64_t, std::int64_t> Version() const { return {_version, _clientVersion}; }
    bool IsAccountDataOutdated(const AccountData& accountData) const;

    void SetCountryCode(std::string value);
    // The first one instead of one that doesn't exist.
    void SetActivePreset(int value);
    // The loadouts of a match may have another order than his own.
    void ActivatePresetOf(Data::HeroId hero);

    // The key of the preferences under which the loadouts are kept. What a start without a connection shows is kept by
    // LastSeenAccount.
    static std::string PREF_KEY();
    static std::string PREF_KEY_ACTIVE_PRESET() { return PREF_KEY() + "_activePeset"; }
    void Save() { DevelopmentSave(); }
    void DevelopmentSave();

protected:
    // What doesn't come from the server, in AccountFreeItems.cpp.
    void GiveFreeItems();
    void FillPresetdWithKelmoraData();
    void GiveKelmoraItems();
    void GivePresetWeapon(Data::WeaponId id, int level, Data::WeaponSkinId skinId);
    void MarkUselessWeapons();
    void CheckAreAllHeroesUseless();
    void CheckAreAllWeaponSkinsUseless();
    void CheckAreAllAvatarsUseless();

    std::string _playerId; // the device's until the first snapshot
    std::string _publicId;
    std::int64_t _version = -1;       // of the last snapshot
    std::int64_t _clientVersion = -1; // counts the updates

private:
    static void CreateInstance(std::unique_ptr<Account> account);
    void Fill();
    void DevelopmentLoad();

    // The steps of taking in a snapshot, in AccountIntake.cpp.
    std::vector<int> TakeRating(const Meta::Account& account); // the rewards that are newly within reach
    void TakeValues(const Meta::Account& account);
    void TakeWeapons(const Meta::Account& account, bool isSamePlayer);
    void TakeHeroes(const Meta::Account& account, bool isSamePlayer);
    void TakeLooks(const Meta::Account& account, bool isSamePlayer);
    void TakeProgress(const Meta::Account& account, bool isSamePlayer);
    void TakeShop(const Meta::Account& account);
    void CountBestWeapon(const Weapon& weapon, const WeaponData& data, bool& isPremium);
    void CountBestHero(const Hero& hero, const HeroData& data);
    // Drops items that the configuration doesn't know; a loadout with one begins anew. Also after each data patch.
    void RemoveUnknownData();

    Meta::AccountCopy _metaData;
    bool _isDataInited = false;
};

} // namespace Game

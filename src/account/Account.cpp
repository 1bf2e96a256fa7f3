#include "account/Account.h"

#include "account/AccountActions.h"
#include "account/AccountAlerts.h"
#include "account/LastSeenAccount.h"
#include "account/OfflineAccount.h"
#include "account/PlayerPrefs.h"
#include "account/StoredPresets.h"
#include "config/patch/DataUpdateManager.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"
#include "core/util/RandomUtils.h"
#include "core/util/UserUtils.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "platform/QORVManager.h"
#include "progression/ProgressionConfigs.h"

#include <tuple>

namespace Game {

namespace {

constinit const Engine::WorldLocal<std::unique_ptr<Account>> instance;
constinit const Engine::WorldLocal<Engine::Event<>> onChanged, onPlayerIdChanged, onVersionChanged;

// What developers may ask of a client without a meta server.
void ApplyLaunchParams(AccountActions& account) {
    if (LaunchParams::UpgradeAll())
        account.HandleCheatCommand(Meta::CheatType::SetRating);
    if (LaunchParams::OverridePresets()) {
        std::vector<AccountPreset> presets = LaunchParams::PresetsForOverride();
        account.OverridePresets(Utils::RandomUtils::Shuffle(presets));
    }
}

} // namespace

ShopActions& ShopActions::Instance() {
    return AccountActions::Instance();
}

ClaimActions& ClaimActions::Instance() {
    return AccountActions::Instance();
}

AdsActions& AdsActions::Instance() {
    return AccountActions::Instance();
}

ServiceActions& ServiceActions::Instance() {
    return AccountActions::Instance();
}

Account& Account::Instance() {
    if (*instance) [[likely]]
        return **instance;
    // Before the launch is known, a server may still send snapshots.
    if (LaunchParams::IsInited() && LaunchParams::WithoutMeta()) {
        CreateInstance(std::make_unique<OfflineAccount>());
        ApplyLaunchParams(AccountActions::Instance());
    } else {
        CreateInstance(std::make_unique<AccountActions>());
    }
    return **instance;
}

bool Account::IsInstanceCreated() {
    return *instance != nullptr;
}

void Account::CreateInstance(std::unique_ptr<Account> account) {
    // Known at once: what the first steps call may ask for it.
    Account& created = *(*instance = std::move(account));
    created.Fill();
    created.DevelopmentLoad();
    StoredPresets::Restore(created);
    created.DevelopmentSave();
    created.MarkUselessWeapons();
    if (!LaunchParams::WithoutMeta())
        LastSeenAccount::Restore(created);
    DataUpdateManager::OnPatchApplied().Add([] {
        Instance().RemoveUnknownData();
        ++Instance()._clientVersion; // what was seen of it until now was also seen by the old configuration
    });
    Meta::ServerConnectionMain::OnLogin().Add([](const Meta::AuthRequest::Response& response) {
        Instance().Init(response.account, true);
        // Where a server has none, players are known by the other one.
        Instance().SetPublicId(response.publicId.empty() ? response.account->playerId : response.publicId);
    });
    Meta::ServerConnection::OnConnect().Add([] { QORVManager::TrackUserLoginEvent(); });
}

void Account::Fill() {
    const EmptyAccountConfig& config = EmptyAccountConfig::Instance();
    _playerId = Utils::UserUtils::DeviceId();
    _name = config.defaultName;
    _countryCode = "00";
    _avatar = config.defaultAvatar;
    _softCurrency = config.softCurrency;
    _hardCurrency = config.hardCurrency;
    _experience = config.experience;
    _rating = config.rating;
    _maxClaimedRatingReward = config.maxClaimedRatingReward;
    FillPresetdWithKelmoraData();
    _equippedEmotions = config.DefaultEmotionIds();
    GiveFreeItems();
    CheckAreAllHeroesUseless();
    CheckAreAllWeaponSkinsUseless();
    CheckAreAllAvatarsUseless();
}

Engine::Event<>& Account::OnChanged() {
    return *onChanged;
}

Engine::Event<>& Account::OnPlayerIdChanged() {
    return *onPlayerIdChanged;
}

Engine::Event<>& Account::OnVersionChanged() {
    return *onVersionChanged;
}

void Account::Update() {
    ++_clientVersion;
    GenerateAccountAlerts();
    DevelopmentSave();
    OnChanged().Raise();
}

void Account::ForceGenerateAlerts() {
    ++_clientVersion;
    DevelopmentSave();
    GenerateAccountAlerts();
}

Meta::Account Account::GetData() const {
    return _metaData;
}

bool Account::IsAccountDataOutdated(const AccountData& accountData) const {
    return accountData.serverVersion < _version ||
           (accountData.serverVersion == _version && accountData.clientVersion < _clientVersion) ||
           accountData.playerId != _playerId;
}

void AccountCapture::Init(const Account& account) {
    playerId = account.PlayerId();
    std::tie(serverVersion, clientVersion) = account.Version();
}

void AccountCapture::Init() {
    Init(Account::Instance());
}

bool AccountCapture::IsOutdated() const {
    return Account::Instance().IsAccountDataOutdated(*this);
}

std::string Account::PREF_KEY() {
    return LaunchParams::WithoutMeta() ? "OfflineAccount0.995" + Utils::PrefsUtils::GetString("offlineAppendix")
                                       : "Account0.995";
}

void Account::DevelopmentSave() {
    const std::string key = PREF_KEY_ACTIVE_PRESET();
    if (PlayerPrefs::GetInt(key) != _activePreset) // what nobody chose would pass for newer than his choice
        PlayerPrefs::SetInt(key, _activePreset);
}

void Account::DevelopmentLoad() {
    SetActivePreset(PlayerPrefs::GetInt(PREF_KEY_ACTIVE_PRESET()));
}

void Account::SetActivePreset(int value) {
    _activePreset = value < 0 || static_cast<std::size_t>(value) >= _presets.size() ? 0 : value;
    LocalSettings::Instance().ActivePreset = _activePreset;
    DevelopmentSave();
}

void Account::ActivatePresetOf(Data::HeroId hero) {
    // He may be in several.
    if (const int own = GetPresetIndexByHeroId(hero); own >= 0 && GetPresetHero(ActivePreset()) != hero)
        SetActivePreset(own);
}

void Account::SetCountryCode(std::string value) {
    _countryCode = std::move(value);
    OnChanged().Raise();
}

} // namespace Game

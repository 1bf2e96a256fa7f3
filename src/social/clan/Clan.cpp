#include "social/clan/Clan.h"

#include "account/Account.h"
#include "account/LastSeenAccount.h"
#include "account/PlayerPrefs.h"
#include "engine/world/Time.h"
#include "guide/AlertManager.h"
#include "guide/IScreens.h"
#include "meta/ServerTime.h"
#include "progression/RatingProgressionConfig.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"

#include <cstdlib>

namespace Game {

using Engine::Time;

namespace {

constexpr std::string_view joiningTimeKey = "clan_joining_time"; // Unix seconds

constinit const Engine::WorldLocal<ClanRequests> theClan;

} // namespace

Clan::Clan() {
    UI::AlertManager::Clan().OnUpdateDataProvider = [this] {
        GenerateAlerts();
    };
    onInvitesChanged.Add(this, &Clan::GenerateAlerts);
    // What the clan pass has ready stands in the account.
    Account::OnChanged().Add(this, &Clan::GenerateAlerts);
}

Clan& Clan::Instance() {
    return *theClan;
}

bool Clan::ShouldUpdateData(std::uint32_t membershipVersion, std::optional<std::uint64_t> clanVersion) const {
    if (membershipVersion != _membershipVersion)
        return membershipVersion > _membershipVersion;
    return _isEmpty || !clanVersion || static_cast<std::int64_t>(*clanVersion) >= Version();
}

void Clan::Init(const std::optional<Meta::Clan>& clan, std::uint32_t membershipVersion, bool callOnChanged) {
    if (!ShouldUpdateData(membershipVersion, clan ? std::optional(clan->version) : std::nullopt))
        return;
    _membershipVersion = membershipVersion;
    const bool isOther = clan && (_isEmpty || clan->clanInfo.clanId != ClanInfo().clanId);
    _isEmpty = !clan;
    if (_isEmpty || isOther)
        _invited.Clear();
    std::erase_if(_fakeMembers, [](const FakeClanMember& fake) { return Time::UtcNow() > fake.timeToGone; });
    if (clan) {
        _clan = *clan;
        _shopExpirationTime = Time::UtcNow() + _clan.shopTimeout;
        const auto& members = _clan.clanInfo.members;
        const auto player = std::ranges::find(members, Account::Instance().PlayerId(),
                                              [](const Meta::ClanMember& member) { return member.info.playerId; });
        _role = player == members.end() ? Meta::ClanMemberRole::Rookie : player->role;
        // Whoever has come can be invited again, should he leave.
        for (const Meta::ClanMember& member : members)
            _invited.Forget(member.info.playerId);
        TakeLooks();
        TakeMissions(clan->missions, clan->missionsTimeout);
        SerializeClanId(ClanInfo().clanId);
    } else {
        _missions.clear();
        _clan.missionsTimeout = 0;
        _clan.shopItems.clear();
    }
    // The sale of another clan is none of the player's business.
    const auto& sale = ActiveClanSaleState::Instance().CurrentState();
    if (sale && (_isEmpty || sale->activeClanStatus.clanId != ClanInfo().clanId))
        InitClanSale({});
    if (isOther) // its sale may have begun while the player was away
        GetClanSaleState();
    CheckMissionsOnUpdate();
    if (clan && !std::exchange(_invites, {}).empty()) // he has chosen
        onInvitesChanged.Raise();
    if (callOnChanged)
        OnChanged();
}

void Clan::Init(const Meta::ClanMissionsChangedEvent& event) {
    if (!ShouldUpdateData(event.membershipVersion, event.clanVersion))
        return;
    TakeMissions(event.missions, event.missionsTimeout);
    CheckMissionsOnUpdate();
}

void Clan::TakeMissions(const std::vector<Meta::ClanMission>& missions, std::uint32_t timeout) {
    const double now = Time::UtcNow();
    _missions.clear();
    for (const Meta::ClanMission& mission : missions)
        _missions.push_back({mission, now, now + static_cast<double>(mission.completionTimeout)});
    _clan.missions = missions;
    _clan.missionsTimeout = timeout;
    _missionsExpirationTime = now + timeout;
}

// Other missions than those that the player was last told of are news.
void Clan::CheckMissionsOnUpdate() const {
    constexpr double origin = 1546300800; // 2019-01-01, from which the device counts
    constexpr int tolerance = 86400;      // seconds; they last a little longer
    const int count = static_cast<int>(_missions.size());
    const int expiry = static_cast<int>(Time::UtcNow() + _clan.missionsTimeout - origin);
    const ClansConfig::ClanMissionsPref known = ClansConfig::GetClanMissionsPrefs();
    if (known.isNew || known.count != count || std::abs(known.time - expiry) > tolerance)
        ClansConfig::UpdateClanMissionsPrefs(count, expiry);
}

void Clan::Clear() {
    _isEmpty = true;
    _membershipVersion = 0;
    _invites.clear();
    _invited.Clear();
    InitClanSale({});
    OnChanged();
    onInvitesChanged.Raise();
}

void Clan::OnChanged() {
    LastSeenAccount::KeepClan(_isEmpty ? nullptr : &_clan);
    GenerateAlerts();
    onChanged.Raise();
}

int Clan::JoiningTimeout() {
    const int left = Meta::ServerTime::GetRemainingSeconds(PlayerPrefs::GetInt(joiningTimeKey));
    const int longest = ClansConfig::Instance().clanJoinCooldownDays * Meta::ServerTime::SecondsOfDay;
    return left <= longest ? left : 0; // it began by a wrong clock, and the server knows
}

void Clan::SetJoiningTimeout(std::uint32_t seconds) {
    // Told at each login; saved with the account.
    PlayerPrefs::SetInt(joiningTimeKey, Meta::ServerTime::UtcNowTimestamp() + static_cast<int>(seconds), false);
}

void Clan::StartJoiningTimeout() {
    SetJoiningTimeout(ClansConfig::Instance().clanJoinCooldownDays * Meta::ServerTime::SecondsOfDay);
}

void Clan::Update() {
    Account::Instance().ForceOnChangedFromClan();
}

std::vector<Meta::ClanMember> Clan::GetClanMembersWithFakes() const {
    std::vector<Meta::ClanMember> members;
    for (const FakeClanMember& fake : _fakeMembers)
        members.push_back(fake.member);
    members.insert(members.end(), ClanInfo().members.begin(), ClanInfo().members.end());
    return members;
}

std::optional<Meta::ClanMember> Clan::GetClanMember(const std::string& playerId) const {
    if (!_isEmpty)
        for (const Meta::ClanMember& member : GetClanMembersWithFakes())
            if (member.info.playerId == playerId)
                return member;
    return std::nullopt;
}

void Clan::AddFakeMember(const std::string& playerId, Meta::AccountInfo::PlayerStatus playerStatus) {
    FakeClanMember& fake = _fakeMembers.emplace_back();
    fake.member.info.playerId = playerId;
    fake.member.info.playerStatus = playerStatus;
    fake.member.info.statusTime = static_cast<std::uint32_t>(Time::UtcNow());
    fake.timeToGone = Time::UtcNow() + ClansConfig::Instance().fakeMembersLifetime;
}

const Clan::ClanMission* Clan::GetClanMission(ClanMissionId id) const {
    const auto found = std::ranges::find(_missions, id, &ClanMission::id);
    return found == _missions.end() ? nullptr : &*found;
}

std::vector<const ClanMissionData*> Clan::GetClanMissions() const {
    std::vector<const ClanMissionData*> missions;
    for (const ClanMission& mission : _missions)
        missions.push_back(ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id));
    return missions;
}

bool Clan::HasReadyClanMissions() const {
    return std::ranges::count(_missions, Meta::ClanMission::State::Ready, &ClanMission::state) > 0;
}

bool Clan::HasOpenClanMissions() const {
    return std::ranges::any_of(
        _missions, [](const ClanMission& mission) { return mission.state != Meta::ClanMission::State::RewardClaimed; });
}

bool Clan::HasNewClanMissions() const {
    return ClansConfig::GetClanMissionsPrefs().isNew;
}

void Clan::MarkClanMissionsAsNotNew() {
    ClansConfig::SetClanMissionsNotNew();
    OnChanged();
}

bool Clan::ShouldUpdateMissions() const {
    const double now = Time::UtcNow();
    return !_isEmpty && (now > _missionsExpirationTime || std::ranges::any_of(_missions, [now](const auto& mission) {
                             return mission.state == Meta::ClanMission::State::HasHeroes &&
                                    now > mission.completionTime;
                         }));
}

std::vector<ClanShopItemData*> Clan::GetClanShopItems() const {
    std::vector<ClanShopItemData*> items;
    for (const ClanShopItem& offered : _clan.shopItems)
        if (ClanShopItemData* item = ClanShopItemDataCollection::Instance().GetItem(static_cast<int>(offered.itemId)))
            items.push_back(item);
    return items;
}

int Clan::GetClanShopItemPrice(int itemId, bool isEliteItem) const {
    if (isEliteItem) {
        const ClanShopItemData* item = ClanShopItemDataCollection::Instance().GetItem(itemId);
        return item ? item->basePrice : 0;
    }
    const auto found = std::ranges::find(_clan.shopItems, static_cast<std::uint32_t>(itemId), &ClanShopItem::itemId);
    return found == _clan.shopItems.end() ? 0 : static_cast<int>(found->price);
}

int Clan::RequiredPlayerProgression() {
    return RatingProgressionConfig::Instance().GetRequiredRatingForScreen(RatingReward::UnlockableScreen::Clan);
}

bool Clan::IsAvailableByPlayerProgression() {
    return Account::Instance().MaxReachedRating() >= RequiredPlayerProgression();
}

void Clan::ShowNotAvailableByProgressionDialog() {
    IScreens::Current()->ShowScreenNotAvailable("clan_screen", RequiredPlayerProgression());
}

} // namespace Game

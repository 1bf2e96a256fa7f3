#pragma once

#include "account/AccountRecords.h"
#include "engine/base/Event.h"
#include "meta/messages/ClanRecords.h"
#include "social/AskedPlayers.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClanShopItemData.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace Meta {
struct ClanMissionsChangedEvent;
struct ClanSaleState;
struct ClanSaleStateChangedEvent;
} // namespace Meta

namespace Game {

// The player's clan. It keeps the newest record that the meta server sent; what was known of a clan that the player has
// left stays readable, so ask IsEmpty first. What the player does with it is in ClanRequests.h.
class Clan {
public:
    // What a clan's leaders choose.
    struct ClanSignature {
        std::string country, name, tag;
        Data::ClanIconId iconId;
        Data::ClanFlagId flagId;
        Meta::ClanEntryPolicy entryPolicy{};
        int minRating = 0;
        std::string message;
    };
    struct ClanMission : Meta::ClanMission {
        double initTime = 0; // Unix seconds, both
        double completionTime = 0;
    };
    using ClanShopItem = Meta::Clan::ShopItem;

    // A look that all members may use.
    template <class Id>
    struct ClanLook {
        Id id;
        int itemId = 0; // as which the clan bought it; 0 for what every clan has
        bool isNew = false;
    };
    using ClanIcon = ClanLook<Data::ClanIconId>;
    using ClanFlag = ClanLook<Data::ClanFlagId>;
    using ClanAvatar = ClanLook<Data::AvatarId>;
    using ClanHat = ClanLook<Data::HatId>;
    struct ClanWeaponSkin : ClanLook<Data::WeaponSkinId> {
        Data::WeaponClass weaponClass;
    };

    static Clan& Instance();

    // --- The state, in Clan.cpp.

    Engine::Event<> onChanged;
    Engine::Event<> onInvitesChanged;
    Engine::Event<const Meta::ClanInvite&> onInvitedAgain; // into a clan that he hasn't answered yet

    bool IsEmpty() const { return _isEmpty; } // the player has no clan
    const Meta::ClanInfo& ClanInfo() const { return _clan.clanInfo; }
    std::uint32_t MembershipVersion() const { return _membershipVersion; }
    std::int64_t Version() const { return static_cast<std::int64_t>(_clan.version); }
    std::int64_t Doublers() const { return static_cast<std::int64_t>(_clan.doublers); }
    std::int64_t SoftCurrency() const { return static_cast<std::int64_t>(_clan.softCurrency); }
    std::int64_t HardCurrency() const { return static_cast<std::int64_t>(_clan.hardCurrency); }
    std::int64_t ClanCurrency() const { return static_cast<std::int64_t>(_clan.clanCurrency); }
    int DonationCapacityLevel() const { return _clan.donationCapacityLevel; }
    int ShopCapacityLevel() const { return _clan.shopCapacityLevel; }
    int MissionSlotsCount() const { return _clan.missionSlotsCount; }
    int MissionsTimeout() const { return static_cast<int>(_clan.missionsTimeout); } // seconds, when they came
    double MissionsExpirationTime() const { return _missionsExpirationTime; }       // Unix seconds
    int ShopTimeout() const { return static_cast<int>(_clan.shopTimeout); }
    double ShopExpirationTime() const { return _shopExpirationTime; }
    Meta::ClanMemberRole Role() const { return _role; } // the player's own
    bool IsLeader() const { return _role == Meta::ClanMemberRole::Leader; }
    const std::vector<Meta::ClanInvite>& Invites() const { return _invites; }

    // Takes a record unless it is older than the one there is.
    void Init(const std::optional<Meta::Clan>& clan, std::uint32_t membershipVersion, bool callOnChanged);
    void Init(const Meta::ClanMissionsChangedEvent& event);
    bool ShouldUpdateData(std::uint32_t membershipVersion, std::optional<std::uint64_t> clanVersion) const;
    // For another account.
    void Clear();
    void OnChanged();
    // Until the player may join a clan again after having left one. Seconds; the device remembers it.
    static int JoiningTimeout();
    static void SetJoiningTimeout(std::uint32_t seconds);
    static void StartJoiningTimeout();
    // Views of the account show what the clan has, too.
    static void Update();

    // Whom the player has just let in comes first, until the server lists him.
    std::vector<Meta::ClanMember> GetClanMembersWithFakes() const;
    std::optional<Meta::ClanMember> GetClanMember(const std::string& playerId) const;
    bool IsClanMember(const std::string& playerId) const { return GetClanMember(playerId).has_value(); }
    // By the player, a moment ago.
    bool IsInvited(const std::string& playerId) const { return _invited.Contains(playerId); }
    // Another invitation takes the first one's place, and reminds him of it.
    bool WasInvited(const std::string& playerId) const { return _invited.Knows(playerId); }
    void AddFakeMember(const std::string& playerId, Meta::AccountInfo::PlayerStatus playerStatus);

    const std::vector<ClanMission>& Missions() const { return _missions; }
    // Null when the clan doesn't have it now.
    const ClanMission* GetClanMission(ClanMissionId id) const;
    std::vector<const ClanMissionData*> GetClanMissions() const;
    bool HasReadyClanMissions() const;
    bool HasOpenClanMissions() const; // whoever joins late may find all done
    bool HasNewClanMissions() const;
    void MarkClanMissionsAsNotNew();
    // Something has run out since the server last told of them.
    bool ShouldUpdateMissions() const;

    std::vector<ClanShopItemData*> GetClanShopItems() const;
    int GetClanShopItemPrice(int itemId, bool isEliteItem) const; // 0 for what isn't on offer

    // Clans open with the player's rating.
    static int RequiredPlayerProgression();
    static bool IsAvailableByPlayerProgression();
    static void ShowNotAvailableByProgressionDialog();

    // --- Looks, in ClanCosmetics.cpp. The device remembers which ones the player has seen for which clan.

    // The weapon class counts only for weapon skins.
    bool HasItem(int id, ClanShopItemData::Type type, Data::WeaponClass weaponClass = {}) const;
    // To all members, whether or not they have it themselves.
    bool LendsAvatar(Data::AvatarId id) const {
        return !IsEmpty() && HasItem(id.Value(), ClanShopItemData::Type::Avatar);
    }
    const std::vector<ClanIcon>& Icons() const { return _icons; }
    const std::vector<ClanFlag>& Flags() const { return _flags; }
    bool IsNewClanIcon(Data::ClanIconId id) const { return IsNew(_icons, id); }
    bool IsNewClanFlag(Data::ClanFlagId id) const { return IsNew(_flags, id); }
    bool IsNewClanAvatar(Data::AvatarId id) const { return IsNew(_avatars, id); }
    bool IsNewClanHat(Data::HatId id) const { return IsNew(_hats, id); }
    bool HasNewClanAvatars() const { return HasNew(_avatars); }
    bool HasNewClanHats() const { return HasNew(_hats); }
    void SetClanIconIsNotNew(Data::ClanIconId id);
    void SetClanFlagIsNotNew(Data::ClanFlagId id) { TakeMark(_flags, id); }
    void SetClanAvatarIsNotNew(Data::AvatarId id) { TakeMark(_avatars, id); }
    void SetClanWeaponSkinIsNotNew(Data::WeaponSkinId id) { TakeMark(_weaponSkins, id); }
    void SetClanHatIsNotNew(Data::HatId id, bool needUpdate);
    void ResetAllClanHatsAlerts();
    void GenerateAlerts();

    // --- News of it, in ClanNews.cpp. Callbacks may be left out.

    using Success = Engine::Action<>;

    void RegisterMetaServerEventHandlers();

    // The clan and its missions come as events. Unless forced, requests that follow too fast aren't sent.
    void GetMyClan(bool force);
    // False when it is too early to ask.
    bool TryToGetMyClan(Success responseCallback, Success failureCallback);
    void GetMyClanMissions(bool force);
    // Requests for missions end after a while, until somebody looks at them again.
    void ResetGetMyClanMissionsTime() { _firtGetMyClanMissionsTime.reset(); }

    void GetClanSaleState(Success success = {}, Success failure = {});
    void InitClanSale(const std::optional<Meta::ClanSaleState>& saleState);
    void InitClanSaleState(const Meta::ClanSaleStateChangedEvent& event);

protected:
    Clan();

    // What the device remembers.
    static void SerializeClanId(const std::string& clanId);

    std::vector<Meta::ClanInvite> _invites;
    AskedPlayers _invited;

private:
    struct FakeClanMember {
        Meta::ClanMember member;
        double timeToGone = 0;
    };

    void TakeMissions(const std::vector<Meta::ClanMission>& missions, std::uint32_t timeout);
    void CheckMissionsOnUpdate() const;
    void AskForDueMissions();

    // What the device remembers.
    static bool IsNewClanId(const std::string& clanId);
    static bool AlreadyHasItem(int itemId, const std::string& clanId);
    static void SerializeItemId(int itemId, const std::string& clanId, bool needSave);

    void TakeLooks();
    // Of several with one id the last counts.
    template <class Look, class Id>
    static const Look* FindLook(const std::vector<Look>& looks, Id id) {
        const auto found = std::find_if(looks.rbegin(), looks.rend(), [id](const Look& look) { return look.id == id; });
        return found == looks.rend() ? nullptr : &*found;
    }
    template <class Look, class Id>
    static bool IsNew(const std::vector<Look>& looks, Id id) {
        const Look* look = FindLook(looks, id);
        return look && look->isNew;
    }
    template <class Look>
    static bool HasNew(const std::vector<Look>& looks) {
        return std::any_of(looks.begin(), looks.end(), [](const Look& look) { return look.isNew; });
    }
    // False when there was none.
    template <class Look, class Id>
    bool TakeMark(std::vector<Look>& looks, Id id) {
        bool wasNew = false;
        for (Look& look : looks)
            if (look.id == id && look.isNew) {
                look.isNew = false;
                SerializeItemId(look.itemId, ClanInfo().clanId, true);
                wasNew = true;
            }
        return wasNew;
    }

    bool _isEmpty = true;
    std::uint32_t _membershipVersion = 0;
    Meta::Clan _clan;
    Meta::ClanMemberRole _role{};
    std::vector<ClanMission> _missions;
    double _missionsExpirationTime = 0;
    double _shopExpirationTime = 0;
    std::vector<FakeClanMember> _fakeMembers;

    std::vector<ClanIcon> _icons;
    std::vector<ClanFlag> _flags;
    std::vector<ClanAvatar> _avatars;
    std::vector<ClanWeaponSkin> _weaponSkins;
    std::vector<ClanHat> _hats;

    // When requests were last sent, in UTC.
    std::optional<double> _lastGetMyClanTime, _firtGetMyClanMissionsTime, _lastGetMyClanMissionsTime;
};

} // namespace Game

/*
 * Declares the tree of alert classes below AbstractAlert: small objects whose data is set in the
 * constructor and stays fixed. Kinds that add nothing of their own come from two macro lists,
 * which Alerts.cpp expands once more for its entries; the others are written out. CompareData
 * tells whether an alert is about a given thing, and Deactivate is overridden where a kind has its
 * own way of being put away. The order of the file matters: plain kinds, then the classes with
 * data, then the kinds derived from those, because C++ needs a complete base class.
 */
#pragma once

#include "guide/AlertManager.h"
#include "meta/ItemRarity.h"

// The kinds of news. What takes their marks away stands in account/AccountAlerts.cpp.

// News without anything more to say about it: the kind, and the kind that it belongs to.
#define UI_PLAIN_ALERTS(X)                                                                                             \
    X(BonusProductAlert, AbstractAlert)                                                                                \
    X(SalePassAlert, AbstractAlert)                                                                                    \
    X(HeroAlert, AbstractAlert)                                                                                        \
    X(ChatAlert, AbstractAlert)                                                                                        \
    X(ClanChatAlert, ChatAlert)                                                                                        \
    X(GroupChatAlert, ChatAlert)                                                                                       \
    X(FriendsAlert, AbstractAlert)                                                                                     \
    X(ClanPassAlert, AbstractAlert)                                                                                    \
    X(CurrencySpentRewardEventAlert, AbstractAlert)                                                                    \
    X(EventLeaderboardAlert, AbstractAlert)                                                                            \
    X(GachaAlert, AbstractAlert)                                                                                       \
    X(VipGiftAlert, AbstractAlert)                                                                                     \
    X(QuestAlert, AbstractAlert)                                                                                       \
    X(BattleRoyaleQuestAlert, QuestAlert)                                                                              \
    X(CommonQuestAlert, QuestAlert)                                                                                    \
    X(PeriodicQuestAlert, QuestAlert)                                                                                  \
    X(WeeklyQuestAlert, QuestAlert)                                                                                    \
    X(ZombieModeQuestAlert, QuestAlert)

// The same with the data of its base.
#define UI_DERIVED_ALERTS(X)                                                                                           \
    X(PrimaryWeaponSkinAlert, WeaponSkinAlert)                                                                         \
    X(SecondaryWeaponSkinAlert, WeaponSkinAlert)                                                                       \
    X(PrimaryCollectibleWeaponAlert, CollectibleWeaponAlert)                                                           \
    X(SecondaryCollectibleWeaponAlert, CollectibleWeaponAlert)                                                         \
    X(PrimaryWeaponGradeUnlockAlert, WeaponGradeUnlockAlert)                                                           \
    X(SecondaryWeaponGradeUnlockAlert, WeaponGradeUnlockAlert)                                                         \
    X(VoiceChatAlert, RatingProgressionAlert)                                                                          \
    X(DiscordAlert, RatingProgressionAlert)                                                                            \
    X(ClansUnlockAlert, RatingProgressionAlert)                                                                        \
    X(FriendsUnlockAlert, RatingProgressionAlert)                                                                      \
    X(EquipmentUnlockAlert, RatingProgressionAlert)                                                                    \
    X(DanceBattleRewardsAlert, EventBannerAlert)                                                                       \
    X(EventCompetitionAlert, EventBannerAlert)

namespace Game::UI {

// For kinds without data. The class body holds only the reflection macro, so whatever such an
// alert can do comes from its base. The closing semicolon belongs to the macro, which is why the
// list has no separators between its entries.
#define DECLARE(Kind, Base)                                                                                            \
    class Kind : public Base {                                                                                         \
        REFLECTED(Kind)                                                                                                \
    };
// The order within the list counts as well: ChatAlert has to stand before ClanChatAlert and
// GroupChatAlert, and QuestAlert before the five kinds of quests that derive from it.
UI_PLAIN_ALERTS(DECLARE)
#undef DECLARE

// Something can be had for an advertisement.
class AdsAlert : public AbstractAlert {
    REFLECTED(AdsAlert)

public:
    // Being const, it can't alter the alert itself; whatever it changes lies outside the object.
    // The same holds for the other overrides here.
    void Deactivate() const override;
};

class ClanMissionAlert : public AbstractAlert {
    REFLECTED(ClanMissionAlert)

public:
    void Deactivate() const override;
};

// Hard currency is on sale.
class GoldSaleAlert : public AbstractAlert {
    REFLECTED(GoldSaleAlert)

public:
    void Deactivate() const override;
};

// A kit can be earned with advertisements.
class RandomAdsAlert : public AbstractAlert {
    REFLECTED(RandomAdsAlert)

public:
    void Deactivate() const override;
};

// Shards of heroes can be had for an advertisement.
class HeroShardsAdsAlert : public AbstractAlert {
    REFLECTED(HeroShardsAdsAlert)

public:
    void Deactivate() const override;
};

// Abilities that were not looked at yet.
class AbilityAlert : public AbstractAlert {
    REFLECTED(AbilityAlert)

public:
    void Deactivate() const override;
};

// It has no id, unlike AvatarAlert: it can tell that there is something about hats, but not which
// one.
class HatAlert : public AbstractAlert {
    REFLECTED(HatAlert)

public:
    void Deactivate() const override;
};

class AvatarAlert : public AbstractAlert {
    REFLECTED(AvatarAlert)

public:
    // Explicit, so that a bare id never turns into an alert unnoticed where an alert is expected.
    explicit AvatarAlert(Data::AvatarId avatarId) : avatarId(avatarId) {}
    bool CompareData(Data::AvatarId id) const { return id == avatarId; }
    void Deactivate() const override;

    // Public but const: anyone may read it, nobody can change it after construction. Const fields
    // also rule out assigning one alert to another, so an alert about something else has to be a
    // new object.
    const Data::AvatarId avatarId;
};

// A skin for all weapons of a class.
class WeaponSkinAlert : public AbstractAlert {
    REFLECTED(WeaponSkinAlert)

public:
    WeaponSkinAlert(Data::WeaponSkinId skinId, Data::WeaponClass weaponClass)
        : skinId(skinId), weaponClass(weaponClass) {}
    // The id and the class are different types, so the argument alone picks the overload: one asks
    // for this very skin, the other for any skin of that class.
    bool CompareData(Data::WeaponSkinId id) const { return id == skinId; }
    bool CompareData(Data::WeaponClass type) const { return type == weaponClass; }
    // Both have to match. An alert for skin 7 of class A answers true to skin 7 alone and to class
    // A alone, but false to skin 7 with class B.
    bool CompareData(Data::WeaponSkinId id, Data::WeaponClass type) const {
        return CompareData(id) && CompareData(type);
    }
    void Deactivate() const override;

    const Data::WeaponSkinId skinId;
    const Data::WeaponClass weaponClass;
};

class CollectibleWeaponAlert : public AbstractAlert {
    REFLECTED(CollectibleWeaponAlert)

public:
    CollectibleWeaponAlert(Data::CollectibleWeaponId collectibleWeaponId, Data::WeaponClass weaponClass)
        : collectibleWeaponId(collectibleWeaponId), weaponClass(weaponClass) {}
    bool CompareData(Data::CollectibleWeaponId id) const { return id == collectibleWeaponId; }
    bool CompareData(Data::WeaponClass type) const { return type == weaponClass; }
    // Combines the two single checks as WeaponSkinAlert does, so a change to either of them
    // applies here too.
    bool CompareData(Data::CollectibleWeaponId id, Data::WeaponClass type) const {
        return CompareData(id) && CompareData(type);
    }
    void Deactivate() const override;

    const Data::CollectibleWeaponId collectibleWeaponId;
    const Data::WeaponClass weaponClass;
};

// A hero that came to the player.
class HeroShardsAlert : public AbstractAlert {
    REFLECTED(HeroShardsAlert)

public:
    explicit HeroShardsAlert(Data::HeroId heroId) : heroId(heroId) {}
    bool CompareData(Data::HeroId id) const { return id == heroId; }
    void Deactivate() const override;

    const Data::HeroId heroId;
};

class HeroSkinAlert : public AbstractAlert {
    REFLECTED(HeroSkinAlert)

public:
    // No check is made that the skin belongs to the hero; the three values are kept as they are
    // given.
    HeroSkinAlert(Data::HeroSkinId heroSkinId, Data::HeroId heroId, Meta::ItemRarity rarity)
        : heroSkinId(heroSkinId), heroId(heroId), rarity(rarity) {}
    bool CompareData(Data::HeroSkinId id) const { return id == heroSkinId; }
    // Several alerts can match here: skins 11 and 12 of hero 3 both answer true to hero 3, and
    // only the skin's id tells them apart.
    bool CompareData(Data::HeroId id) const { return id == heroId; }
    void Deactivate() const override;

    const Data::HeroSkinId heroSkinId;
    const Data::HeroId heroId;
    // Carried along for whoever reads the alert; no CompareData takes it into account.
    const Meta::ItemRarity rarity;
};

class HeroEmotionAlert : public AbstractAlert {
    REFLECTED(HeroEmotionAlert)

public:
    explicit HeroEmotionAlert(Data::HeroEmotionId emotionId) : emotionId(emotionId) {}
    bool CompareData(Data::HeroEmotionId id) const { return id == emotionId; }
    void Deactivate() const override;

    const Data::HeroEmotionId emotionId;
};

// A reward of the rating road that was just reached.
class RatingProgressionAlert : public AbstractAlert {
    REFLECTED(RatingProgressionAlert)

public:
    explicit RatingProgressionAlert(int ratingRewardIndex) : ratingRewardIndex(ratingRewardIndex) {}
    // Takes a plain int, so the compiler can't tell a wrong number from a right one: it has to be
    // the index of the reward, not a rating or a grade.
    bool CompareData(int index) const { return index == ratingRewardIndex; }
    // The kinds derived from this class, such as VoiceChatAlert or WeaponGradeUnlockAlert, declare
    // no override of their own and so inherit this one.
    void Deactivate() const override;

    const int ratingRewardIndex;
};

// It makes weapons of a grade available.
class WeaponGradeUnlockAlert : public RatingProgressionAlert {
    REFLECTED(WeaponGradeUnlockAlert)

public:
    WeaponGradeUnlockAlert(int ratingRewardIndex, int weaponGrade, Data::WeaponClass weaponClass)
        : RatingProgressionAlert(ratingRewardIndex), weaponGrade(weaponGrade), weaponClass(weaponClass) {}
    // This declaration hides the CompareData of the base. On a WeaponGradeUnlockAlert only grade
    // and class can be asked for together; the check by reward index is reached through a
    // reference to RatingProgressionAlert. With grade 4 of class A stored, grade 4 with class B
    // gives false.
    bool CompareData(int grade, Data::WeaponClass type) const { return grade == weaponGrade && type == weaponClass; }

    const int weaponGrade;
    const Data::WeaponClass weaponClass;
};

// What an event has for the player.
class EventBannerAlert : public AbstractAlert {
    REFLECTED(EventBannerAlert)

public:
    explicit EventBannerAlert(Data::EventId eventId) : eventId(eventId) {}
    // The kinds derived for single events inherit this check, so it tells events apart by id
    // whatever the kind. There is no override of Deactivate here: the behaviour of AbstractAlert
    // stays.
    bool CompareData(Data::EventId id) const { return id == eventId; }

    const Data::EventId eventId;
};

// Something in a VIP shop that the player can afford.
class VipShopAlert : public AbstractAlert {
    REFLECTED(VipShopAlert)

public:
    VipShopAlert(Data::VipShopId vipShopId, int treeNodeId) : vipShopId(vipShopId), treeNodeId(treeNodeId) {}
    // Only the shop is compared. Alerts for nodes 3 and 8 of one shop both match its id; who needs
    // the exact node has to read treeNodeId.
    bool CompareData(Data::VipShopId id) const { return id == vipShopId; }

    const Data::VipShopId vipShopId;
    const int treeNodeId;
};

// Here the bases need data, so using Base::Base takes over their constructors. These keep the
// access they have in the base, and so remain public although the class has no public section.
// VoiceChatAlert(5) thus stores 5 as its ratingRewardIndex, and CompareData(5) is true for it.
#define DECLARE(Kind, Base)                                                                                            \
    class Kind : public Base {                                                                                         \
        REFLECTED(Kind)                                                                                                \
        using Base::Base;                                                                                              \
    };
// Can't move further up, as every base named in the list has to be complete. Only constructors of
// the direct base are inherited: PrimaryWeaponGradeUnlockAlert takes index, grade and class, not
// the index alone.
UI_DERIVED_ALERTS(DECLARE)
#undef DECLARE

// New weapons for one slot.
class WeaponsScreenAlert : public AbstractAlert {
    // Common base of the two slots, without data: the slot is told by the class of the alert, not
    // by a field.
    REFLECTED(WeaponsScreenAlert)
};
class PrimaryWeaponsScreenAlert : public WeaponsScreenAlert {
    REFLECTED(PrimaryWeaponsScreenAlert)

public:
    // Overridden in each slot's class rather than in the base, so that each slot can be put away
    // in its own way.
    void Deactivate() const override;
};
class SecondaryWeaponsScreenAlert : public WeaponsScreenAlert {
    REFLECTED(SecondaryWeaponsScreenAlert)

public:
    void Deactivate() const override;
};

} // namespace Game::UI

#pragma once

// Every typed id: its name, the record it names and the collection that holds such records. Several ids may share a
// collection; a look-up by one of them finds only records of its own class.
#define DATA_IDS(X)                                                                                                    \
    X(AbilityId, AbilityData, AbilitiesDataCollection)                                                                 \
    X(AvatarFrameDataId, AvatarFrameData, AvatarFrameDataCollection)                                                   \
    X(AvatarId, AvatarData, AvatarsDataCollection)                                                                     \
    X(BannerDataId, BannerData, BannerDataCollection)                                                                  \
    X(BattleCollectibleItemId, BattleCollectibleItemData, BattleCollectibleItemsDataCollection)                        \
    X(BattlePassId, BattlePass, BattlePassDataCollection)                                                              \
    X(BattleRoyaleDataId, BattleRoyaleData, BattleRoyaleDataCollection)                                                \
    X(BuffId, BuffData, BuffsDataCollection)                                                                           \
    X(ClanFlagId, ClanFlagData, ClanFlagsDataCollection)                                                               \
    X(ClanIconId, ClanIconData, ClanIconsDataCollection)                                                               \
    X(ClanMissionsPoolId, ClanMissionsPoolData, ClanMissionsPoolsDataCollection)                                       \
    X(ClanPassId, ClanPass, ClanPassDataCollection)                                                                    \
    X(ClanSaleId, ClanSaleData, ClanSaleDataCollection)                                                                \
    X(ClanShopItemDataId, ClanShopItemData, ClanShopItemDataCollection)                                                \
    X(CollectibleWeaponId, CollectibleWeaponData, CollectibleWeaponsDataCollection)                                    \
    X(CompetitionDataId, AbstractCompetitionData, CompetitionDataCollection)                                           \
    X(EliteClanShopId, EliteClanShop, EliteClanShopDataCollection)                                                     \
    X(EventCurrencySaleId, EventCurrencySaleData, EventCurrencySaleDataCollection)                                     \
    X(EventId, EventData, EventDataCollection)                                                                         \
    X(EventShopId, EventShopData, EventShopDataCollection)                                                             \
    X(FeatureTeaserId, AbstractFeatureTeaserData, FeatureTeaserDataCollection)                                         \
    X(GachaKitId, GachaKitData, ProductPlacementCollection)                                                            \
    X(GameplayEventId, GameplayEventData, GameplayEventsDataCollection)                                                \
    X(HatId, HatData, HatsDataCollection)                                                                              \
    X(HeroEmotionId, HeroEmotionData, HeroEmotionsDataCollection)                                                      \
    X(HeroId, HeroData, HeroesDataCollection)                                                                          \
    X(HeroSkinId, HeroSkinData, HeroSkinsDataCollection)                                                               \
    X(KelmManProfileId, KelmManProfileData, KelmManProfilesDataCollection)                                             \
    X(KitId, Kit, ProductPlacementCollection)                                                                          \
    X(KitItemsListId, ItemsList, ItemsListCollection)                                                                  \
    X(LevelId, LevelData, LevelsDataCollection)                                                                        \
    X(LootDropListId, LootDropListData, LootDropListCollection)                                                        \
    X(LootId, LootData, LootCollection)                                                                                \
    X(MarathonId, MarathonData, MarathonDataCollection)                                                                \
    X(ModuleId, ModuleData, ModulesDataCollection)                                                                     \
    X(OfferId, Offer, OfferCollection)                                                                                 \
    X(OvmListId, OvmListData, OvmListsDataCollection)                                                                  \
    X(PPID, ProductPlacement, ProductPlacementCollection)                                                              \
    X(PatchGroupId, PatchGroupData, PatchGroupsDataCollection)                                                         \
    X(PatchId, PatchData, PatchesDataCollection)                                                                       \
    X(PiggyBankId, PiggyBankData, ProductPlacementCollection)                                                          \
    X(ProductId, PurchaseProductId, PurchaseProductIdCollection)                                                       \
    X(ProductReminderId, ProductReminder, OfferCollection)                                                             \
    X(PushDataId, PushData, PushDataCollection)                                                                        \
    X(QuestsPoolId, QuestsPoolData, QuestsPoolsDataCollection)                                                         \
    X(RenderEntityOutlinePresetId, RenderEntityOutlinePreset, RenderEntityOutlinePresetsDataCollection)                \
    X(RewardPassDataId, RewardPassData, RewardPassDataCollection)                                                      \
    X(RewardPopupDataId, RewardPopupData, RewardPopupDataCollection)                                                   \
    X(RewardSquareDataId, RewardSquareData, RewardSquareDataCollection)                                                \
    X(RouletteId, RouletteData, RouletteDataCollection)                                                                \
    X(SalePassId, SalePass, ProductPlacementCollection)                                                                \
    X(SchedulableActionId, SchedulableAction, SchedulableActionCollection)                                             \
    X(TalentTreeId, TalentTreeData, TalentTreesDataCollection)                                                         \
    X(TransitionId, TransitionData, UITransitionsCollection)                                                           \
    X(UINavigationNodeId, NavigationNode, NavigationNodesCollection)                                                   \
    X(UIScreenFXId, UIScreenFXData, UIScreenFXsCollection)                                                             \
    X(VipShopId, VipShopData, VipShopDataCollection)                                                                   \
    X(WeaponGeometryId, WeaponGeometryData, WeaponGeometriesDataCollection)                                            \
    X(WeaponId, WeaponData, WeaponsDataCollection)                                                                     \
    X(WeaponSkinId, WeaponSkinData, WeaponSkinsDataCollection)                                                         \
    X(ZombieDataId, ZombieData, ZombiesDataCollection)                                                                 \
    X(ZombieModeId, ZombieModeData, ZombieModeDataCollection)                                                          \
    X(ZombieQuestId, ZombieQuestData, ZombieQuestCollection)

// The enumerations whose members are written in assets: the value's name and its bytes on the meta protocol's wire.
#define DATA_ENUMS(X)                                                                                                  \
    X(WeaponClass, 1)                                                                                                  \
    X(WeaponClassFilter, 2)                                                                                            \
    X(WeaponType, 2)                                                                                                   \
    X(AbilityClass, 2)                                                                                                 \
    X(AbilityFamily, 2)                                                                                                \
    X(BoxType, 2)                                                                                                      \
    X(ClanMissionPoolType, 2)                                                                                          \
    X(ControllableType, 2)                                                                                             \
    X(LeaderPose, 2)                                                                                                   \
    X(NavigationSource, 2)                                                                                             \
    X(OfferSlotId, 2)                                                                                                  \
    X(TauntType, 2)

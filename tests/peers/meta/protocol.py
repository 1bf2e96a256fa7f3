"""The meta protocol once more, written without a look at the client's classes: two ends that share a mistake get along.

A type is u8 u16 u32 u64 i8 i16 i32 i64 bool str blob (a u32 count and bytes) rest, a record's name, T[] or T?.
A third item of a field is the condition on the fields before it under which it is on the wire.

protocol.py SEED writes a body of every request, reply and event with random values, and what stands in it."""
import random
import struct
import sys

PLAIN = {'u8': 'B', 'i8': 'b', 'u16': 'H', 'i16': 'h', 'u32': 'I', 'i32': 'i', 'u64': 'Q', 'i64': 'q'}


class Short(Exception):
    pass


class Reader:
    def __init__(self, data):
        self.data, self.at = data, 0

    def take(self, count):
        if self.at + count > len(self.data):
            raise Short(f'{count} bytes wanted at {self.at} of {len(self.data)}')
        self.at += count
        return self.data[self.at - count:self.at]


def read(r, kind):
    if kind.endswith('[]'):
        return [read(r, kind[:-2]) for _ in range(read(r, 'u16'))]
    if kind.endswith('?'):
        flag = r.take(1)[0]
        if flag > 1:
            raise Short(f'presence byte {flag}')
        return read(r, kind[:-1]) if flag else None
    if kind in PLAIN:
        form = '<' + PLAIN[kind]
        return struct.unpack(form, r.take(struct.calcsize(form)))[0]
    if kind == 'bool':
        value = r.take(1)[0]
        if value > 1:
            raise Short(f'bool {value}')
        return bool(value)
    if kind == 'str':
        return r.take(read(r, 'u16')).decode()
    if kind == 'blob':
        return r.take(read(r, 'u32'))
    if kind == 'rest':
        return r.take(len(r.data) - r.at)
    return read_fields(r, RECORDS[kind])


def read_fields(r, fields):
    value = {}
    for name, kind, *when in fields:
        if not when or when[0](value):
            value[name] = read(r, kind)
    return value


def write(kind, value):
    if kind.endswith('[]'):
        value = value or []
        return struct.pack('<H', len(value)) + b''.join(write(kind[:-2], one) for one in value)
    if kind.endswith('?'):
        return b'\0' if value is None else b'\1' + write(kind[:-1], value)
    if kind in PLAIN:
        return struct.pack('<' + PLAIN[kind], value or 0)
    if kind == 'bool':
        return b'\1' if value else b'\0'
    if kind == 'str':
        text = (value or '').encode()
        return struct.pack('<H', len(text)) + text
    if kind == 'blob':
        return struct.pack('<I', len(value or b'')) + (value or b'')
    if kind == 'rest':
        return value or b''
    return write_fields(RECORDS[kind], value or {})


def write_fields(fields, value):
    out = b''
    seen = Zeros(value)
    for name, kind, *when in fields:
        if not when or when[0](seen):
            out += write(kind, value.get(name))
    return out


class Zeros(dict):
    def __missing__(self, key):
        return 0


def F(text, **when):
    """'name:type name:type ...' and conditions by the field's name."""
    fields = []
    for item in text.split():
        name, kind = item.split(':')
        fields.append((name, kind, when[name]) if name in when else (name, kind))
    return fields


def is_(name, *values):
    return lambda r: r[name] in values


def not_(name, *values):
    return lambda r: r[name] not in values


RECORDS = {
    'Patch': F('sha1:str data:blob'),
    'ABTest': F('id:u8 group:u8'),
    'Sale': F('id:str remainingSeconds:u32'),
    'MismatchedAccount': F('tag:str tagColor:u8 name:str experience:u32 rating:u32 countryCode:str avatarId:u16 avatarFrameLevel:u8 '
                           'avatarFrameGrade:u16 softCurrency:u64 hardCurrency:u64 hasPremium:bool'),
    'MatchInfo': F('matchId:str matchType:u8 secret:str eventId:u16 levelId:u8 region:str players:MatchPlayer[] zombieModeId:u16 battleRoyaleId:u16',
                   zombieModeId=is_('matchType', 2), battleRoyaleId=is_('matchType', 4)),
    'MatchPlayer': F('playerId:str isBot:bool team:u8 groupIndex:u8 tag:str tagColor:u8 name:str countryCode:str avatarId:u16 avatarFrameLevel:u8 '
                     'avatarFrameGrade:u16 flagId:u16 rating:i32 experience:i32 activePreset:u8 presets:PlayerPreset[] equippedEmotions:u16[] '
                     'abilityDrop:PresetAbility[] weaponDrop:PresetWeapon[] gameplayEventData:PlayerEventData[]'),
    'PlayerEventData': F('type:u8 id:u16 competedTauntsCount:u8', competedTauntsCount=is_('type', 0)),
    'MatchSession': F('playerSessionId:str host:str port:u16 proxyHost:str proxyPort:u16'),
    'QueueInfo': F('matchType:u8 elapsedSeconds:u16 estimatedWaitSeconds:u16 secret:str',
                   estimatedWaitSeconds=not_('matchType', 2), secret=is_('matchType', 1, 3)),
    'MatchmakingInfo': F('state:u8 queueInfo:QueueInfo matchInfo:MatchInfo matchSession:MatchSession reason:u8 members:BadGroupMember[]',
                         queueInfo=is_('state', 0), matchInfo=is_('state', 1, 2), matchSession=is_('state', 2),
                         reason=is_('state', 6), members=is_('state', 6)),
    'BadGroupMember': F('playerId:str tag:str name:str'),
    'RegionPriority': F('region:str priority:u16'),
    'TournamentMatchSeries': F('teamALeader:AccountInfo? teamBLeader:AccountInfo? matches:TournamentMatch[] version:u16'),
    'TournamentMatch': F('choices:TournamentMatchChoice[] winner:u8'),
    'TournamentMatchChoice': F('chooser:u8 type:u8 levelId:u16 side:u8 heroId:u16 abilityId:u16 weaponClassFilter:u16', levelId=is_('type', 0),
                               side=is_('type', 1), heroId=is_('type', 2), abilityId=is_('type', 3), weaponClassFilter=is_('type', 4)),
    'RatingMatchResults': F('team:u8 winners:u8 gangScore:u8 swatScore:u8 levelId:u16 players:RatingResultPlayer[] leaders:ResultLeader[]'),
    'RatingResultPlayer': F('playerId:str tag:str tagColor:u8 name:str team:u8 countryCode:str avatarId:u16 avatarFrameLevel:u8 avatarFrameGrade:u16 '
                            'rating:u16 experience:u32 score:u16 kills:u8 deaths:u8 assists:u8 moneyCaseScore:u8'),
    'ResultLeader': F('playerId:str metric:u8 preset:PlayerPreset'),
    'RatingMatchRewards': F('rewardsIgnored:bool ratingDelta:i32 rewards:MatchReward[] levelupRewards:LevelupReward[] ratingRewards:KitReward[] '
                            'patchRewards:PatchReward[] competitionRewards:CompetitionReward[] rouletteId:u16 rouletteResults:RouletteResult[]'),
    'ZombieMatchResults': F('completedWaves:u8 completedWaveTime:u16 lastWavePercent:u8 players:ZombieResultPlayer[]'),
    'ZombieResultPlayer': F('playerId:str tag:str tagColor:u8 name:str countryCode:str avatarId:u16 avatarFrameLevel:u8 avatarFrameGrade:u16 rating:u16 '
                            'experience:u32 lootCount:u8 injures:u16 cures:u16 killsByZombieType:KillsStat[]'),
    'KillsStat': F('zombieType:u8 kills:u16'),
    'BattleRoyaleResults': F('position:u8 levelId:u16 players:RoyaleResultPlayer[]'),
    'RoyaleResultPlayer': F('playerId:str tag:str tagColor:u8 name:str countryCode:str avatarId:u16 avatarFrameLevel:u8 avatarFrameGrade:u16 rating:u16 '
                            'experience:u32 position:u8 kills:u8'),
    'BattleRoyaleRewards': F('rewardsIgnored:bool competitionRewards:CompetitionReward[] patchRewards:PatchReward[] rouletteId:u16 '
                             'rouletteResults:RouletteResult[]'),
    'MatchReward': F('reason:u8 softCurrency:u32 experience:u32'),
    'LevelupReward': F('level:u16 rewards:KitReward[]'),
    'Account': F('playerId:str version:u64 name:str premiumStatus:u8 subscriptionExpireTime:u32 softCurrency:i64 hardCurrency:i64 eventCurrency:i64 '
                 'experience:u32 rating:u32 maxClaimedRatingReward:u16 secondsUntilPeriodicReward:u32 secondsUntilDailyReward:u32 countryCode:str '
                 'avatarId:u16 matchesCount:u32 zombieMatchesCount:u32 winsCount:u32 totalMatchTime:u32 totalKills:u32 primaryWeaponKills:u32 '
                 'secondaryWeaponKills:u32 explosiveKills:u32 physicsKills:u32 meleeKills:u32 vehicleKills:u32 assists:u32 moneySpent:u32 '
                 'softCurrencySpent:i64 hardCurrencySpent:i64 eventCurrencySpent:i64 totalSoftCurrency:i64 totalHardCurrency:i64 totalEventCurrency:i64 '
                 'registrationTime:u32 accountAgeDays:u16 realPurchasesCount:u16 claimedPeriodicRewards:u16 claimedDailyRewards:u8 '
                 'claimedVideoAdsRewards:u16 nameChanges:u16 changeNamePenalty:u8 clanParticipationCount:u16 weaponStats:WeaponStats[] expenses:Expenses '
                 'minWeekMatches:u16 rouletteRewardAvailable:bool instantRewardAvailable:bool instantRewardIsDoubled:bool heroShardsMatchIsPlayed:bool '
                 'countHeroShardsAdsViewed:u8 secondsUntilHeroShardsReward:u32 secondsUntilRandomAdsKitReward:u32 randomAdsKitCounter:u8 '
                 'dailyRewardHeroes:DailyRewardHero[] zombieMode:ZombieMode primaryWeapons:Weapon[] secondaryWeapons:Weapon[] weaponSkins:WeaponSkin[] '
                 'modules:Module[] intels:Intel[] abilities:Ability[] emotions:u16[] equippedEmotions:u16[] heroes:Hero[] heroSkins:ShardedItem[] '
                 'hats:Hat[] activePreset:u8 presets:AccountPreset[] avatars:ShardedItem[] avatarFrames:AvatarFrame[] '
                 'productPlacements:ProductPlacement[] offers:Offer[] patches:PatchCount[] periodicQuestsTimeout:u32 periodicQuestChangeTimeout:u32 '
                 'weeklyQuestsTimeout:u32 quests:Quest[] completedQuestIds:u16[] manualPriorityRegions:str[] events:Event[] vipShops:VipShop[] '
                 'battlePassIsActive:bool battlePass:BattlePass clanPassIsActive:bool clanPass:ClanPass rewardPasses:RewardPass[] collectibles:u16[] '
                 'rateMe:RateMe scheduleEntries:ScheduleEntry[] gameplayEventData:GameplayEventData[] activeMarathon:Marathon? activePiggyBank:PiggyBank? '
                 'emailRegistered:bool gachaKits:GachaKit[] rewardSquare:RewardSquare? goodsSets:GoodsSet[]',
                 battlePass=lambda r: r['battlePassIsActive'], clanPass=lambda r: r['clanPassIsActive']),
    'WeaponStats': F('weaponClass:u8 oldKills:u32 kills:u32 deaths:u32'),
    'Expenses': F('avgMonthlyExpenses:u32 lastMonthExpenses:u32'),
    'DailyRewardHero': F('day:u8 heroId:u16'),
    'ZombieMode': F('secondsUntilFreePass:u32 passAdAvailable:bool passes:u8 maxCompletedWaves:u8 secondsUntilRewardsUpdate:u32'),
    'Weapon': F('id:u16 level:u8 skinId:u16 collectibleId:u16'),
    'WeaponSkin': F('weaponClass:u8 skinData:ShardedItem'),
    'Module': F('id:u16 weaponId:u16'),
    'Intel': F('rarity:u8 amount:u16'),
    'Ability': F('id:u16 isUnlocked:bool upgrades:Upgrade[]', upgrades=lambda r: r['isUnlocked']),
    'Upgrade': F('id:u8 level:u8'),
    'Hero': F('id:u16 shards:u16 level:u8 talents:u8[] skinId:u16 hatId:u16 missionId:u16'),
    'ShardedItem': F('id:u16 isUnlocked:bool shards:u8', shards=lambda r: not r['isUnlocked']),
    'Hat': F('id:u16 timeoutFound:bool secondsUntilExpiredHat:u32', secondsUntilExpiredHat=lambda r: r['timeoutFound']),
    'AccountPreset': F('primaryWeaponId:u16 secondaryWeaponId:u16 firstAbilityId:u16 secondAbilityId:u16 heroId:u16'),
    'AvatarFrame': F('id:u16 level:u8 grade:u16'),
    'ProductPlacement': F('id:u16 count:u16 purchasesCount:u16'),
    'Offer': F('offerId:u16 modifierBindingIndex:u8 timeout:u32'),
    'PatchCount': F('id:u16 count:u32'),
    'Quest': F('id:u16 progress:u32 ready:bool'),
    'Event': F('id:u16 bonusCurrencyProgress:i64 bonusCurrencyProgressClaimed:i64 day:u16?'),
    'VipShop': F('id:u16 vipCurrency:i64 purchasedNodes:u8[] spendingCurrency:i64'),
    'BattlePass': F('id:u16 isElite:bool progress:u16 claimedLevelIds:u8[] claimedEliteLevelIds:u8[]'),
    'ClanPass': F('id:u16 isElite:bool progress:u32 claimedLevelIds:u8[] claimedEliteLevelIds:u8[] claimedExtraLevelCyclesCount:u8 '
                  'claimedExtraLevelIds:u8[] claimedEliteExtraLevelIds:u8[]'),
    'RewardPass': F('id:u16 progress:u32 rows:RewardPassRow[]'),
    'RewardPassRow': F('rowId:u8 claimedLevelIds:u16[] claimedExtraLevelIds:u16[]'),
    'RateMe': F('isTimerInactive:bool ratedPlacements:u8 version:u16'),
    'ScheduleEntry': F('entryId:u32 startTimestamp:u32'),
    'GameplayEventData': F('type:u8 comboId:u16 rewardIsClaimed:bool competedTauntsCount:u8', comboId=is_('type', 0), rewardIsClaimed=is_('type', 0),
                           competedTauntsCount=is_('type', 0)),
    'Marathon': F('id:u16 claimedRewardsCount:u8 lastRewardClaimTime:u32'),
    'PiggyBank': F('id:u16 progress:u16 timestamp:u32'),
    'GachaKit': F('id:u16 purchasedIds:u16[] freeKeys:u16'),
    'RewardSquare': F('id:u16 overrideCells:SquareCell[] purchasedCellIds:u16[]'),
    'SquareCell': F('id:u16 rewardId:u8'),
    'GoodsSet': F('id:u16 freeGoods:FreeGoods[]'),
    'FreeGoods': F('id:u32 amount:u16 nextUpdateTimestamp:u32'),
    'AccountInfo': F('playerId:str tag:str tagColor:u8 name:str experience:u32 rating:u16 countryCode:str avatarId:u16 avatarFrameLevel:u8 '
                     'avatarFrameGrade:u16 playerStatus:u8 statusTime:u32 hasZombieModePass:bool', statusTime=is_('playerStatus', 2)),
    'PlayerPreset': F('hero:PresetHero primaryWeapon:PresetWeapon secondaryWeapon:PresetWeapon firstAbility:PresetAbility secondAbility:PresetAbility'),
    'PresetHero': F('id:u16 level:u8 talents:u8[] skinId:u16 hatId:u16'),
    'PresetWeapon': F('id:u16 level:u8 skinId:u16 collectibleId:u16 moduleIds:u16[]'),
    'PresetAbility': F('id:u16 upgrades:Upgrade[]'),
    'RouletteResult': F('state:u8 chance:u32 chanceDelta:i32 premiumChanceDelta:i32 energy:u8 energyRecoveryTimeout:u32 rewards:KitReward[]',
                        rewards=is_('state', 0)),
    'PatchReward': F('patchId:u16 amount:u16'),
    'Intels': F('rarity:u8 amount:u16'),
    'ClanInfo': F('clanId:str country:str name:str tag:str tagColor:u8 iconId:u16 flagId:u16 entryPolicy:u8 minRating:u16 message:str clanPoints:u64 '
                  'capacity:u16 members:ClanMember[]'),
    'ClanMember': F('info:AccountInfo role:u8 progressPoints:u64 totalProgressPoints:u64 clanProgressPoints:u64 totalSoftDonations:u64 '
                    'clanSoftDonations:u64 totalHardDonations:u64 clanHardDonations:u64 totalDoublers:u64 clanDoublers:u64 totalClanPoints:u64 '
                    'clanPoints:u64 totalClanCurrency:u64 clanCurrency:u64 clanPassPoints:KeyValue[] clanPassCurrency:KeyValue[]'),
    'KeyValue': F('key:u16 value:u64'),
    'ClanMission': F('id:u16 state:u8 progress:u32 requiredProgress:u32 completionTimeout:u64 usedDoublers:u16',
                     completionTimeout=is_('state', 1), usedDoublers=is_('state', 3)),
    'Clan': F('clanInfo:ClanInfo version:u64 doublers:u64 clanCurrency:u64 softCurrency:u64 hardCurrency:u64 itemIds:u32[] donationCapacityLevel:u8 '
              'shopCapacityLevel:u8 missionSlotsCount:u8 missionsTimeout:u32 missions:ClanMission[] shopTimeout:u32 shopItems:ClanShopItem[]'),
    'ClanShopItem': F('itemId:u32 price:u32'),
    'ClanPreviewInfo': F('clanId:str country:str name:str tag:str tagColor:u8 iconId:u16 entryPolicy:u8 minRating:u16 clanPoints:u64 membersCount:u16 '
                         'capacity:u16'),
    'ClanInvite': F('inviter:AccountInfo clan:ClanPreviewInfo'),
    'ClanSaleState': F('activeClanStatus:ClanStatus activeClanSale:ClanSale? participationCount:u8'),
    'ClanStatus': F('clanId:str finishedSalesCount:u8 requestersCount:u8 hasRequested:bool'),
    'ClanSale': F('clanSaleId:u16 kitId:u16? endTime:u32 participantCount:u8 isGiftClaimed:bool'),
    'HeroesOnMission': F('missionId:u16 heroIds:u16[]'),
    'ListFriendsInfo': F('friends:AccountInfo[] inviters:AccountInfo[]'),
    'GroupMember': F('isReady:bool accountInfo:AccountInfo'),
    'GroupInfo': F('groupId:str groupType:u8 version:u32 leader:GroupMember members:GroupMember[] invitees:AccountInfo[]'),
    'InboxMessage': F('id:str type:u8 state:u8 sortKey:str rewards:KitReward[] bindings:str[]', sortKey=not_('type', 0)),
    'CompetitionState': F('competitionId:u16 position:u32 points:u32 claimedMilestoneIds:u8[] completedMilestoneIds:u8[]'),
    'CompetitionFinished': F('competitionId:u16 scheduleVersion:str position:u32 points:u32'),
    'CompetitionReward': F('competitionId:u16 matchReward:KitReward positionReward:KitReward'),
    'PlayerParticipant': F('rank:u32 points:u64 accountInfo:AccountInfo'),
    'ClanParticipant': F('rank:u32 points:u64 clanPreviewInfo:ClanPreviewInfo'),
    'Leaderboard': F('players:RankedPlayer[]'),
    'RankedPlayer': F('rank:u32 accountInfo:AccountInfo'),
    'ZombieModeResult': F('completedWaves:u8 completedWaveTime:u16 teamMembers:AccountInfo[] isRewardClaimed:bool'),
    'ExtendedAccountInfo': F('accountInfo:AccountInfo eventCurrency:i64'),
}

# The fields of a reward by its type.
_reward = [('causeType', 'u8'), ('type', 'u8')]
for _types, _fields in [((1, 2, 18, 24, 26, 27), 'amount:u32'), ((16, 17), 'amount:u16'), ((4,), 'weaponId:u16'), ((5,), 'abilityId:u16'),
                        ((6,), 'heroId:u16'), ((7,), 'weaponSkinId:u16 weaponClass:u8 shards:u8'), ((8,), 'heroSkinId:u16 shards:u8'),
                        ((9,), 'avatarId:u16 shards:u8'), ((10,), 'heroId:u16 heroShards:u16'), ((11,), 'weaponSkinId:u16 amount:u8'),
                        ((12,), 'avatarId:u16'), ((13,), 'heroSkinId:u16'), ((19,), 'emotionId:u16'), ((20,), 'hatId:u16'), ((21,), 'moduleId:u16'),
                        ((22,), 'rarity:u8 amount:u16'), ((28,), 'collectibleId:u16'), ((30,), 'amount:u32 competitionType:u8'),
                        ((31,), 'avatarFrameId:u16'), ((32,), 'amount:u32 vipShopId:u16'), ((33,), 'rewardPassRowId:u8 rewardPassId:u16'),
                        ((34,), 'clanShopItemId:u32')]:
    _reward += [(name, kind, is_('type', *_types)) for name, kind in F(_fields)]
RECORDS['KitReward'] = _reward

paid = not_('currency', 0)
good, stale = is_('result', 0), is_('result', 1)
ACCOUNT = 'account:Account'
TAIL = 'membershipVersion:u32 clan:Clan?'
CODE = F('result:u8 ' + ACCOUNT)


def when(condition, text):
    return [(name, kind, condition) for name, kind in F(text)]


CLAIM = CODE + when(good, 'rewards:KitReward[] inboxMessageId:str')
BUY = CODE + when(stale, 'patch:Patch') + when(good, 'rewards:KitReward[] inboxMessageId:str')
BUY_PAID = BUY + when(good, 'paymentInfo:str')
PAID_ONLY = CODE + when(stale, 'patch:Patch') + when(good, 'paymentInfo:str')
CHANGED = CODE + when(stale, 'patch:Patch')
GIVEN = F('account:Account rewards:KitReward[] inboxMessageId:str')
CLAN = F('result:u8 ' + TAIL)
JOIN = F('result:u8') + when(is_('result', 0, 1), TAIL) + when(is_('result', 5), 'remainingSeconds:u32')
CHOICE = dict(levelId=is_('choice', 0), side=is_('choice', 1), heroId=is_('choice', 2), abilityId=is_('choice', 3), weaponClassFilter=is_('choice', 4))
accepted = lambda r: r['accept']

REQUESTS = {  # id: name, request, reply
    1: ('Auth', F('deviceId:str patchSha1:str language:u8 localizationPatchSha1:str timezoneOffset:i8 groupIdToLeave:str? credentialType:u8 userId:str '
                  'otpHash:str playerCurrency:str reconnectToken:str bundleVersion:str', userId=is_('credentialType', 1, 2),
                  otpHash=is_('credentialType', 1), playerCurrency=is_('credentialType', 1), reconnectToken=is_('credentialType', 2)),
        F('account:Account publicId:str updatePatch:bool patch:Patch updateLocalizationPatch:bool localizationPatch:Patch metaTimestamp:u32 '
          'previousLoginTimestamp:u32 sales:Sale[] abTests:ABTest[] reconnectToken:str? group:GroupInfo?',
          patch=lambda r: r['updatePatch'], localizationPatch=lambda r: r['updateLocalizationPatch'])),
    2: ('Ping', [], F('draining:bool')),
    3: ('ChangeName', F('newName:str'), CODE),
    4: ('BuyItemLevel', F('itemType:u8 itemId:u16 level:u8 priceType:u8 price:u32'), CODE + when(is_('result', 8), 'patch:Patch')),
    5: ('ChooseSocialAccount', F('deviceId:str socialId:str'), []),
    6: ('StartMatchmaking', F('matchType:u8 secret:str', secret=is_('matchType', 1, 3)), F('body:MatchmakingInfo')),
    7: ('StopMatchmaking', [], F('result:u8')),
    9: ('ChangeHeroSkin', F('skinId:u16 heroId:u16'), F(ACCOUNT)),
    10: ('BuyKit', F('kitId:u16 modifierId:u16 currency:u8 price:u32', price=paid), BUY_PAID),
    12: ('OpenKit', F('kitId:u16'), CLAIM),
    13: ('ActivatePromocode', F('promoCode:str'), F('result:u8') + when(good, 'account:Account rewards:KitReward[] inboxMessageId:str')),
    14: ('ChangeAvatar', F('avatarId:u16'), F(ACCOUNT)),
    15: ('BuyComboCurrencyPack', F('packId:u16 choice:u8 currency:u8 price:u32', price=paid), BUY),
    16: ('UnlockShardedItemLevel', F('itemType:u8 itemId:u16 level:u8 requiredShards:u32'), CODE + when(is_('result', 4), 'patch:Patch')),
    17: ('OfflineMatchResults', F('matchResults:rest'), F('result:u8')),
    18: ('UpdatePresets', F('activePreset:u8 presets:AccountPreset[]'), CODE),
    19: ('UpdateCountryCode', F('countryCode:str'), F(ACCOUNT)),
    21: ('ClaimPeriodicReward', [], CLAIM),
    22: ('SocialAuth', F('socialId:str'), F('result:u8') + when(stale, 'mismatchedAccount:MismatchedAccount')),
    23: ('ClaimVideoAdsReward', F('rouletteType:u8'), F('account:Account rouletteId:u16 rouletteResults:RouletteResult[] inboxMessageId:str')),
    24: ('SearchPlayers', F('name:str'), F('players:AccountInfo[]')),
    25: ('ListFriends', [], F('info:ListFriendsInfo')),
    26: ('SendFriendInvite', F('inviteeId:str'), F('result:u8')),
    27: ('RespondToFriendInvite', F('inviterId:str accept:bool'), F('result:u8 info:ListFriendsInfo')),
    28: ('RemoveFriend', F('friendId:str'), F('friends:AccountInfo[]')),
    29: ('SendGroupInvite', F('inviteeId:str groupType:u8'), F('result:u8') + when(is_('result', 0, 1, 2), 'group:GroupInfo')),
    30: ('RespondToGroupInvite', F('groupId:str accept:bool'),
         F('accept:bool') + when(accepted, 'result:u8') + when(lambda r: r['accept'] and r['result'] == 0, 'group:GroupInfo')),
    31: ('LeaveGroup', [], []),
    32: ('KickGroupMember', F('memberId:str'), F('result:u8 group:GroupInfo')),
    33: ('ChangeGroupLeader', F('memberId:str'), F('result:u8 group:GroupInfo')),
    34: ('ChangeWeaponSkin', F('weaponId:u16 skinId:u16'), F(ACCOUNT)),
    36: ('ClaimQuestReward', F('questId:u16'), CLAIM),
    37: ('ChangePeriodicQuest', F('questId:u16'), F(ACCOUNT)),
    38: ('UpdateQuests', [], F(ACCOUNT)),
    39: ('UpdateRegionPriorities', F('regionPriorities:RegionPriority[] manual:bool'), F(ACCOUNT)),
    40: ('BuyAbility', F('abilityId:u16 priceType:u8 price:u32'), CODE + when(is_('result', 8), 'patch:Patch')),
    41: ('UpgradeAbility', F('abilityId:u16 upgradeId:u8 level:u8 priceType:u8 price:u32'), CODE + when(is_('result', 8), 'patch:Patch')),
    45: ('ClaimDailyReward', [], GIVEN),
    46: ('SpectateMatch', F('secret:str'), F('result:u8') + when(good, 'matchInfo:MatchInfo matchSession:MatchSession')),
    48: ('CreateClan', F('country:str name:str tag:str iconId:u16 flagId:u16 entryPolicy:u8 minRating:u16 message:str'), CLAN),
    49: ('SearchClans', F('country:str query:str'), F('clans:ClanPreviewInfo[]')),
    50: ('JoinClan', F('clanId:str'), JOIN),
    51: ('SendClanInvite', F('inviteeId:str'), F('result:u8')),
    52: ('RespondToClanInvite', F('clanId:str accept:bool'),
         F('accept:bool') + when(accepted, 'result:u8') + when(lambda r: r['accept'] and r['result'] in (0, 1), TAIL)
         + when(lambda r: r['accept'] and r['result'] == 5, 'remainingSeconds:u32') + F('invites:ClanInvite[]')),
    53: ('LeaveClan', F('ignoreLastMember:bool'), CLAN + F(ACCOUNT)),
    54: ('KickClanMember', F('memberId:str'), F('result:u8') + when(is_('result', 2), 'secondsUntilLimitTtl:u32') + F(TAIL)),
    55: ('ChangeClanMemberRole', F('memberId:str role:u8'), CLAN),
    56: ('UpdateClan', F('attribute:u8 country:str name:str tag:str iconId:u16 flagId:u16 entryPolicy:u8 minRating:u16 message:str',
                         country=is_('attribute', 0), name=is_('attribute', 1), tag=is_('attribute', 2), iconId=is_('attribute', 3),
                         flagId=is_('attribute', 4), entryPolicy=is_('attribute', 5), minRating=is_('attribute', 6), message=is_('attribute', 7)), CLAN),
    57: ('GetClanInfo', F('clanId:str'), F('clan:ClanInfo?')),
    58: ('DonateToIncreaseClanCapacity', F('donationCapacityLevel:u8'), CLAN + F(ACCOUNT)),
    59: ('SendHeroesToClanMission', F('heroIds:u16[] missionId:u16'), CLAN + F(ACCOUNT)),
    60: ('TakeHeroesFromClanMissions', F('heroesFromClanMissions:HeroesOnMission[]'), F(TAIL + ' ' + ACCOUNT)),
    61: ('ClaimClanMissionReward', F('missionId:u16'), CLAN + F(ACCOUNT)),
    62: ('WakeUpHero', F('heroId:u16'), CODE),
    63: ('GetMyClan', [], []),
    64: ('GetMyClanMissions', [], []),
    65: ('GetClanRecommendations', F('country:str'), F('clans:ClanPreviewInfo[]')),
    66: ('GetClanLeaderboard', F('country:str'), F('clans:ClanPreviewInfo[]')),
    67: ('ClaimInstantAdsReward', [], CLAIM),
    69: ('BuyClanCapacityIncrease', F('shopCapacityLevel:u8'), CLAN),
    70: ('BuyClanMissionSlot', F('slot:u8'), CLAN),
    71: ('BuyClanTagColor', F('color:u8'), CLAN),
    72: ('TestKit', F('kitId:u16'), F('rewards:KitReward[]')),
    73: ('BuyClanShopItem', F('itemId:u32'), CLAN),
    74: ('GetVoiceChatLoginToken', [], F('accessToken:str')),
    75: ('GetTeamVoiceChatInfo', [], F('result:u8') + when(good, 'channelName:str accessToken:str')),
    76: ('StartEmailRegistration', F('email:str language:str'), F('result:u8')),
    77: ('CompleteEmailRegistration', F('email:str emailKey:str newsPermission:bool language:str'),
         F('result:u8') + when(good, 'account:Account rewards:KitReward[] inboxMessageId:str')),
    78: ('StartEmailAuth', F('email:str language:str'), F('result:u8')),
    79: ('CompleteEmailAuth', F('email:str emailKey:str language:str'), F('result:u8') + when(good, 'mismatchedAccount:MismatchedAccount')),
    80: ('AddPushDeviceToken', F('pushDeviceToken:str language:str timezone:i8'), []),
    81: ('ConfirmEmailAuth', F('email:str emailKey:str deviceId:str'), F('result:u8')),
    82: ('ClaimLevelupAdsReward', F('level:u16'), CLAIM),
    83: ('RegisterRandomAdsKitView', [], F('result:u8') + when(good, ACCOUNT)),
    84: ('ClaimRandomAdsKitReward', [], CLAIM),
    85: ('BuyHeroShards', F('heroId:u16 modifierId:u16 amount:u16 currency:u8 price:u32', price=paid), BUY),
    86: ('BuyCustomKit', F('productPlacementId:u16 modifierId:u16 heroId:u16 weaponId:u16 weaponSkinId:u16 avatarId:u16 currency:u8 price:u32', price=paid),
         BUY_PAID),
    87: ('BuyZombiePass', F('priceType:u8 price:u32'), CHANGED),
    88: ('ViewZombieAd', [], CODE),
    89: ('GetTopLeaderboard', F('countryCode:str'), CODE + when(good, 'globalLeaderboard:Leaderboard countryLeaderboard:Leaderboard')),
    90: ('ClaimRatingReward', F('rating:u16'), CLAIM),
    91: ('GetTopPosition', F('leaderboardType:u8 competitionId:u16', competitionId=is_('leaderboardType', 1)), F('result:u8') + when(good, 'position:u32')),
    92: ('BuyEmotion', F('emotionId:u16 currency:u8 price:u32', price=paid), BUY),
    93: ('EquipEmotion', F('emotionPosition:u8 emotionId:u16'), CODE),
    94: ('ClaimHeroShardsAdsReward', F('heroId:u16'), CLAIM),
    95: ('GetTournamentMatchSeries', F('secret:str'), F('tournamentMatchSeries:TournamentMatchSeries')),
    96: ('MakeTournamentMatchSeriesChoice', F('secret:str choice:u8 levelId:u16 side:u8 heroId:u16 abilityId:u16 weaponClassFilter:u16', **CHOICE),
         F('tournamentMatchSeries:TournamentMatchSeries')),
    97: ('BuyHat', F('hatId:u16 currency:u8 price:u32', price=paid), CHANGED),
    98: ('ChangeHat', F('heroId:u16 hatId:u16'), CODE),
    99: ('GetZombieModeLeaderboard', [], F('playerBestResult:ZombieModeResult? leaderboard:ZombieModeResult[]')),
    100: ('ClaimZombieModeLeaderboardReward', [], CLAIM),
    101: ('BuyKitSet', F('productPlacementId:u16 amount:u16 currency:u8 price:u32', price=paid), BUY),
    104: ('CancelGroupInvite', F('groupId:str inviteeId:str'), F('group:GroupInfo?')),
    106: ('MountModule', F('moduleId:u16 weaponId:u16'), CODE),
    107: ('UnmountModule', F('moduleId:u16'), F(ACCOUNT)),
    108: ('ClaimEventCurrencyBonus', [], CLAIM),
    111: ('BuyModuleForIntel', F('moduleId:u16 price:u32'), CHANGED),
    113: ('ClaimSalePass', F('productPlacementId:u16'), CHANGED),
    114: ('ClaimBonus', F('productPlacementId:u16'), CHANGED),
    115: ('BuyIntels', F('rarity:u8 amount:u16 currency:u8 price:u32'), BUY),
    116: ('ClaimBattlePassReward', F('battlePassId:u16 rewardType:u8 levelId:u8'), CLAIM),
    117: ('BuyPremiumBattlePass', F('battlePassId:u16 upgraded:bool currency:u8 price:u32', price=paid), PAID_ONLY),
    118: ('AppleSignIn', F('token:str'), F('result:u8') + when(stale, 'mismatchedAccount:MismatchedAccount')),
    119: ('UseCheat', F('type:u8 parameters:str[]'), F('result:u8') + when(good, ACCOUNT)),
    120: ('ClaimClanPassReward', F('clanPassId:u16 rewardType:u8 levelType:u8 levelId:u8'), CLAIM),
    121: ('BuyPremiumClanPass', F('clanPassId:u16 premiumType:u8 currency:u8 price:u32', price=paid), PAID_ONLY),
    122: ('ChangeCollectibleWeapon', F('weaponId:u16 collectibleId:u16'), CODE),
    123: ('BuyEliteClanShopItem', F('itemId:u32'), CLAN),
    124: ('GetInboxMessages', F('inboxType:u8 lastMessageId:str lastSortKey:str', lastMessageId=is_('inboxType', 1, 2), lastSortKey=is_('inboxType', 1, 2)),
          F('result:u8') + when(good, 'messages:InboxMessage[]')),
    125: ('UpdateInboxMessageState', F('inboxType:u8 messageId:str messageStateTransitionType:u8'), F('result:u8 messageStateTransitionType:u8')
          + when(lambda r: r['messageStateTransitionType'] == 1 and r['result'] == 0, 'rewards:KitReward[] account:Account')),
    126: ('RateMe', F('rateMeEvent:u8'), CODE),
    128: ('GetCompetitionLeaderboard', F('competitionId:u16 leaderboardType:u8'), F('result:u8') + when(good, 'type:u8')
          + when(lambda r: r['result'] == 0 and r['type'] == 0, 'playerSortedLeaderboard:PlayerParticipant[]')
          + when(lambda r: r['result'] == 0 and r['type'] == 1, 'clanSortedLeaderboard:ClanParticipant[]')),
    129: ('ClaimCompetitionMilestoneReward', F('competitionId:u16 milestoneId:u8'), CLAIM + when(good, 'competitionStateChanged:CompetitionState')),
    130: ('ClaimCompetitionReward', F('competitionId:u16 scheduleVersion:str position:u16'), CLAIM),
    131: ('CheckCompetitionStates', [], F('competitionFinishedEvents:CompetitionFinished[] competitionStateChangedEvents:CompetitionState[] account:Account')),
    133: ('ClaimFreeZombieAvatar', [], GIVEN),
    134: ('ChangeGroupReadyStatus', F('groupId:str isReady:bool'), F('result:u8') + when(good, 'group:GroupInfo?') + when(stale, 'matchmakingInfo:MatchmakingInfo')),
    135: ('JoinSuitableClan', F('language:u8 timezoneOffset:i8'), F('result:u8') + when(good, TAIL)),
    137: ('ClaimEventLeaderboardReward', F('eventId:u16'), F('result:u8') + when(good, 'account:Account rewards:KitReward[]')),
    139: ('ClaimGameplayEventRewards', F('gameplayEventId:u16 gameplayEventType:u8 comboId:u8', comboId=is_('gameplayEventType', 0)),
          F('result:u8') + when(good, 'account:Account rewards:KitReward[] inboxMessageId:str')),
    140: ('ClaimMarathonRewards', F('marathonId:u16'), CLAIM),
    141: ('BuyVipTreeNode', F('vipShopId:u16 nodeId:u8 price:u32 rewardType:u8'), BUY),
    142: ('ClaimSecretQuestRewards', F('secret:str'), CLAIM),
    143: ('ClaimAdDoubledReward', [], CLAIM),
    144: ('BuyPiggyBank', F('piggyBankId:u16 currency:u8 price:u32', price=paid), PAID_ONLY),
    145: ('CreateClanSale', F('clanSaleId:u16'), F('result:u8') + when(good, 'clanSaleState:ClanSaleState') + when(stale, 'patch:Patch')
          + when(is_('result', 0, 2, 3), TAIL)),
    146: ('GetClanSaleState', [], F('result:u8') + when(good, 'clanSaleState:ClanSaleState')),
    147: ('BuyClanSaleKit', F('productPlacementId:u16 currency:u8 price:u32', price=paid), CODE + F('clanSaleState:ClanSaleState?')
          + when(stale, 'patch:Patch') + when(good, 'rewards:KitReward[] inboxMessageId:str paymentInfo:str')),
    148: ('GetClanSaleParticipants', [], F('result:u8') + when(good, 'activeParticipants:str[] inactiveParticipants:str[] requesters:str[]')),
    149: ('UseClanCheat', F('type:u8 parameters:str[]'), F('result:u8') + when(good, TAIL)),
    150: ('AuthInQORV', F('platform:u8 lang:str idfa:str?'), F('result:u8') + when(good, 'supportCode:str')),
    151: ('StartWatchingAd', [], F('result:u8')),
    152: ('ClaimClanSaleGift', [], F('result:u8 state:ClanSaleState') + when(good, 'account:Account rewards:KitReward[]')),
    153: ('RequestClanSale', [], F('state:ClanSaleState')),
    155: ('ClaimVipCurrencyReward', F('rateValue:u16'), BUY),
    156: ('BuyBattlePassPoints', F('battlePassId:u16 currency:u8 price:u32', price=paid), PAID_ONLY),
    157: ('ClaimRewardPassReward', F('rewardPassId:u16 rowId:u8 levelId:u16'), CLAIM),
    158: ('BuyRewardPassKit', F('productPlacementId:u16 currency:u8 price:u32', price=paid), BUY_PAID),
    159: ('BuyGachaKit', F('gachaKitId:u16 currency:u8 price:u32', price=paid), BUY_PAID),
    160: ('BuyTalentNodeForIntel', F('heroId:u16 nodeIndex:u8 rarity:u8 price:u32'), CHANGED),
    161: ('ChangeTalents', F('heroId:u16 talents:u8[]'), CODE),
    162: ('BuyRewardSquareNode', F('rewardSquareId:u16 nodeId:u16 isAlternative:bool currency:u8 price:u32', price=paid), BUY_PAID),
    163: ('ConvertIntels', F('desiredIntels:Intels intelsToSpent:Intels[] softCurrencyToSpent:u32'), CHANGED),
    165: ('BuyGoods', F('goodsSetId:u16 goodsId:u8 currency:u8 price:u32', price=paid), BUY),
    166: ('GiftGoods', F('goodsSetId:u16 goodsId:u8 currency:u8 price:u32 recipientPlayerIds:str[]', price=paid), CHANGED),
    167: ('GetPlayersEventCurrency', F('playerIds:str[]'), F('extendedAccountInfo:ExtendedAccountInfo[]')),
    168: ('UpdateInboxMessagesStateByType', F('inboxType:u8 messageStateTransitionType:u8'), F('result:u8 messageStateTransitionType:u8')
          + when(good, 'messages:InboxMessage[]') + when(lambda r: r['result'] == 0 and r['messageStateTransitionType'] == 1, 'rewards:KitReward[] account:Account')),
    169: ('ManageAccountRemoval', F('remove:bool'), F(ACCOUNT)),
}

EVENTS = {
    'MatchReady': (32128, F('matchInfo:MatchInfo matchSession:MatchSession')),
    'MatchDone': (32129, F('account:Account matchId:str matchType:u8 secret:str matchRegion:str eventId:u16 matchTime:u32 '
                           'battleRoyaleRewards:BattleRoyaleRewards rewards:KitReward[] ratingMatchRewards:RatingMatchRewards '
                           'zombieMatchResults:ZombieMatchResults battleRoyaleResults:BattleRoyaleResults ratingMatchResults:RatingMatchResults '
                           'inboxMessageId:str', battleRoyaleRewards=is_('matchType', 4), rewards=is_('matchType', 2),
                           ratingMatchRewards=is_('matchType', 0), zombieMatchResults=is_('matchType', 2), battleRoyaleResults=is_('matchType', 4),
                           ratingMatchResults=is_('matchType', 0, 1, 3))),
    'GroupInvite': (32130, F('inviter:AccountInfo group:GroupInfo ttl:u16')),
    'GroupChanged': (32131, F('group:GroupInfo')),
    'GroupKick': (32132, F('groupId:str')),
    'MatchmakingStarted': (32133, F('queueInfo:QueueInfo')),
    'MatchmakingCancelled': (32134, F('playerId:str name:str')),
    'FriendInvite': (32135, F('accountInfo:AccountInfo[]')),
    'AccountChanged': (32136, F(ACCOUNT)),
    'SpectatorMatchReady': (32137, F('secret:str matchInfo:MatchInfo matchSession:MatchSession')),
    'PotentialMatchCreated': (32138, F('matchInfo:MatchInfo')),
    'MatchmakingFailed': (32139, []),
    'ClanChanged': (32140, F(TAIL)),
    'ClanKick': (32141, F(TAIL + ' ' + ACCOUNT)),
    'ClanInvites': (32142, F('invites:ClanInvite[]')),
    'ClanMissionsChanged': (32143, F('membershipVersion:u32 clanVersion:u64 missionsTimeout:u32 missions:ClanMission[] account:Account')),
    'NewInboxMessage': (32144, F('messages:InboxMessage[]')),
    'CompetitionStateChanged': (32145, F('state:CompetitionState')),
    'CompetitionFinished': (32146, F('state:CompetitionFinished')),
    'ZombieModeFinished': (32147, F('bestPosition:u8')),
    'ClanSaleStateChanged': (32148, F('clanSaleState:ClanSaleState')),
    'FriendInviteAccepted': (32159, F('inviteeAccountInfo:AccountInfo')),
}


# Fields that decide about others take their few values.
CODES = {'result', 'currency', 'priceType', 'type', 'state', 'matchType', 'playerStatus', 'credentialType', 'attribute', 'choice', 'inboxType',
         'messageStateTransitionType', 'leaderboardType', 'gameplayEventType'}


def make(kind, name, told, depth):
    """A random value; its leaves are told in their order."""
    if kind.endswith('[]'):
        count = random.choice((0, 1, 2)) if depth < 3 else 0
        told.append(f'#{count}')
        return [make(kind[:-2], name, told, depth + 1) for _ in range(count)]
    if kind.endswith('?'):
        there = random.random() < .5
        told.append(f'?{there:d}')
        return make(kind[:-1], name, told, depth + 1) if there else None
    if kind == 'rest':
        return b''
    if kind == 'blob':
        told.append('#50')
        return random.randbytes(50)
    if kind == 'str':
        told.append("'" + random.choice(('', 'a', 'bc')) + "'")
        return told[-1].strip("'")
    if kind in RECORDS:
        return make_fields(RECORDS[kind], told, depth + 1)
    bits = 1 if kind == 'bool' else 8 * struct.calcsize('<' + PLAIN[kind]) - (kind[0] == 'i')
    most = random.choice((1, 3, 10, 35)) if name == 'type' else 2 if name in CODES and bits > 1 else 2 ** bits - 1
    told.append(str(random.randint(0, most)))
    return int(told[-1])


def make_fields(fields, told, depth=0):
    value = Zeros()
    for name, kind, *when in fields:
        if not when or when[0](value):
            value[name] = make(kind, name, told, depth)
    return value


def tell(kind, name, number, fields):
    told = []
    body = write_fields(fields, make_fields(fields, told))
    print(kind, name, number, body.hex() or '-', *told)


if __name__ == '__main__':
    random.seed(int(sys.argv[1]))
    for number, (name, request, reply) in REQUESTS.items():
        tell('request', name, number, request)
        tell('reply', name, number, reply)
    for name, (number, fields) in EVENTS.items():
        tell('event', name, number, fields)

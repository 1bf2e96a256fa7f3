/*
 * Hands out loot in a battle royale, from the boxes on the map and from those that the fallen
 * leave. SpawnLoot has to come first: it numbers the match's loot and makes a drop storage for
 * each player, and later requests draw on these. At a map box bots are served at once, while other
 * players go through the base helper. A fallen character's box has no content of its own: what it
 * offers is read from its owner's state each time, and Rob moves weapons, abilities and medpacks
 * from there to whoever is inside.
 */
#include "battle/royale/BattleRoyaleLoot.h"

#include "battle/BattleHistory.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "battle/Room.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/MatchLoot.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game::BattleRoyale {

using CharacterLogic::BattleRoyaleCharacterLogic;
using LootPreset = LootDropListEntryPreset::Type;
using Loot::LootType;
using Vexnet::NetworkEnviroment;

REFLECT(BattleRoyaleLootBox, AbstractLootBox, FIELD(_possibleLootCount), FIELD(_syncIntVar))
REFLECT(PostMortemBox::DropInfo, Engine::NoBase, FIELD(_startPositionOffset), FIELD(_startRotationOffset),
        FIELD(_force), FIELD(_forceMode))
REFLECT(PostMortemBox, AbstractBox, FIELD(_spawnTriggerName), FIELD(_dropInfo), FIELD(_rigidbody), FIELD(_syncIntVar))

namespace {

// There is nobody to ask, also when a bot stands in for somebody.
constexpr float choiceTime = 30; // seconds

// Both kinds of box take their deadline from here. It is built from the network's present time and
// the 30 seconds of choiceTime.
GameTime EndOfChoice() {
    return NetworkEnviroment::TimeManager().ConvertToGameTime(NetworkEnviroment::Now(), choiceTime);
}

// Tells whether a bot can make use of the weapon. One without data or without an asset counts as
// manual, so bots pass it over.
bool FiresByItself(const UniversalLootId& id) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(id.GetData()->Weapon().id);
    return weapon && weapon->asset && !weapon->asset->IsManualShooting();
}

// Medpacks are the charges of the second ability. A character without one has 0, so callers can
// compare the count without a check of their own.
int MedpacksOf(const Character& character) {
    const AbstractAbility* ability = character.secondAbility->OriginalAbility();
    return ability ? ability->syncData.currentCount : 0;
}

} // namespace

// The game logic is kept by reference and has to outlive the manager. _matchLoot stays null until
// SpawnLoot.
BattleRoyaleLootManager::BattleRoyaleLootManager(const std::vector<BattleRoyaleLootBox*>& boxes,
                                                 const BattleRoyaleGameLogic& gameLogic)
    : LootHelperBase({boxes.begin(), boxes.end()}), _gameLogic(gameLogic) {}

// Defined here because the header only declares MatchLoot, and unique_ptr needs the complete type
// to delete it.
BattleRoyaleLootManager::~BattleRoyaleLootManager() = default;

void BattleRoyaleLootManager::SpawnLoot(const MatchInfo& match, const BattleRoyaleData& data) {
    const LootDropListData* list =
        data.lootDropList.IsValidValue() ? LootDropListIdExtensions::GetData(data.lootDropList) : nullptr;
    // Without a valid drop list nothing is made. If this was the first call, _matchLoot stays null
    // and GetStartingLoot answers with the invalid id.
    if (!list)
        return;
    // Has to come before the storages, since the lists made below point into the preset lists that
    // MatchLoot keeps.
    _matchLoot = std::make_unique<MatchLoot>(match, data);
    std::vector<std::unique_ptr<Loot::PlayerDropStorage>> storages;
    for (const PlayerData& player : match.Players) {
        const MatchLoot::PresetLists& own = _matchLoot->GetPresetListsForPlayer(player);
        if (!player.IsBot) {
            const Loot::CombinedLootDropList combined(player.PlayerId, *list, own);
            storages.push_back(std::make_unique<Loot::PlayerDropStorage>(&combined, player.PlayerId));
            continue;
        }
        // A bot gets a single list, the first T1 weapon list among his own, primary or secondary,
        // whichever the document brought first. The ability list stands before them but doesn't
        // match, so it is never the one passed on for a bot. If he has neither, null is passed
        // instead.
        const auto weapons = std::ranges::find_if(own, [](const Loot::MatchInfoPresetLootDropList& preset) {
            return preset.Preset == LootPreset::T1_Primary || preset.Preset == LootPreset::T1_Secondary;
        });
        storages.push_back(
            std::make_unique<Loot::PlayerDropStorage>(weapons == own.end() ? nullptr : &*weapons, player.PlayerId));
    }
    SetSpawnedLoot(std::move(storages));
}

void BattleRoyaleLootManager::OnStart() {
    for (AbstractLootBox* box : _lootBoxes)
        box->Lock();
}

UniversalLootId BattleRoyaleLootManager::GetStartingLoot(std::string_view playerId) const {
    return _matchLoot ? _matchLoot->GetStartingLoot(playerId) : UniversalLootId::InvalidId;
}

LootHelperBase::LootIds BattleRoyaleLootManager::GetPossibleLootForPlayer(std::string_view playerId,
                                                                          const AbstractLootBox& box) {
    // The box says how many things there are to choose from, and the current phase goes along with
    // that number. A player without a storage, or a box of another class, gets an empty list.
    Loot::PlayerDropStorage* storage = GetPlayerDropStorage(playerId);
    const auto* own = dynamic_cast<const BattleRoyaleLootBox*>(&box);
    const Character* finder = BattleManager::Instance()->GetCharacter(playerId);
    return storage && own ? storage->GetPossibleLoot(own->PossibleLootCount(), _gameLogic.CurrentPhaseIndex(), finder)
                          : LootIds();
}

bool BattleRoyaleLootManager::RequestLootFor(Character& character, GameTime lockTimestamp, AbstractLootBox& box) {
    if (!character.Player || !character.Player->isBot)
        return LootHelperBase::RequestLootFor(character, lockTimestamp, box);
    // A bot is served within this call, so the lock timestamp plays no part. The answer is true
    // even if nothing was found for him.
    RequestForBotLoot(character);
    return true;
}

void BattleRoyaleLootManager::RequestForBotLoot(Character& bot) {
    Loot::PlayerDropStorage* storage = GetPlayerDropStorage(bot.Player->id);
    const auto find = [&] {
        return storage ? storage->GetPossibleLoot(1, _gameLogic.CurrentPhaseIndex()) : LootIds();
    };
    LootIds possible = find();
    // Logged only if the first search finds nothing, which includes a bot without a storage.
    // Running out in the loop below is not reported.
    if (possible.empty())
        Engine::Log::Error("No loot for bot {0}", bot.Player->id);
    // Asks for one thing at a time and stops at the first weapon that fires by itself, or when
    // nothing more is offered. If a manual weapon comes first and an automatic one second, the
    // first goes to GetSelectedLoot and the second to the bot.
    for (; !possible.empty() && !FiresByItself(possible[0]); possible = find())
        storage->GetSelectedLoot(possible[0]); // bots never press the button that fires it
    if (!possible.empty())
        GiveLoot(bot, possible[0]);
    // Called whether or not the bot got something.
    OpenLootBox(bot);
}

void BattleRoyaleLootManager::OnLootGiven(Character& character, const UniversalLootId& id) {
    if (character.battleRoyaleLogic)
        character.battleRoyaleLogic->UpdateSelectedLoot(id);
}

// Read anew from the fallen one's state at each call, so what Rob has taken is missing from the
// next answer. The medpack appears once, whatever the count: someone who fell with 2 medpacks and
// a primary weapon leaves two ids.
LootHelperBase::LootIds BattleRoyaleLootManager::PossibleLootOf(const Character& fallen) const {
    LootIds possible;
    const Data::LootId medpack = _gameLogic.Data()->medpackLootId;
    if (medpack.IsValidValue() && MedpacksOf(fallen) > 0)
        possible.push_back(UniversalLootId(medpack));
    const BattleRoyaleCharacterLogic::SyncData& had = fallen.battleRoyaleLogic->syncData;
    for (const UniversalLootId& loot : {had.PrimaryWeaponLootId, had.SecondaryWeaponLootId, had.AbilityLootId})
        if (loot.IsValidValue())
            possible.push_back(loot);
    return possible;
}

bool BattleRoyaleLootManager::RequestDeathBoxLootSelection(Character& requester, const Character& boxOwner,
                                                           GameTime lockTimestamp) {
    if (!boxOwner.Player) {
        Engine::Log::Error("Can't send select loot message to unknown player");
        return false;
    }
    LootIds possible = PossibleLootOf(boxOwner);
    // A bot takes everything at once, without an offer. OnLootSelected finds the box through the
    // character inside it, so the requester has to be in the box by now.
    if (IsPlayedByBot(*requester.Player)) {
        OnLootSelected(possible, *requester.Player);
        return true;
    }
    const Loot::PlayerDropStorage* storage = GetPlayerDropStorage(requester.Player->id);
    return Offer(requester, lockTimestamp, std::move(possible), storage ? storage->LootHistory() : LootIds(),
                 boxOwner.Player->id);
}

void BattleRoyaleLootManager::OnLootSelected(const LootIds& selected, Player& player) {
    Character* character = player.ActiveAvatar();
    // Where the avatar stands decides what the choice means: inside a PostMortemBox it is a
    // robbery, and anything else is left to the base helper.
    auto* box = character ? dynamic_cast<PostMortemBox*>(character->InsideControllable()) : nullptr;
    if (!box)
        return LootHelperBase::OnLootSelected(selected, player);
    // The choice is compared with what the box holds now, not with what was offered, and ids that
    // aren't there are passed over. An empty choice takes nothing but still ends in LeaveBox.
    const LootIds possible = PossibleLootOf(*box->Owner);
    for (const UniversalLootId& id : selected)
        if (std::ranges::find(possible, id) != possible.end())
            Rob(*box->Owner, *character, id);
    box->LeaveBox();
}

// Moves one thing to the character and erases it from the owner's state, which PossibleLootOf
// reads for the next one who opens the box.
void BattleRoyaleLootManager::Rob(Character& owner, Character& character, const UniversalLootId& id) const {
    const Loot::ILootData* loot = id.GetData();
    if (!loot)
        return;
    BattleRoyaleCharacterLogic::SyncData& had = owner.battleRoyaleLogic->syncData;
    const auto takeWeapon = [&](bool isPrimary, UniversalLootId& lootId) {
        // Cleared before the weapon is looked up, so that the box stops offering it even if there
        // is no weapon to hand over.
        lootId = UniversalLootId::InvalidId;
        AbstractWeapon* weapon = isPrimary ? owner.weapon->PrimaryWeapon() : owner.weapon->SecondaryWeapon();
        if (!weapon)
            return;
        character.weapon->PickUpWeapon(weapon, isPrimary);
        weapon->SetObjectActive(true);
        owner.weapon->RemoveWeapon(isPrimary);
        // Whoever joins later would take it for the fallen one's.
        (isPrimary ? owner.weapon->sync.primaryWeapon : owner.weapon->sync.secondaryWeapon) = nullptr;
    };
    switch (loot->Type()) {
    case LootType::PrimaryWeapon:
        takeWeapon(true, had.PrimaryWeaponLootId);
        break;
    case LootType::SecondaryWeapon:
        takeWeapon(false, had.SecondaryWeaponLootId);
        break;
    case LootType::Ability:
        had.AbilityLootId = UniversalLootId::InvalidId;
        if (AbstractAbility* ability = owner.firstAbility->OriginalAbility()) {
            ability->syncData.isActive = false; // he may have fallen in the middle of using it
            ability->syncData.abilityState = 0;
            character.firstAbility->ReplaceAbility(ability);
            owner.firstAbility->RemoveAbility();
            owner.firstAbility->sync.ability = nullptr;
        }
        break;
    case LootType::Medpack:
        if (AbstractAbility* own = character.secondAbility->OriginalAbility()) {
            // Takes no more than still fits. With room for 1 and 3 in the box, 1 changes hands and
            // 2 stay, so LeaveBox keeps the box open for others. A character without a second
            // ability takes none.
            const int taken = std::min(AbstractAbility::COUNT_MAX - own->syncData.currentCount, MedpacksOf(owner));
            own->syncData.currentCount += taken;
            owner.secondAbility->OriginalAbility()->syncData.currentCount -= taken;
        }
        return; // it is no loot of his own
    default:
        break;
    }
    character.battleRoyaleLogic->UpdateSelectedLoot(id);
}

GameTime BattleRoyaleLootBox::GetLockTimestamp() const {
    return EndOfChoice();
}

int BattleRoyaleLootBox::UnlocksAmount() const {
    return _syncIntVar->GetValue(0);
}

void BattleRoyaleLootBox::ProcessBoxOpenFinished() {
    // Has to be read before the value is set. The value is set to 1 and not counted up, so a
    // second opening changes nothing and isn't logged.
    const bool isFirst = UnlocksAmount() == 0;
    _syncIntVar->SetValue(0, 1);
    const Game::Character* opener = Character();
    AbstractLootBox::ProcessBoxOpenFinished();
    if (BattleTracker* tracker = BattleManager::Instance()->Tracker(); tracker && isFirst)
        tracker->LogLootBox(opener, BoxType());
}

void PostMortemBox::OnEnable() {
    AbstractBox::OnEnable();
    // This is only for show, so a server skips it, as does a box without a trigger name.
    if (!NetworkEnviroment::IsServer() && !_spawnTriggerName.empty())
        GetAnimator()->SetTrigger(_spawnTriggerName);
}

int PostMortemBox::UnlocksAmount() const {
    return _syncIntVar->GetValue(0);
}

void PostMortemBox::Drop() {
    constexpr float radius = 0.5f, height = 1;
    const Engine::Transform& place = Owner->GetTransform();
    Room room = Room::Upright(radius, height);
    room.self = &Owner->GetSceneObject();
    // If the search finds no room, the character's own position serves.
    const Engine::Vector3 ground = room.Find(place.Position(), place.Position()).value_or(place.Position());
    const Engine::Vector3& turn = _dropInfo._startRotationOffset;
    // Only the yaw is taken from the character, however he is tilted: a yaw of 90 and an offset of
    // 45 give 135. The position offset is added in world axes and doesn't turn with him.
    GetTransform().SetPositionAndRotation(ground + _dropInfo._startPositionOffset,
                                          Engine::Quaternion::Euler(turn.x, place.Rotation().Yaw() + turn.y, turn.z));
    SetObjectActive(true);
    // Any motion left over is cleared before the push, so that the throw starts from rest.
    _rigidbody->velocity = _rigidbody->angularVelocity = {};
    _rigidbody->AddForce(_dropInfo._force, _dropInfo._forceMode);
}

void PostMortemBox::ProcessBoxOpenFinished() {
    // Counted up, unlike in a map box, since several can rob the same box one after another.
    _syncIntVar->SetValue(0, UnlocksAmount() + 1);
    Game::Character* opener = Character();
    auto* manager = dynamic_cast<BattleRoyaleLootManager*>(BattleManager::Instance()->GameLogic()->LootManager());
    // For a bot the whole robbery, LeaveBox included, happens inside this request, before the box
    // is reported as opened. Without a manager the report says false and nobody waits for a
    // choice.
    DispatchBoxOpened(manager && manager->RequestDeathBoxLootSelection(*opener, *Owner, EndOfChoice()));
    if (manager)
        StartRoutine(WaitForChoice(*manager));
}

// Whose line breaks can't answer any more, so he takes what a bot would, and lets the next one in.
Engine::Routine PostMortemBox::WaitForChoice(BattleRoyaleLootManager& manager) {
    const auto isChoosing = [this] {
        return HasSomeoneInside() && !ShouldExit();
    };
    // Looks again at each fixed step until the one inside has chosen, has left or is played by a
    // bot.
    while (isChoosing() && !LootHelperBase::IsPlayedByBot(*Character()->Player))
        co_await Engine::FixedStep();
    // Asked once more because the loop also ends when the choice is over. If it isn't, a bot has
    // taken over, and the request makes him take everything without an offer, so the empty
    // deadline goes unused.
    if (isChoosing())
        manager.RequestDeathBoxLootSelection(*Character(), *Owner, {});
}

void PostMortemBox::LeaveBox() {
    // While something is left, only the one inside is sent out and the box stays unlocked. Once it
    // is empty, nobody else is let in.
    if (MedpacksOf(*Owner) > 0 || Owner->battleRoyaleLogic->GotValidLoot())
        _shouldExit = true;
    else
        SetUnlocked(false);
}

} // namespace Game::BattleRoyale

/*
 * Runs what the modes share: the start and end of a battle, death and return, the lists of
 * opponents, the turns of the bots and the tracking of deeds for patches and history. A death
 * reported by a character's health starts a routine that offers a choice of presets, waits out the
 * delay and calls RespawnPlayer, which puts the chosen character into play. The opponent lists are
 * kept by team and hold plain pointers, so they must be rebuilt when someone falls, returns or
 * changes his active character, and cleared of whoever is removed. Much of this is done only on
 * the host or the server.
 */
#include "battle/rules/AbstractGameLogic.h"

#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleTriggers.h"
#include "battle/BattleUIHelper.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "bots/AbstractBehaviour.h"
#include "bots/Grid.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "session/ServerRespawnState.h"
#include "weapons/missiles/Mine.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

// The synced number may be absent from the scene. IntSync() dereferences it without a test, so
// only modes that have one may call it.
REFLECT(AbstractGameLogic, Engine::Component, FIELD(_intSync, Engine::MayBeMissing), FIELD(_gameDuration),
        FIELD(_overtimeLimit))

namespace {

// Keeps the order of those that stay.
template <class T>
void SetMember(std::vector<T*>& list, T* element, bool belongs) {
    // Calling this again with the same answer changes nothing, so the rebuilds can run as often as
    // needed without duplicates. Whoever comes back after being taken out goes to the end.
    const auto found = std::find(list.begin(), list.end(), element);
    if (belongs && found == list.end())
        list.push_back(element);
    else if (!belongs && found != list.end())
        list.erase(found);
}

void LoseUltimateProgress(const Character& character) {
    for (const CharacterLogic::AbilityLogic* place : {character.firstAbility, character.secondAbility})
        if (place && place->Ability())
            place->Ability()->syncData.ultimateProgress = 0;
    if (character.dash && character.dash->Ability())
        character.dash->Ability()->syncData.ultimateProgress = 0;
}

// Until his first input comes he stands still, as he does on his device. A bot would run on meanwhile.
void AwaitInput(BattleManager::Player& player, Character& avatar) {
    // The old input is dropped, or the character would go on with the keys held before. The fresh
    // time also starts the patience of IsAwaited anew.
    player.lastInput = {};
    if (NetworkEnviroment::IsServer() && player.HasLine()) // who has left isn't back because his bot is
        player.lastInputTime = NetworkEnviroment::Now();
    avatar.input->ModifyInput(player.lastInput, nullptr, nullptr, 0);
    avatar.input->ApplyInput(player.lastInput);
}

// Whoever has lost his line is back within seconds, as a rule. Until then no bot ends what he was at: he keeps his car,
// gun or toy, stays unseen, and holds his shield.
bool IsAwaited(const BattleManager::Player& player, const Character& avatar, const AI::AbstractBehaviour& ai) {
    constexpr float patience = 10; // seconds since his last input
    const auto isUsed = [](const CharacterLogic::AbilityLogic* place) {
        const AbstractAbility* ability = place ? place->Ability() : nullptr;
        return ability && (ability->IsActive() || ability->syncData.isActive); // a raised shield only says the latter
    };
    // A time of zero means that no input has come yet, and then nobody is waited for. With an
    // ability in use and the last input 4 seconds ago the bot holds still; after 11 seconds it
    // takes over, even if the ability is still running.
    return !player.isBot && player.lastInputTime > GameTime() && !HasPassed(player.lastInputTime, patience) &&
           (ai.WantsToGetOut() || isUsed(avatar.firstAbility) || isUsed(avatar.secondAbility));
}

} // namespace

// The choice may have changed while the match was loading. Who plays himself comes in when he has joined.
void AbstractGameLogic::TakeChosenAvatar(Player& player) {
    // Nothing to do if the choice is already in play. Without stats or meta presets there is
    // nothing the new choice could be written to or read from.
    if (player.activeAvatar == player.activePreset || !player.CurrentStats() || player.metaPresets.empty())
        return;
    player.activeAvatar = player.activePreset;
    player.CurrentStats()->metaPreset = player.ActiveMetaPreset();
    for (std::size_t i = 0; i < player.avatars.size(); ++i) {
        if (!player.avatars[i])
            continue;
        Character& avatar = *player.avatars[i];
        // The characters not chosen are switched off in the same pass. Scene object, battle entity
        // and synced flag are set together, since RebuildEnemies goes by the flag alone.
        const bool isActive = (player.isBot || player.aiControlled) && static_cast<int>(i) == player.activePreset;
        avatar.SetActive(isActive);
        avatar.BattleEntity()->SetEnabled(isActive);
        avatar.battleLogic->sync.isActiveAvatar = isActive;
    }
}

void AbstractGameLogic::StartBattle() {
    if (!NetworkEnviroment::IsHost())
        return;
    // This has to come before RebuildEnemies, which reads the active flags set here.
    if (NetworkEnviroment::IsServer())
        for (const auto& player : Battle().GetPlayers())
            TakeChosenAvatar(*player);
    RebuildEnemies();
    RebuildTargets();
    // Unlike the other two lists, this one is filled from the whole world at the start of the
    // battle, without asking about health. RebuildEnemies and RebuildTargets don't touch it.
    for (std::size_t team = 0; team < _bEnemies.size(); ++team) {
        _bEnemies[team].clear();
        for (const Engine::Ref<BattleEntity>& entity : *NetworkEnviroment::World().GetComponents<BattleEntity>())
            if (entity && entity->teamId != static_cast<TeamId>(team))
                _bEnemies[team].push_back(entity.Get());
    }
    if (HasProperty(Property::GivePatches))
        for (const auto& player : Battle().GetPlayers())
            player->patchState.RoundStarted();
}

const std::vector<PlayerPatchState*>& AbstractGameLogic::PatchStates() {
    // The same vector is refilled for each caller, so a reference from an earlier call shows the
    // new contents.
    _patchStates.clear();
    for (const auto& player : Battle().GetPlayers())
        _patchStates.push_back(&player->patchState);
    return _patchStates;
}

void AbstractGameLogic::FinishBattle(TeamId winnerTeam) {
    if (!NetworkEnviroment::IsHost() || !HasProperty(Property::GivePatches))
        return;
    // Each state gets the list of all of them, its own included. PatchStates mustn't be called
    // again inside the loop, as it would refill the vector being walked.
    const std::vector<PlayerPatchState*>& all = PatchStates();
    for (PlayerPatchState* state : all)
        state->RoundOver(winnerTeam, all);
}

void AbstractGameLogic::SetupOnHealthEvents(Player& player, int avatarIndex) {
    // The character at this index must exist. The handlers keep a reference to the player, so he
    // has to outlive them. Revivals count only once the game has started, whereas deaths count
    // until it is finished.
    Health& health = *player.avatars[avatarIndex]->Health();
    health.onRevive.Add(this, [this, &player] {
        if (Battle().IsGameStarted)
            OnPlayerReviveEvent(player);
    });
    health.onDeath.Add(this, [this, &player](const Health::DeathInfo& info) {
        if (!Battle().IsGameFinished)
            OnPlayerDeathEvent(player, info);
    });
}

void AbstractGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    if (Player::Stats* stats = player.CurrentStats())
        stats->IsDead = true;
    // The time must be set before the routine starts, because OfferPresets reads it without a
    // test.
    player.LastDeathTime = NetworkEnviroment::Now();
    // Zombies don't come back by this way. The routine gets a shared pointer, which keeps the
    // player alive while it waits.
    if (player.teamId != TeamId::ZOMBIE)
        StartRoutine(OnPlayerDeathRoutine(player.shared_from_this(), info.damageDealer.character.Get()));
}

void AbstractGameLogic::PickBotPreset(Player& player) {
    constexpr int mostTries = 101;
    const auto choice = Vexnet::GetMessage<PresetSelectedMessage>();
    // Presets are drawn blindly until one is allowed. Offline the first draw is taken; otherwise,
    // if all 101 are refused, the bot keeps the preset he had.
    for (int i = 0; i < mostTries; ++i) {
        choice->presetIndex = Utils::RandomUtils::Next(static_cast<int>(player.presets.size()));
        if (!NetworkEnviroment::IsOffline() && !ServerRespawnState::CanSelectPreset(*choice, player.id))
            continue;
        player.activePreset = choice->presetIndex;
        if (NetworkEnviroment::IsServer())
            ServerRespawnState::HandleSelectPreset(*choice, player.id);
        return;
    }
}

void AbstractGameLogic::OfferPresets(Player& player, Character* killer) {
    auto message = Vexnet::GetMessage<SelectPresetMessage>();
    message->killerData = SelectPresetMessage::CreateKillerDataForCharacter(killer);
    // A killer that belongs to no player isn't passed on as a character.
    if (!BattleManager::GetPlayer(killer))
        message->killerData.killer = nullptr;
    message->activePresetIndex = player.activePreset;
    std::copy_n(player.isPresetBlocked.begin(),
                std::min(player.isPresetBlocked.size(), message->isPresetBlocked.size()),
                message->isPresetBlocked.begin());
    message->selectPresetPenalty = 0;
    // The mode sets its penalty first, as the time since death is taken off it afterwards. With a
    // penalty of 8 seconds, a player whose line returns 3 seconds after his death is told 5. Right
    // after a death hardly anything is taken off.
    ModifySelectPresetMessageForPlayer(*message, player);
    message->selectPresetPenalty -= (NetworkEnviroment::Now() - *player.LastDeathTime).InSeconds();
    Battle().SendSelectPresetMessage(std::move(message), player.id);
}

void AbstractGameLogic::WelcomeBack(Player& player) {
    player.lastInputTime = NetworkEnviroment::Now(); // he is here, though he can't move while he is out
    Character* avatar = player.ActiveAvatar();
    if (!avatar)
        return;
    // The living just stand still until they give input. The dead get the offer again if they can
    // return at all, and the test for a time of death is what OfferPresets relies on.
    if (!avatar->Health()->IsDead)
        AwaitInput(player, *avatar);
    else if (player.LastDeathTime && !HasOneLife() && !Battle().IsGameFinished)
        OfferPresets(player, player.LastKiller.Get());
}

Engine::Routine AbstractGameLogic::OnPlayerDeathRoutine(std::shared_ptr<Player> player, Character* killer) {
    player->respawnDelay = GetRespawnDelay(*player);
    // About half of the deaths of a bot make him try another preset; otherwise he returns with the
    // one he had.
    if (player->isBot && Engine::Random::Rules().Value() < 0.5f)
        PickBotPreset(*player);
    if (NetworkEnviroment::IsServer()) {
        ServerRespawnState::HandleDeath(*player);
        OfferPresets(*player, killer);
    }
    const Character* avatar = player->ActiveAvatar();
    if (NetworkEnviroment::IsOffline() && avatar && avatar->battleLogic->isLocal)
        Battle().BattleUIHelper().HandleOfflineSelectPreset(player->respawnDelay, *player, killer);
    // The preset is read only after the wait, in RespawnPlayer, so a choice made during the delay
    // still counts. The match may have ended meanwhile, hence the second look. The killer is a
    // plain pointer and isn't used beyond this point.
    co_await Engine::Seconds(player->respawnDelay);
    if (Battle().IsGameFinished)
        co_return;
    RespawnPlayer(player.get(), true);
    OnPlayerDeathRoutineEnd(*player);
}

// Order matters here: the chosen preset becomes the active avatar, then he is placed, revived and
// flagged as active, and only then are the enemies rebuilt. If the room finds no place near the
// respawn point, the point itself is used.
void AbstractGameLogic::RespawnPlayer(Player* player, bool rebuildEnemies) {
    if (Battle().IsGameFinished)
        return;
    if (!player) {
        Engine::Log::Error("Player respawn failure: player is NULL");
        return;
    }
    player->activeAvatar = player->activePreset;
    if (!player->ActiveAvatar())
        return;
    // Each return adds a new entry of stats, so the death mark and the preset of the last life
    // stay with the old one.
    player->stats.emplace_back().metaPreset = player->ActiveMetaPreset();

    Character& avatar = *player->ActiveAvatar();
    // Where there are no such places, everybody stays in his own.
    if (const Engine::Transform* point = GetRespawnPoint(player->teamId))
        avatar.GetTransform().SetPositionAndRotation(Room::OfPerson(&avatar.GetSceneObject())
                                                         .Find(point->Position(), point->Position())
                                                         .value_or(point->Position()),
                                                     point->Rotation());
    // The bit is flipped, not set, so that each teleport changes it, even two in a row.
    if (Vexnet::SyncTransformComponent* sync = avatar.SyncTransform())
        sync->ServerTeleporatationBit = !sync->ServerTeleporatationBit;
    MineActivationTrigger::ClearFor(avatar);
    avatar.Health()->Revive();

    for (std::size_t i = 0; i < player->avatars.size(); ++i) {
        if (!player->avatars[i])
            continue;
        CharacterLogic::BattleLogic& logic = *player->avatars[i]->battleLogic;
        logic.sync.isActiveAvatar = static_cast<int>(i) == player->activeAvatar;
        // Where everybody has one loadout, the player chose none.
        if (logic.sync.isActiveAvatar && logic.isLocal && player->avatars.size() > 1) {
            if (ClientManager::Instance()->IsTraining()) // with his own loadouts, of which several may have this hero
                Account::Instance().SetActivePreset(static_cast<int>(i));
            else
                Account::Instance().ActivatePresetOf(player->presets[i].hero.id);
        }
        // Progress is lost only by the characters left on the bench. Returning with the same one
        // keeps it.
        if (!logic.sync.isActiveAvatar && NetworkEnviroment::IsHost())
            LoseUltimateProgress(*player->avatars[i]);
    }
    // This must follow the revival and the flags above, as the lists take in only active
    // characters who are capable. Whoever passes false has to rebuild them himself.
    if (rebuildEnemies)
        RebuildEnemies();

    AwaitInput(*player, avatar);
    TrackRevive(*player);
    if (BattleTracker* tracker = Battle().Tracker())
        tracker->LogSpawn(avatar);
}

void AbstractGameLogic::RebuildEnemies() {
    for (Character* character : Battle().Characters()) {
        // To be in a list he must be capable, be his player's active character and, where he has
        // fall logic, be a valid target by it.
        const bool isThere = character->Health()->IsCapable() && character->battleLogic->sync.isActiveAvatar &&
                             (!character->fallLogic || character->fallLogic->IsValidAttackTarget());
        const TeamId own = character->Team();
        // A list holds those whom that team may attack: a character of team 1 goes into every list
        // but that of team 1. Someone who isn't there is taken out of all of them.
        for (std::size_t team = 0; team < _enemies.size(); ++team)
            SetMember(_enemies[team], character, isThere && own != static_cast<TeamId>(team));
    }
}

void AbstractGameLogic::RebuildTargets() {
    if (!NetworkEnviroment::World().HasComponents<BattleTarget>())
        return;
    for (const Engine::Ref<BattleTarget>& target : *NetworkEnviroment::World().GetComponents<BattleTarget>()) {
        if (!target)
            continue;
        const bool isThere = target->IsActiveInHierarchy() && target->Health()->IsCapable();
        for (std::size_t team = 0; team < _targets.size(); ++team)
            SetMember(_targets[team], target.Get(), isThere && target->teamId != static_cast<TeamId>(team));
    }
}

// The lists hold plain pointers, so this is needed before a character is destroyed. The targets
// are left as they are.
void AbstractGameLogic::RemoveCharacter(const Character& character) {
    for (auto& enemies : _enemies)
        std::erase(enemies, &character);
    for (auto& enemies : _bEnemies)
        std::erase(enemies, character.BattleEntity());
}

void AbstractGameLogic::UpdateAI() {
    // One call lets at most one bot think, which spreads their cost over many updates. The loop
    // looks for the one whose last turn is longest ago, and on a tie the earlier player goes
    // first.
    Player* next = nullptr;
    for (const auto& player : Battle().GetPlayers()) {
        Character* avatar = player->ActiveAvatar();
        // Nothing is applied to characters steered by their own player or played from a record, so
        // their input isn't overwritten.
        if (!player->aiControlled || !avatar || avatar->NetworkIdentity()->recordStatus == Vexnet::RecordStatus::Play)
            continue;
        const AI::AbstractBehaviour* ai = player->ActiveAI();
        if (!ai || avatar->battleLogic->spawnData.inputSequence || IsAwaited(*player, *avatar, *ai)) {
            // A recording moves it, or nobody does.
            PlayerInput still;
            avatar->input->ModifyInput(still, nullptr, nullptr, 0);
            avatar->input->ApplyInput(still);
            avatar->input->ApplyActionInput({});
            continue;
        }
        if (!avatar->Health()->IsDead && ai->IsActiveAndEnabled() &&
            (!next || player->aiUpdateTime < next->aiUpdateTime))
            next = player.get();
    }
    if (!next)
        return;
    // The grid is brought up to date after everybody's turn.
    AI::Grid* grid = AI::Grid::Instance();
    // If even the one who has waited longest had his turn after the last grid update, then all
    // have. With the grid updated at 10.0 and turns at 10.1 and 10.2, the earliest is 10.1, so the
    // grid is next. That call lets no bot think.
    if (grid && next->aiUpdateTime >= grid->UpdateTime()) {
        grid->UpdateGrid();
        return;
    }
    next->ActiveAI()->UpdateLogic();
    // The new time sends him to the back of the queue. Without it he would be picked again and
    // again.
    next->aiUpdateTime = NetworkEnviroment::Now();
}

void AbstractGameLogic::UpdateCharactersUpdateTicks() {
    // Characters on the bench are counted too, not only the active ones.
    for (const auto& player : Battle().GetPlayers())
        for (Character* avatar : player->avatars)
            if (avatar)
                ++avatar->UpdateTick;
}

// Tracking belongs to the host and stops when the game is finished. The tracking methods ask this
// first, then whether the mode gives patches.
bool AbstractGameLogic::DoNotTrack() const {
    return !NetworkEnviroment::IsHost() || Battle().IsGameFinished;
}

void AbstractGameLogic::TrackRevive(Player& player) {
    if (!DoNotTrack() && HasProperty(Property::GivePatches))
        player.patchState.Revive();
}

void AbstractGameLogic::TrackHostileAction(const Character* character) {
    if (!DoNotTrack() && HasProperty(Property::GivePatches))
        if (Player* player = BattleManager::GetPlayer(character))
            player->patchState.MadeHostileAction();
}

void AbstractGameLogic::TrackDance(const Character& dancer, const HeroEmotionData& emotion) {
    if (!DoNotTrack() && HasProperty(Property::GivePatches) && dancer.Player)
        dancer.Player->patchState.TrackDance(emotion.id, emotion.Rarity());
}

void AbstractGameLogic::TrackDamage(int amount, const Character& target, const ImpactDealer& dealer) {
    if (DoNotTrack() || !HasProperty(Property::GivePatches))
        return;
    Player* dealerPlayer = BattleManager::GetPlayer(dealer.character.Get());
    // Damage to one's own team earns the dealer nothing, but the one hit still has it counted as
    // received.
    if (dealerPlayer && dealer.character->Team() != target.Team())
        dealerPlayer->patchState.EmitDamage(amount);
    if (target.Player)
        target.Player->patchState.ReceiveDamage(amount);
}

void AbstractGameLogic::ChangeLowHealthStatus(const Character& character, bool isLow) {
    if (!DoNotTrack() && HasProperty(Property::GivePatches) && character.Player)
        character.Player->patchState.ChangeLowHealthStatus(isLow);
}

void AbstractGameLogic::TrackAndLogKill(Character& target, const ImpactDealer& dealer) {
    if (DoNotTrack() || !target.BattleEntity())
        return;
    Player* killer = BattleManager::GetPlayer(dealer.character.Get());
    const TeamId targetTeam = target.Team();
    // Zombies are left out of this part unless they are NPCs. The trigger further down fires for
    // them as well.
    if (targetTeam != TeamId::ZOMBIE || target.battleLogic->IsNPC()) {
        // From beyond the grave, on who sent him there.
        const bool isRevenge = killer && dealer.character != &target && killer->LastKiller == &target &&
                               dealer.character->Health()->IsDead;
        // WelcomeBack reads this to tell a returning player who killed him.
        if (target.Player)
            target.Player->LastKiller = dealer.character;
        if (HasProperty(Property::GivePatches) && target.Player) {
            // Kill and death get the same time.
            const GameTime now = NetworkEnviroment::Now();
            // The kill is credited only across teams, and not for zombies. The victim's death is
            // recorded in any case, with null if no player dealt it.
            if (killer && dealer.character->Team() != targetTeam && targetTeam != TeamId::ZOMBIE)
                killer->patchState.Kill(PatchStates(), target.Player->patchState, dealer.damageType, now);
            target.Player->patchState.Die(killer ? &killer->patchState : nullptr, dealer.damageType, now);
        }
        if (BattleTracker* tracker = Battle().Tracker())
            tracker->LogKill(target, dealer, isRevenge);
    }
    if (TriggerKillComponent* trigger = Battle().KillTrigger()) {
        // Dealer and victim must be filled in before the trigger fires, or it would go off with
        // those of the last kill.
        trigger->damageDealer = dealer;
        trigger->victim = &target;
        trigger->Trigger();
    }
    if (target.Player && dealer.character && dealer.character->battleLogic)
        dealer.character->battleLogic->ProcessPlayerKill(&target);
}

void AbstractGameLogic::TryPutRespawnPointOnGround(Engine::Transform& point) {
    Room room = Room::OfPerson();
    room.climb = 1.5f;
    room.drop = 20;
    // If no ground is found within these limits, the point stays where it was.
    if (const auto ground = room.GroundBelow(point.Position()))
        point.SetPosition(*ground);
}

void AbstractGameLogic::SubscribeToCheats() {
    _hasCheatsSubscription = true;
    Battle().OnCheatMessage.Add(this, &AbstractGameLogic::OnCheatMessage);
}

void AbstractGameLogic::UnsubscribeFromCheats() {
    _hasCheatsSubscription = false;
    // The battle may be gone by now, so the instance is tested here; Battle() would dereference it
    // blindly.
    if (BattleManager* battle = BattleManager::Instance())
        battle->OnCheatMessage.Remove(this, &AbstractGameLogic::OnCheatMessage);
}

void AbstractGameLogic::OnCheatMessage(CheatCommand command, Character* character) {
    if (command == CheatCommand::KillSelf && character)
        character->Health()->ForceSetValue(0, {});
}

void AbstractGameLogic::CopyTo(AbstractGameLogic& other) const {
    // The lists go along so that the new logic knows the opponents before its first rebuild. The
    // cheat subscription isn't handed over, since it is bound to this object, and the patch states
    // are refilled whenever they are needed.
    other._intSync = _intSync;
    other._gameDuration = _gameDuration;
    other._overtimeLimit = _overtimeLimit;
    other._enemies = _enemies;
    other._bEnemies = _bEnemies;
    other._targets = _targets;
}

} // namespace Game

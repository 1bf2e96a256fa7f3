/*
 * Hangs a status over the characters of a battle and settles anew in each frame what it tells.
 * LateUpdateComponent binds the statuses on the first frame that has a target, goes through them
 * from the nearest to the farthest, and UpdateElement gathers a Sight that Tell, ShowEmotion and
 * AskForRoom then read. Emotions arrive by message and wait in the status until a frame can show
 * them. Floating texts are reused in turn and start where the target's own status was last
 * projected. OnScreenDisable hides the statuses but keeps them, and the next frame with a target
 * binds them again.
 */
#include "ui/battle/icons/CharactersIcons.h"

#include "battle/BattleEntity.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/tutorial/TutorialLogic.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/BattleSounds.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/VisualBehaviour.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/icons/CharacterStatus.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/GradientBlinkGroup.h"

#include <algorithm>
#include <functional>

namespace Game::UI::GameScreenComponents {

using Engine::Vector2;
using Engine::Vector3;

REFLECT(CharacterFloatingText, Utils::FastBehaviour, FIELD(_rectTransform), FIELD(_canvasGroup), FIELD(_text),
        FIELD(_duration), FIELD(_offset), FIELD(_movementCurve), FIELD(_alphaCurve))
REFLECT(CharactersIcons, GameScreenComponent, FIELD(_root), FIELD(_iconTemplate), FIELD(_floatingTextTemplate),
        FIELD(_offset), FIELD(_alliesGradient), FIELD(_enemyGradient), FIELD(_teammateColor))

void CharacterFloatingText::Awake() {
    AddEvent(EventType::OnUpdate);
    Hide();
}

void CharacterFloatingText::Show(const std::string& text, Vector2 position) {
    _initialPosition = position;
    _rectTransform->SetAnchoredPosition(position);
    _timer = 0;
    _text->SetText(text);
    SetObjectActive(true);
}

void CharacterFloatingText::MakeRoom() {
    // Moves the starting point, not the text itself: OnUpdateEvent adds the way covered so far.
    // From y = 100, a text 30 high goes on from 130.
    _initialPosition.y += _text->GetLayoutSizes(Engine::RectTransform::Axis::Vertical).preferred;
}

void CharacterFloatingText::Hide() {
    SetObjectActive(false);
}

void CharacterFloatingText::OnUpdateEvent() {
    _timer += Engine::Time::DeltaTime();
    const float share = _timer / _duration;
    _canvasGroup->alpha = _alphaCurve.Evaluate(share);
    _rectTransform->SetAnchoredPosition(_initialPosition + _offset * _movementCurve.Evaluate(share));
    // The last step may overshoot: with a duration of 1, 0.99 s and a frame of 0.03 s give 1.02,
    // so a test for equality would miss the end.
    if (share >= 1)
        Hide();
}

void CharactersIcons::Init() {
    constexpr int texts = 5;
    for (int i = 0; i < texts; ++i)
        _floatingTexts.push_back(&Engine::Instantiate(*_floatingTextTemplate, &_root->GetTransform()));
    Friends::Instance().onChanged.Add(
        this, [this](const Friends::Players&, const Friends::Players&) { OnGroupChanged(nullptr); });
}

void CharactersIcons::ShowFloatingText(const std::string& text) {
    // Goes before Show, which sets the starting point of the new text afresh. The other way round,
    // the new one would be pushed up by its own height too.
    for (CharacterFloatingText* earlier : _floatingTexts)
        earlier->MakeRoom();
    _floatingTexts[_nextFloatingTextIndex]->Show(text, _targetPosition);
    _nextFloatingTextIndex = (_nextFloatingTextIndex + 1) % _floatingTexts.size();
}

void CharactersIcons::OnScreenEnable(Character*) {
    auto& onEmotion = BattleManager::Instance()->OnHeroEmotionMessage;
    // Removed first, so that two enablings in a row still leave one handler.
    onEmotion.Remove(this, &CharactersIcons::OnHeroEmotionMessage);
    onEmotion.Add(this, &CharactersIcons::OnHeroEmotionMessage);
}

// Also runs at the end of the game, through OnGameOver. Without the cleared flag the statuses
// would keep their old owners in the next battle.
void CharactersIcons::OnScreenDisable() {
    for (CharacterStatus* status : _elements) {
        status->HideAll();
        status->SetObjectActive(false);
    }
    _isInitialized = false;
    if (BattleManager* battle = BattleManager::Instance())
        battle->OnHeroEmotionMessage.Remove(this, &CharactersIcons::OnHeroEmotionMessage);
}

void CharactersIcons::OnHeroEmotionMessage(Data::HeroEmotionId emotion, Character* character) {
    const auto status = std::ranges::find(_elements, character, &CharacterStatus::Owner);
    if (status != _elements.end())
        (*status)->emotionId = emotion;
}

// Players first, then what fights without one.
void CharactersIcons::InitElements(const Character& target) {
    _isInitialized = true;
    std::vector<Character*> characters;
    const std::vector<Character*>& all = BattleManager::Instance()->Characters();
    const auto isZombie = [](const Character* character) {
        return character->Team() == TeamId::ZOMBIE;
    };
    // The order decides who is left out, as the resize below cuts from the end: of 70 others and
    // 20 zombies, the last 10 zombies go without a status. A zombie that isn't an NPC gets none.
    std::ranges::copy_if(all, std::back_inserter(characters), std::not_fn(isZombie));
    std::ranges::copy_if(all, std::back_inserter(characters), [&](const Character* character) {
        return isZombie(character) && character->battleLogic->IsNPC();
    });
    characters.resize(std::min(characters.size(), MaxElements));
    // Statuses are made just for the shortfall: with 12 kept from before and 8 characters none is
    // added, and the first 8 are bound again.
    while (_elements.size() < characters.size())
        _elements.push_back(&Engine::Instantiate(*_iconTemplate, &_root->GetTransform()));
    for (std::size_t i = 0; i < characters.size(); ++i)
        Follow(*_elements[i], *characters[i], target);
}

void CharactersIcons::Follow(CharacterStatus& status, Character& character, const Character& target) const {
    using DrawMode = CharacterStatus::DrawMode;
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const TeamId team = character.Team();
    // A spectator has no side, so nobody is his ally. For him hasAllyLook below gives the friendly
    // look to SWAT.
    const bool isAlly = !isSpectator && team == target.Team();
    const bool isZombieMode = BattleManager::Instance()->MissionType() == MissionType::ZombieMode;
    // The first case that fits wins, so a local character is Player even if the settings say
    // spectator.
    const DrawMode mode = character.battleLogic->isLocal ? DrawMode::Player
                          : isSpectator                  ? DrawMode::Spectator
                          : !isAlly                      ? DrawMode::Enemy
                          : isZombieMode                 ? DrawMode::AllyInZombieMode
                                                         : DrawMode::Ally;
    const bool hasAllyLook = isAlly || (isSpectator && team == TeamId::SWAT);
    status.SetObjectActive(true);
    status.Gradient().SetGradient(hasAllyLook ? _alliesGradient : _enemyGradient);
    status.Follow(character, mode);
    const UIConfig& look = UIConfig::Instance();
    status.SetHealthBarColor(mode == DrawMode::Player ? look.whiteColor
                             : hasAllyLook            ? look.lightBlueColor
                                                      : look.orangeColor);
    // Needs Follow and SetHealthBarColor before it: the name is read from the owner, and the arrow
    // of an unmarked character borrows the bar's color.
    ShowName(status);
    status.HideAll();
}

void CharactersIcons::ShowName(CharacterStatus& status) const {
    using DrawMode = CharacterStatus::DrawMode;
    const CharacterLogic::BattleLogic& owner = *status.Owner()->battleLogic;
    const bool isAlly = status.Mode() == DrawMode::Ally || status.Mode() == DrawMode::AllyInZombieMode;
    // An enemy where everybody is for himself.
    const bool isMate = !owner.isLocal && Group::Instance().GetGroupMember(owner.playerId);
    const std::string name = Utils::StringUtils::ToUpper(NameInMatch(owner));
    // Whoever watches has come for his friends, whichever side they are on.
    const bool isMarked = status.Mode() == DrawMode::Spectator
                              ? isMate || Friends::Instance().IsAlreadyFriend(owner.playerId)
                              : isMate && isAlly;
    // Both are set on each call, also for the unmarked, so that whoever has left the squad loses
    // its color again.
    status.SetNickname(name, isMarked ? std::optional(_teammateColor) : std::nullopt);
    status.SetPointerColor(isMarked ? _teammateColor : status.HealthBarColor());
}

// Somebody may leave the squad and fight on, or leave the match to a bot.
void CharactersIcons::OnGroupChanged(const Meta::GroupInfo*) {
    for (CharacterStatus* status : _elements)
        if (status->Owner())
            ShowName(*status);
}

void CharactersIcons::LateUpdateComponent(Character* target, bool) {
    if (target && !_isInitialized)
        InitElements(*target);
    const Icons::CameraData camera(Camera());
    _canvasRect = CanvasRectTransform().GetRect();
    std::vector<CharacterStatus*> nearestFirst = _elements; // they take their places in this order
    // The squared distance sorts as the distance does: 3 and 5 metres become 9 and 25. A status
    // whose owner is gone counts as 0 and comes early, but the loop below just switches it off.
    if (target)
        std::ranges::sort(nearestFirst, {}, [target](const CharacterStatus* status) {
            const Character* owner = status->Owner();
            return owner ? (owner->WorldPosition() - target->WorldPosition()).SqrMagnitude() : 0;
        });
    for (CharacterStatus* status : nearestFirst) {
        const Character* owner = status->Owner();
        if (!target || !owner || !owner->battleLogic->sync.isActiveAvatar)
            status->SetActive(false);
        else
            UpdateElement(*status, *target, camera);
    }
}

std::optional<Vector2> CharactersIcons::FindName(const Character& character) const {
    const auto status = std::ranges::find(_elements, &character, &CharacterStatus::Owner);
    if (status == _elements.end() || !(*status)->IsNameShown())
        return std::nullopt;
    return (*status)->RectTransform().AnchoredPosition();
}

void CharactersIcons::UpdateElement(CharacterStatus& status, const Character& target, const Icons::CameraData& camera) {
    const Character& character = *status.Owner();
    const Controllable* seat = character.CurrentControllable();
    // In a seat with a health of its own, the bar, the injury and the death are the seat's: 300 of
    // 1000 left there shows 0.3, whatever the character himself has.
    const Health& health = seat && seat->Health() ? *seat->Health() : *character.Health();
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const Vector3 head = status.HeadPosition() + Vector3::Up() * _offset;
    Sight sight;
    sight.place = Icons::GetOnScreenPositionInfo(head, {}, camera, _canvasRect, *_root);
    const Vector2 place = Icons::GetIconCanvasPosition(sight.place, _canvasRect);
    // Kept before the returns below, so that floating texts still follow the target while its own
    // status is hidden.
    if (&character == &target)
        _targetPosition = place;
    sight.isAlly = character.Team() == target.Team();
    sight.isMarked = character.buffLogic->HasActiveBuff(BuffData::Family::MarkTarget);
    sight.isOpponent = Screen().Signs()->Opponent() == &character;
    sight.isHunted = BattleManager::Instance()->GameLogic()->GetPriorityTarget(target.Team()) == &character;
    sight.isAttacker = !sight.isAlly && character.aim->sync.aimTarget.Get() == target.BattleEntity();
    // Must come before isCandidate, which the chat icon alone could make true for an enemy out of
    // view.
    if (!sight.isAlly && !isSpectator && AI::CharacterExtensions::IsFullyInvisible(&character)) {
        status.emotionId = {};
        status.ShowingChatIcon = false; // it would go along with him
    }
    const auto* look = character.visual ? character.visual->VisualBehaviour() : nullptr;
    const bool isCandidate = (sight.IsNear() || !sight.place.outOfView || isSpectator || status.ShowingChatIcon) &&
                             !(look && look->IsInBlink);
    // Otherwise it would wait through his death and be shown once he lives again. A living ally
    // out of view keeps his.
    if (health.IsDead)
        status.emotionId = {};
    if (!isCandidate || health.IsDead) {
        status.SetActive(false);
        return;
    }
    status.Injured = health.IsInjured;
    status.SetActive(true);
    // Equal while the game time is still that of the hit. It precedes IsTold, which goes by this
    // gradient's blinking where names are hidden.
    if (health.DealtDamageTiming == GameTime())
        status.Gradient().ResetAll(true);

    sight.isSeen = Screen().Signs()->Sees(character);
    status.UpdateHealthBarSize(health.GetMaxValue());
    status.UpdateHealth(static_cast<float>(health.GetValue()) / static_cast<float>(health.GetMaxValue()));
    // Tell and AskForRoom both read this. The player's own status goes without a name, though
    // IsTold may still give it the bar.
    sight.isNamed = status.Mode() != CharacterStatus::DrawMode::Player && IsTold(status, sight);
    // Runs before this frame's wish is made, so status.sign still answers an earlier one when Tell
    // asks whether it is faint or short.
    Tell(status, sight);
    ShowEmotion(status, sight);
    AskForRoom(status, sight, place);
}

bool CharactersIcons::IsTold(const CharacterStatus& status, const Sight& sight) {
    if (TutorialLogic::Current() || sight.place.outOfView) // in the tutorial names would only distract
        return false;
    // Here neither nearness nor sight counts: he is told while his gradient blinks, and that goes
    // for allies and spectators too.
    if (BattleManager::Instance()->GameLogic()->HidesNames())
        return status.Gradient().IsBlink();
    // So an enemy in view but behind cover is told if he is marked or the opponent, and otherwise
    // to spectators alone.
    return LocalSettings::Instance().IsSpectator || sight.IsNear() || sight.isSeen;
}

void CharactersIcons::Tell(CharacterStatus& status, const Sight& sight) {
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const bool isOther = status.Mode() != CharacterStatus::DrawMode::Player;
    const bool isAway = sight.place.outOfView, isTold = IsTold(status, sight);
    const bool isCovered = isOther && sight.isAlly && !isSpectator && !sight.isSeen && !isAway && !status.Injured;
    status.ShowFaint((isCovered && !status.ShowingChatIcon) || status.sign.IsFaint());
    status.SetRotation(sight.place.angle);
    // A short sign drops the name and keeps the bar, which goes by isTold alone.
    status.ShowNickname(sight.isNamed && !status.sign.IsShort());
    status.UpdateUltimateIcon(isTold || (isAway && (isSpectator || sight.IsNear())));
    const bool isNamelessFight = BattleManager::Instance()->GameLogic()->HidesNames();
    // Where names are hidden, seeing him is enough for the buffs, while name and health wait for
    // the blink.
    status.UpdateBuffIcons((isTold || (isNamelessFight && sight.isSeen)) && !isAway &&
                           status.Owner()->buffLogic->HasBuff());
    status.ShowHealth(isTold, false);
    status.ShowPointer(isOther && !isSpectator && !TutorialLogic::Current() && isAway);
}

// A name stands above its owner, or would seem to be somebody else's. Only who matters most may have it beside his
// head; of others there is only the bar where it would lie on another sign.
void CharactersIcons::AskForRoom(CharacterStatus& status, const Sight& sight, Vector2 place) const {
    using enum SignRoom::Side;
    using enum SignRoom::Worth;
    static constexpr SignRoom::Spot others[] = {{Here, {0, 46}}, {Right}, {Left}}, own[] = {{}};
    SignRoom& room = *Screen().Signs();
    const bool isOwn = status.Mode() == CharacterStatus::DrawMode::Player;
    const bool isAway = sight.place.outOfView;
    const bool isPrey = sight.isHunted && !sight.isAlly; // whose health decides the match, also at arm's length
    const bool isForemost = sight.isSeen && (sight.isOpponent || sight.isAttacker || isPrey);
    SignRoom::Wish wish;
    // The first case that fits gives the worth, so a mate out of view with a chat icon is Calling,
    // not Arrow, and a covered opponent is still Aimed although he isn't foremost.
    wish.worth = sight.isOpponent                   ? Aimed
                 : isForemost                       ? Attacker
                 : status.ShowingChatIcon           ? Calling
                 : isAway                           ? Arrow
                 : isOwn                            ? Own
                 : sight.isMarked || sight.isHunted ? Marked
                 : sight.isAlly                     ? Mate
                                                    : Enemy;
    wish.place = place;
    wish.reach = status.Reach(sight.isNamed);
    // The core is the sign without its name. Whoever is foremost or has no name gets an empty one.
    wish.core = sight.isNamed && !isForemost ? status.Reach(false) : Engine::Rect();
    wish.canFade = !isAway;
    wish.isNeeded = isPrey && sight.isSeen;
    // The foremost may take one of three spots, the rest just the first.
    wish.spots = isAway       ? SignRoom::AtEdge(sight.place.angle)
                 : isOwn      ? SignRoom::Spots(own)
                 : isForemost ? SignRoom::Spots(others)
                              : SignRoom::Spots(others).first(1);
    wish.owner = isAway ? nullptr : status.Owner();
    wish.subject = room.Outline(*status.Owner());
    room.Ask(status.sign, status.RectTransform(), wish);
}

void CharactersIcons::ShowEmotion(CharacterStatus& status, const Sight& sight) const {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(status.emotionId);
    if (!emotion || !emotion->IsQuellicon())
        return;
    const bool isForAll = !emotion->TeamOnly() || LocalSettings::Instance().IsSpectator;
    // The id is kept here, so the question comes up again in later frames. An ally's emotion for
    // the team alone passes this and is shown even out of view.
    if (isForAll && sight.place.outOfView)
        return; // until he comes into view
    // Cleared before the check of sides, so that it is shown once and not in every frame, and an
    // enemy's message to his own team is dropped instead of waiting.
    status.emotionId = {};
    if (!isForAll && !sight.isAlly)
        return;
    status.ShowHeroEmotionIcon(emotion->Icon(), emotion->PrimaryIconColor(), TextsManager::GetText(emotion->Name()),
                               UIConfig::Instance().EmotionIconBattleShowTime());
    BattleSounds::PlaySign(*status.Owner());
}

} // namespace Game::UI::GameScreenComponents

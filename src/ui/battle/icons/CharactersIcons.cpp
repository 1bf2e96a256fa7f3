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
#include "engine/math/Mathf.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/icons/CharacterStatus.h"
#include "ui/battle/log/BattleLog.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/GradientBlinkGroup.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Game::UI::GameScreenComponents {

using Engine::Vector2;
using Engine::Vector3;

REFLECT(CharacterFloatingText, Utils::FastBehaviour, FIELD(_rectTransform), FIELD(_canvasGroup), FIELD(_text),
        FIELD(_duration), FIELD(_offset), FIELD(_movementCurve), FIELD(_alphaCurve))
REFLECT(CharactersIcons, GameScreenComponent, FIELD(_root), FIELD(_log), FIELD(_notice), FIELD(_iconTemplate),
        FIELD(_floatingTextTemplate), FIELD(_offset), FIELD(_alliesGradient), FIELD(_enemyGradient),
        FIELD(_teammateColor), FIELD(_layerMask), FIELD(_smokeVisibilityLayers))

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
    if (share >= 1)
        Hide();
}

void CharactersIcons::Init() {
    constexpr int texts = 5;
    for (int i = 0; i < texts; ++i)
        _floatingTexts.push_back(&Engine::Instantiate(*_floatingTextTemplate, &_root->GetTransform()));
}

void CharactersIcons::ShowFloatingText(const std::string& text) {
    for (CharacterFloatingText* earlier : _floatingTexts)
        earlier->MakeRoom();
    _floatingTexts[_nextFloatingTextIndex]->Show(text, _targetPosition);
    _nextFloatingTextIndex = (_nextFloatingTextIndex + 1) % _floatingTexts.size();
}

void CharactersIcons::OnScreenEnable(Character*) {
    auto& onEmotion = BattleManager::Instance()->OnHeroEmotionMessage;
    onEmotion.Remove(this, &CharactersIcons::OnHeroEmotionMessage);
    onEmotion.Add(this, &CharactersIcons::OnHeroEmotionMessage);
}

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
    std::ranges::copy_if(all, std::back_inserter(characters), std::not_fn(isZombie));
    std::ranges::copy_if(all, std::back_inserter(characters), [&](const Character* character) {
        return isZombie(character) && character->battleLogic->IsNPC();
    });
    characters.resize(std::min(characters.size(), MaxElements));
    while (_elements.size() < characters.size())
        _elements.push_back(&Engine::Instantiate(*_iconTemplate, &_root->GetTransform()));
    for (std::size_t i = 0; i < characters.size(); ++i)
        Follow(*_elements[i], *characters[i], target);
}

void CharactersIcons::Follow(CharacterStatus& status, Character& character, const Character& target) const {
    using DrawMode = CharacterStatus::DrawMode;
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const TeamId team = character.Team();
    const bool isAlly = !isSpectator && team == target.Team();
    const bool isZombieMode = BattleManager::Instance()->MissionType() == MissionType::ZombieMode;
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
    status.SetHealthBarColor(hasAllyLook ? look.lightBlueColor : look.orangeColor);
    ShowName(status);
    status.HideAll();
}

void CharactersIcons::ShowName(CharacterStatus& status) const {
    using DrawMode = CharacterStatus::DrawMode;
    const CharacterLogic::BattleLogic& owner = *status.Owner()->battleLogic;
    const bool isAlly = status.Mode() == DrawMode::Ally || status.Mode() == DrawMode::AllyInZombieMode;
    // An enemy where everybody is for himself.
    const bool isMate = !owner.isLocal && Group::Instance().GetGroupMember(owner.playerId);
    const std::string name = Utils::StringUtils::ToUpper(
        isMate && !owner.isBot ? NameInMatch(owner.playerId, owner.playerName) : owner.playerName);
    // Whoever watches has come for his friends, whichever side they are on.
    const bool isMarked = status.Mode() == DrawMode::Spectator
                              ? isMate || Friends::Instance().IsAlreadyFriend(owner.playerId)
                              : isMate && isAlly;
    status.SetNickname(isMarked ? UIConfig::GetColorizedString(name, _teammateColor) : name);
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
    constexpr Vector2 arrow{14, 14};
    _taken = Screen().Compass()->TakenPlaces(arrow);
    if (const std::optional<Vector2> log = _log->LowerLeft())
        _taken.push_back(Engine::Rect::FromCorners(*log - arrow, _canvasRect.Size()));
    for (CharacterStatus* status : _elements) {
        const Character* owner = status->Owner();
        if (!target || !owner || !owner->battleLogic->sync.isActiveAvatar)
            status->SetActive(false);
        else
            UpdateElement(*status, *target, camera);
    }
    KeepNamesApart();
}

// Of two that would lie on one another the higher one, who is farther away, makes room, and each for the mark of what
// is carried about. Behind the log, a notice and the line below the score none can be read.
void CharactersIcons::KeepNamesApart() const {
    constexpr float leastWidth = 100, gap = 8, height = 30, speed = 10, markHeight = 46;
    std::vector<CharacterStatus*> named;
    std::ranges::copy_if(_elements, std::back_inserter(named), &CharacterStatus::IsNameShown);
    std::ranges::sort(named, {},
                      [](const CharacterStatus* status) { return status->RectTransform().AnchoredPosition().y; });
    struct Taken {
        Vector2 place;
        float width;
    };
    std::vector<Taken> taken;
    const std::optional<Vector2> log = _log->LowerLeft();
    std::optional<Engine::Rect> line = Screen().InGameInfo()->ShownLine();
    if (_notice->IsActiveInHierarchy() && Engine::CanvasGroup::Above(_notice->GetTransform()).alpha > 0)
        line = PlaceOf(*_notice); // which took its place
    const AbstractCompassPointer* pointer = Screen().Compass()->CustomCompassPointer();
    const auto marks = pointer ? pointer->Companions() : std::vector<AbstractCompassPointer::Companion>();
    for (CharacterStatus* status : named) {
        const Vector2 place = status->RectTransform().AnchoredPosition();
        const float width = std::max(leastWidth, status->nameWidth + gap);
        float free = place.y;
        for (const Taken& other : taken)
            if (std::abs(other.place.x - place.x) < (other.width + width) / 2 && free - other.place.y < height)
                free = other.place.y + height;
        constexpr float toMark = (height + markHeight) / 2;
        for (const auto& mark : marks)
            if (mark.owner != status->Owner() && std::abs(mark.place.x - place.x) < (markHeight + width) / 2 &&
                std::abs(mark.place.y - free) < toMark)
                free = mark.place.y + toMark;
        taken.push_back({{place.x, free}, width});
        status->nameLift +=
            (free - place.y - status->nameLift) * Engine::Mathf::Clamp01(Engine::Time::DeltaTime() * speed);
        const Vector2 lifted = place + Vector2{0, status->nameLift};
        status->RectTransform().SetAnchoredPosition(lifted);
        const bool isBehindLog = log && lifted.x + width / 2 > log->x && lifted.y + height / 2 > log->y;
        const bool isBehindLine = line && std::abs(lifted.x - line->Center().x) < (line->width + width) / 2 &&
                                  lifted.y + height > line->Min().y && lifted.y < line->Max().y;
        if (isBehindLog || isBehindLine)
            status->ShowNickname(false);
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
    const Health& health = seat && seat->Health() ? *seat->Health() : *character.Health();
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const Vector3 head = status.HeadPosition() + Vector3::Up() * _offset;
    Sight sight;
    sight.place = Icons::GetOnScreenPositionInfo(head, {}, camera, _canvasRect, *_root);
    Vector2 place = Icons::GetIconCanvasPosition(sight.place, _canvasRect);
    if (sight.place.outOfView)
        Icons::LeaveAll(place, _taken);
    if (&character == &target)
        _targetPosition = place;
    sight.isAlly = character.Team() == target.Team();
    sight.isMarked = character.buffLogic->HasActiveBuff(BuffData::Family::MarkTarget);
    sight.isAimed = target.Health()->IsCapable() && target.aim->sync.aimTarget.Get() == character.BattleEntity();
    if (!sight.isAlly && !isSpectator && AI::CharacterExtensions::IsFullyInvisible(&character)) {
        status.emotionId = {};
        status.ShowingChatIcon = false; // it would go along with him
    }
    const auto* look = character.visual ? character.visual->VisualBehaviour() : nullptr;
    const bool isCandidate = (sight.IsNear() || !sight.place.outOfView || isSpectator || status.ShowingChatIcon) &&
                             !(look && look->IsInBlink);
    if (!isCandidate || health.IsDead) {
        status.emotionId = {};
        status.SetActive(false);
        return;
    }
    status.Injured = health.IsInjured;
    status.SetActive(true);
    if (health.DealtDamageTiming == GameTime())
        status.Gradient().ResetAll(true);

    // In the tutorial names would only distract.
    const bool isTutorial = TutorialLogic::Current();
    const bool isHidden = BattleManager::Instance()->GameLogic()->HidesNames();
    const bool isKnown = !isTutorial && !sight.place.outOfView &&
                         (isSpectator || (!isHidden && sight.IsNear()) || IsSeen(character, target));
    const bool isInfoShown = isHidden ? status.Gradient().IsBlink() : isKnown;
    const bool hasName = status.Mode() != CharacterStatus::DrawMode::Player;
    status.RectTransform().SetAnchoredPosition(place);
    status.SetRotation(sight.place.angle);
    status.ShowNickname(hasName && isInfoShown);
    status.UpdateUltimateIcon(isKnown || isSpectator || sight.IsNear());
    status.UpdateBuffIcons(isKnown && character.buffLogic->HasBuff());
    status.UpdateHealthBarSize(health.GetMaxValue());
    status.UpdateHealth(static_cast<float>(health.GetValue()) / static_cast<float>(health.GetMaxValue()));
    status.ShowHealth(isInfoShown, false);
    status.ShowOffScreenPointer(hasName && !isSpectator && !isTutorial && sight.place.outOfView);
    ShowEmotion(status, sight);
    if (status.ShowingChatIcon)
        status.KeepEmotionOff(Screen().Compass()->TakenPlaces(status.EmotionReach()));
}

bool CharactersIcons::IsSeen(const Character& character, const Character& target) const {
    const bool seesThroughSmoke = target.modificators && target.modificators->hasSmokeVisibility;
    return Screen().GameCamera()->CanSee(&character, seesThroughSmoke ? _smokeVisibilityLayers : _layerMask);
}

void CharactersIcons::ShowEmotion(CharacterStatus& status, const Sight& sight) const {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(status.emotionId);
    if (!emotion || !emotion->IsQuellicon())
        return;
    status.emotionId = {};
    const bool isMeant =
        emotion->TeamOnly() && !LocalSettings::Instance().IsSpectator ? sight.isAlly : !sight.place.outOfView;
    if (isMeant)
        status.ShowHeroEmotionIcon(emotion->Icon(), emotion->PrimaryIconColor(), TextsManager::GetText(emotion->Name()),
                                   UIConfig::Instance().EmotionIconBattleShowTime());
}

} // namespace Game::UI::GameScreenComponents

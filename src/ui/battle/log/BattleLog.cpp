/*
 * Lists the latest kills in rows that are taken from a fixed pool and used in turn. A kill trigger
 * leads to OnLogReceived, which drops kills that shouldn't be listed, fills the oldest row with
 * killer, cause and victim, and moves the others down a step. Each row slides in, waits and hides
 * by its own routine, while the log's routine moves the rows and hides those that leave the panel.
 * The pool has to be filled by InitPool before kills can be listed, and OnScreenEnable starts the
 * listening. The last target decides how names are coloured.
 */
#include "ui/battle/log/BattleLog.h"

#include "battle/BattleEntity.h"
#include "battle/BattleTriggers.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Bytes.h"
#include "engine/math/Mathf.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/log/DeathCause.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(BattleLogElement, Engine::Component, FIELD(_rectTransform), FIELD(_customCanvasGroup), FIELD(_lifeTime),
        FIELD(_appearanceTime), FIELD(_appearanceCurve), FIELD(_deathCauseImage), FIELD(_killerLabel),
        FIELD(_victimLabel), FIELD(_backRectTransform), FIELD(_offset), FIELD(_maxNameLabelWidth),
        FIELD(_truncatedNickLengthParameter))

float BattleLogElement::Write(Engine::UIText& label, const Name& name) const {
    // Measures the text the label holds at that moment, so it is called again after the name may
    // have been cut.
    const auto width = [&] {
        return Engine::LayoutUtility::GetPreferredSize(label.GetRectTransform(), Engine::Axis::Horizontal);
    };
    label.SetEnabled(!name.text.empty());
    label.SetColor(name.color);
    label.SetText(name.text);
    if (width() > _maxNameLabelWidth) {
        std::size_t end = 0;
        // The limit counts letters, not bytes, and leaves room for a clan tag: with a parameter of
        // 10 and tags of up to 4, 14 letters stay. NextLetter moves the end past a whole letter,
        // so none is split.
        const int limit = _truncatedNickLengthParameter + static_cast<int>(ClansConfig::Instance().clanTagCharsLimit);
        for (int left = limit; left > 0 && end < name.text.size(); --left)
            Engine::NextLetter(name.text, end);
        // A name that is wide but has no more letters than the limit stays whole.
        if (end < name.text.size())
            label.SetText(name.text.substr(0, end) + "...");
    }
    // An empty name, as when there is no killer, takes no room in the row.
    const float taken = name.text.empty() ? 0 : width();
    label.GetRectTransform().SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, taken);
    return taken;
}

void BattleLogElement::Init(const Name& killer, const Name& victim, Engine::Sprite* cause) {
    _deathCauseImage->SetSprite(cause);
    const float names = Write(*_killerLabel, killer) + Write(*_victimLabel, victim);
    // Three parts need four gaps: one at each end and two between. Names of 80 and 60, a picture
    // of 30 and an offset of 5 give 80 + 60 + 30 + 20 = 190.
    const float width = names + _deathCauseImage->GetRectTransform().Size().x + 4 * _offset;
    _backRectTransform->SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, width);
    for (const Engine::Graphic* part :
         {static_cast<Engine::Graphic*>(_killerLabel), static_cast<Engine::Graphic*>(_deathCauseImage),
          static_cast<Engine::Graphic*>(_victimLabel)}) {
        Engine::RectTransform& rectangle = part->GetRectTransform();
        rectangle.SetAnchoredPosition({_offset, rectangle.AnchoredPosition().y});
    }
    // The row may still be showing an older kill, whose routine would otherwise hide the new one
    // too early.
    StopAllRoutines();
    StartRoutine(Show(width));
}

void BattleLogElement::Slide(float x) const {
    _backRectTransform->SetAnchoredPosition({x, _backRectTransform->AnchoredPosition().y});
}

// Moves the back from 0 to minus its width, so a row 190 wide ends at -190. The life time starts
// only after the slide.
Engine::Routine BattleLogElement::Show(float width) {
    Slide(0);
    _customCanvasGroup->Show(Fade::None);
    co_await Tween(_appearanceTime, TweenClock::Scaled,
                   [this, width](float share) { Slide(-width * _appearanceCurve.Evaluate(share)); });
    // Sets the exact end, even if the curve doesn't finish at 1.
    Slide(-width);
    co_await Engine::Seconds(_lifeTime);
    _customCanvasGroup->Hide();
}

// Stops the row's routine first, so that it can't go on sliding a hidden row.
void BattleLogElement::Hide() {
    StopAllRoutines();
    _customCanvasGroup->Hide(Fade::None);
}

const Engine::RectTransform* BattleLogElement::Shown() const {
    return _customCanvasGroup->Enabled() ? _backRectTransform : nullptr;
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(BattleLog, GameScreenLogPanel::GameScreenLogPanelComponent, FIELD(_elementTemplate), FIELD(_shiftTime),
        FIELD(_shiftCurve), FIELD(_shiftOffset))

void BattleLog::InitPool(int count) {
    while (static_cast<int>(_pool.size()) < count)
        _pool.push_back(&Engine::Instantiate(*_elementTemplate, &GetTransform()));
}

void BattleLog::Clear() {
    // This ends only the shifting of the rows; each row stops its own routine in Hide.
    StopAllRoutines();
    for (BattleLogElement* element : _pool)
        element->Hide();
}

void BattleLog::OnScreenEnable(Character* target) {
    Clear();
    _lastTarget = target;
    _isGameOver = false;
    Engine::Event<Vexnet::AbstractTriggerMessage&>& onKill = BattleManager::Instance()->KillTrigger()->OnTrigger;
    // Removed before it is added, so that enabling the screen again doesn't list each kill twice.
    onKill.Remove(this, &BattleLog::OnKillTriggered);
    onKill.Add(this, &BattleLog::OnKillTriggered);
}

void BattleLog::LateUpdateComponent(Character* target, bool) {
    _lastTarget = target;
}

void BattleLog::OnGameOver() {
    Clear();
    // Keeps later kills out until the screen is enabled again.
    _isGameOver = true;
}

void BattleLog::OnKillTriggered(Vexnet::AbstractTriggerMessage& message) {
    // The cast isn't checked at run time: it relies on the kill trigger raising only its own kind
    // of message.
    OnLogReceived(static_cast<TriggerKillComponent::TriggerMessage&>(message).payload);
}

// The first checks also guard later steps: GetNicknameColor reads the last target, and the
// rotation needs at least one row. A death without a killer is listed. Otherwise both heroes must
// be flagged for their part in it, but a hero without data doesn't keep the kill out.
bool BattleLog::ShouldDisplayLog(const KillEvent& kill) const {
    if (_isGameOver || !_lastTarget || _pool.empty() || !kill.victim || !kill.victim->BattleEntity() ||
        !kill.victim->battleLogic || kill.victim->Team() == TeamId::ZOMBIE)
        return false;
    const Character* killer = kill.damageDealer.character.Get();
    if (!killer || !killer->battleLogic)
        return true;
    const auto heroOf = [](const Character& character) {
        return HeroIdExtensions::GetData(character.battleLogic->spawnData.hero.id);
    };
    const HeroData* killerHero = heroOf(*killer);
    const HeroData* victimHero = heroOf(*kill.victim);
    return !killerHero || !victimHero ||
           (killerHero->HasBattleLogDisplayFlag(HeroData::BattleLogDisplayFlag::Killer) &&
            victimHero->HasBattleLogDisplayFlag(HeroData::BattleLogDisplayFlag::Victim));
}

void BattleLog::OnLogReceived(const KillEvent& kill) {
    if (!ShouldDisplayLog(kill))
        return;
    // Brings the last row, the oldest, to the front: A, B, C becomes C, A, B. The order of the
    // pool is thus the order on screen, newest first.
    std::ranges::rotate(_pool, _pool.end() - 1);
    BattleLogElement& newest = *_pool.front();
    newest.RectTransform().SetAnchoredPosition({});
    newest.Init(KillerEntry(kill), InitLogEntry(kill.victim.Get()),
                DeathCause::Of(kill.damageDealer, kill.victim.Get()).sprite);
    // A shift still under way would move the same rows against the new one.
    StopAllRoutines();
    StartRoutine(Tween(_shiftTime, TweenClock::Scaled, [this](float share) { Shift(share); }));
    OnLogReceivedEvent.Raise();
}

// For these machines the name comes from the damage type, even if a character is given as the
// dealer.
BattleLog::LogEntry BattleLog::KillerEntry(const KillEvent& kill) const {
    const auto machine = [](std::string_view key) {
        return LogEntry{TextsManager::GetText(key), UIConfig::Instance().ambientLightColor};
    };
    switch (kill.damageDealer.damageType) {
    case DamageType::Train:
        return machine("gamescreen_train_name");
    case DamageType::Tank:
        return machine("gamescreen_tank_name");
    case DamageType::Helicopter:
        return machine("gamescreen_helicopter_name");
    case DamageType::PlatformsRocket:
        return machine("gamescreen_platforms_rocket_name");
    default:
        return InitLogEntry(kill.damageDealer.character.Get());
    }
}

// Without a character the entry is empty, and the row then leaves that label out.
BattleLog::LogEntry BattleLog::InitLogEntry(const Character* character) const {
    if (!character || !character->battleLogic)
        return {};
    const Engine::Color color = GetNicknameColor(*character);
    if (character->Team() != TeamId::ZOMBIE)
        return {NameInMatch(*character->battleLogic), color};
    // Zombies get here only as killers, since their deaths aren't listed. They go by the name of
    // their skin, or by a common one if it has none.
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(character->battleLogic->spawnData.hero.skinId);
    return {TextsManager::GetText(skin && !skin->name.empty() ? skin->name : "gamescreen_zombie_name"), color};
}

// The order matters: zombies look the same to everyone, and a spectator sees fixed team colours. A
// player sees other teams in orange, his own in light blue and himself in white.
Engine::Color BattleLog::GetNicknameColor(const Character& character) const {
    const UIConfig& look = UIConfig::Instance();
    const TeamId team = character.Team();
    if (team == TeamId::ZOMBIE)
        return look.ambientLightColor;
    if (LocalSettings::Instance().IsSpectator)
        return team == TeamId::SWAT ? look.lightBlueColor : look.orangeColor;
    if (team != _lastTarget->Team())
        return look.orangeColor;
    return character.battleLogic->isLocal ? look.whiteColor : look.lightBlueColor;
}

void BattleLog::Shift(float share) const {
    const float way = _shiftCurve.Evaluate(share);
    // The front row is skipped, as it was put at the top when filled. Places come from the index,
    // not from where a row is now: with an offset of 40, row 1 goes from 0 to -40 and row 2 from
    // -40 to -80. A new kill during a shift therefore starts from full steps.
    for (std::size_t i = 1; i < _pool.size(); ++i) {
        Engine::RectTransform& row = _pool[i]->RectTransform();
        row.SetAnchoredPosition({row.AnchoredPosition().x, -(static_cast<float>(i) - 1 + way) * _shiftOffset});
    }
    CheckElementsVisibility();
}

void BattleLog::CheckElementsVisibility() const {
    const Engine::RectTransform& panel = *RectTransform().Parent();
    for (BattleLogElement* element : _pool) {
        const Engine::RectTransform& row = element->RectTransform();
        const float place = panel.GetTransform().InverseTransformPoint(row.WorldPosition()).y;
        // Heights count down from 0 at the panel's top. In a panel 200 high, a row of 30 at -160
        // ends at -190 and stays; at -180 it would end at -210 and is hidden.
        if (place - row.Size().y < -panel.Size().y)
            element->Hide();
    }
}

std::optional<Engine::Vector2> BattleLog::LowerLeft() const {
    std::optional<Engine::Vector2> lowest;
    for (const BattleLogElement* element : _pool)
        if (const Engine::RectTransform* line = element->Shown()) {
            const Engine::Vector3 corner = line->WorldCorners()[0];
            // The least x and y are taken separately, so the point may be no row's own corner:
            // (300, 460) and (260, 500) give (260, 460).
            lowest = lowest ? Engine::Vector2{std::min(lowest->x, corner.x), std::min(lowest->y, corner.y)}
                            : Engine::Vector2{corner.x, corner.y};
        }
    if (!lowest)
        return std::nullopt;
    const Engine::RectTransform& canvas = CanvasRectTransform();
    const Engine::Vector3 place = canvas.GetTransform().InverseTransformPoint({lowest->x, lowest->y, 0});
    // The result is measured from the middle of the canvas, wherever its pivot is.
    return Engine::Vector2{place.x, place.y} - canvas.GetRect().Center();
}

} // namespace Game::UI::GameScreenComponents

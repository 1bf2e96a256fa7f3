/*
 * Shows a battle royale match on the battle screen: the compass with its map, the lines about zone
 * and gun, and the card about the killer. The compass and the info lines ask the game logic and
 * the watched hero in every update, and the compass rewrites its labels only when a number has
 * changed. The card works the other way round: a result message fills it, and later updates show
 * it once the local player is dead.
 */
#include "ui/battle/displays/BattleRoyaleDisplays.h"

#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/SafeZone.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/LevelData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/KillerView.h"
#include "ui/battle/log/DeathCause.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

using Engine::Quaternion, Engine::Vector3;

REFLECT(BattleRoyaleCompassPointer, AbstractCompassPointer, FIELD(_directionImage), FIELD(_compassImage),
        FIELD(_rotationRoot), FIELD(_operatorsCounterLabel), FIELD(_phaseCountLabel), FIELD(_map), FIELD(_mapHeight),
        FIELD(_zone), FIELD(_zoneEnd), FIELD(_ownPlace), FIELD(_timeLabel), FIELD(_compassSmoothSpeed))
REFLECT(BattleRoyaleInGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(playerIsInDangerZone))
REFLECT(BattleRoyaleInGameInfoDisplay::InfoMessages, Engine::NoBase, FIELD(survive), FIELD(surviveArmed),
        FIELD(reloads), FIELD(empty))
REFLECT(BattleRoyaleInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages))
REFLECT(BattleRoyaleKiller, GameScreenComponent, FIELD(_canvasGroup), FIELD(_killerView), FIELD(_resultLabel),
        FIELD(_resultPlaceLabel))

void BattleRoyaleCompassPointer::Awake() {
    // No real count of seconds is negative, as ShowZone clamps it at 0, so -1 makes the next
    // update write the text in the new language. The number of players left is a bare figure and
    // needs no reset.
    TextsManager::onLanguageUpdate().Add(this, [this] { _prevPhaseIndex = _prevSeconds = -1; });
}

void BattleRoyaleCompassPointer::Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                                            const Engine::RectTransform& root) {
    AbstractCompassPointer::Initialize(camera, canvas, root);
    if (!dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic()))
        Engine::Log::Error("you are trying to call the BattleRoyaleCompass in the wrong game mode.");
}

void BattleRoyaleCompassPointer::ManualUpdate(Character* target) {
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    // Without rules, data or a hero, everything stays as it was last shown.
    if (!rules || !rules->Data() || !target)
        return;
    // The exchange hands back the old number for the comparison, so the field already holds the
    // new one when the label is written.
    if (std::exchange(_prevPlayersLeft, rules->PlayersLeft()) != rules->PlayersLeft())
        _operatorsCounterLabel->SetText(std::to_string(_prevPlayersLeft));
    // The index counts from 0: index 0 is shown as phase 1.
    if (std::exchange(_prevPhaseIndex, rules->CurrentPhaseIndex()) != rules->CurrentPhaseIndex())
        _phaseCountLabel->SetText(
            TextsManager::GetTextFormat("gamescreen_battle_royale_phase_count", _prevPhaseIndex + 1));
    PointTo(rules->SafeZone().sync.endPosition - target->WorldPosition(), rules->Data()->CenterZoneRadius());
    if (const LevelData* level = BattleManager::Instance()->Level()) // a newer configuration may lack it
        _map->SetSprite(level->map);
    PlaceOnMap(*_ownPlace, target->WorldPosition());
    // A positive angle about z turns to the left on the screen, so the yaw is negated: a yaw of 90
    // becomes -90, and the mark's upper side points right, where x grows.
    _ownPlace->GetTransform().SetLocalRotation(Quaternion::Euler(0, 0, -target->GetTransform().Rotation().Yaw()));
    ShowZone(rules->SafeZone());
}

// Its upper side is the north.
void BattleRoyaleCompassPointer::PlaceOnMap(Engine::RectTransform& mark, const Vector3& place) const {
    // World x goes to the right and z upwards; height is dropped. The world's origin falls on the
    // anchor of the mark, so the map has to be centred there.
    mark.SetAnchoredPosition(Engine::Vector2(place.x, place.z) * PixelsPerMetre());
}

float BattleRoyaleCompassPointer::PixelsPerMetre() const {
    // A map 300 high that spans 100 metres gives 3 per metre, and a place at x 10, z 20 lands at
    // (30, 60). _mapHeight must not be 0.
    return _map->GetRectTransform().Size().y / _mapHeight;
}

void BattleRoyaleCompassPointer::ShowZone(const BattleRoyale::SafeZone& zone) {
    const auto show = [this](Engine::RectTransform& circle, const Vector3& middle, float radius) {
        PlaceOnMap(circle, middle);
        // The size is the diameter: a radius of 20 metres at 3 per metre gives 120. The size delta
        // equals the size only while the anchors of the circle coincide.
        circle.SetSizeDelta(Engine::Vector2(2, 2) * (radius * PixelsPerMetre()));
    };
    show(*_zone, zone.WorldPosition(), zone.CurrentRadius());
    show(*_zoneEnd, zone.sync.endPosition, zone.sync.endRadius);
    // A phase whose end radius isn't smaller than its start only waits: 50 to 50 waits, 50 to 30
    // shrinks.
    const bool isWaiting = zone.sync.endRadius >= zone.sync.startRadius;
    // Once the end has passed this stays at 0, which empties the label.
    const int seconds = std::max(0, (zone.sync.endTs - Vexnet::NetworkEnviroment::Now()).InWholeSeconds());
    if (std::exchange(_prevSeconds, seconds) != seconds)
        _timeLabel->SetText(seconds == 0
                                ? ""
                                : TextsManager::GetTextFormat(isWaiting ? "gamescreen_battle_royale_zone_waits"
                                                                        : "gamescreen_battle_royale_zone_shrinks",
                                                              seconds));
}

void BattleRoyaleCompassPointer::PointTo(const Vector3& way, float centerRadius) {
    // Squares are compared, which saves the root: with a radius of 10, a way of (6, 0, 7) gives 85
    // < 100 and counts as there. Height counts as well.
    const bool isThere = way.SqrMagnitude() < centerRadius * centerRadius;
    _compassImage->SetEnabled(isThere);
    _directionImage->SetEnabled(!isThere);
    if (isThere) {
        _rotationRoot->GetTransform().SetRotation({});
        return;
    }
    // In the camera's space x is right and z ahead. A goal straight ahead gives 0; one to the
    // right gives atan2(1, 0) = 90, negated to -90, which turns the upper side of the pointer
    // right.
    const Vector3 seen = CurrentCamera().GetTransform().InverseTransformDirection(way);
    const float turn = -std::atan2(seen.x, seen.z) * Engine::Mathf::RadToDeg;
    Engine::Transform& root = _rotationRoot->GetTransform();
    // A speed of 5 and a frame of 0.02 s cover a tenth of the turn that is left. The clamp keeps a
    // long frame from turning past the goal.
    const float share = Engine::Mathf::Clamp01(_compassSmoothSpeed * Engine::Time::DeltaTime());
    root.SetRotation(Quaternion::Slerp(root.Rotation(), Quaternion::Euler(0, 0, turn), share));
}

void BattleRoyaleInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    if (immediately || !target.battleRoyaleLogic)
        return;
    if (!BattleManager::Instance()->IsLocalPlayerAlive()) { // he only looks on
        // Somebody else has a card of his own.
        const Character* own = BattleManager::Instance()->LocalCharacter();
        // Null when there is no local hero or nobody is recorded. The cause of death is named here
        // only if nobody else dealt the last impact.
        const Character* killer = own ? own->Health()->LastImpactDealer.character.Get() : nullptr;
        if (own && (!killer || killer == own) && !GameScreen::Instance()->HasSeenHisEnd())
            ShowInfo(DeathCause::Of(own->Health()->LastImpactDealer, own).name, true);
        else
            HideInfo();
        return;
    }
    ShowArms(target.weapon->PrimaryWeapon());
    // It is there as long as he is.
    const bool isOutside = !target.battleRoyaleLogic->InSafeZone();
    // Asked for again in each update while he is outside and no popup is up. Hiding waits for the
    // step back inside, or it would take away other popups in every frame.
    if (isOutside && !IsPopupShown())
        ShowPopupMessage(TextsManager::GetText(_popupMessages.playerIsInDangerZone), true);
    else if (_wasOutside && !isOutside)
        HidePopupMessage();
    _wasOutside = isOutside;
}

// Its magazines are counted, and with the last one it gives way to the pistol.
void BattleRoyaleInGameInfoDisplay::ShowArms(const AbstractWeapon* gun) {
    // A reload count of -1 means that magazines aren't counted: such a gun never reads as empty,
    // even with 0 rounds, and gets no second line.
    if (!gun)
        ShowInfoText(_infoMessages.survive);
    else if (gun->syncData.reloadCount == 0 && gun->syncData.ammoAmount == 0)
        ShowInfoText(_infoMessages.empty);
    else
        ShowInfoText(_infoMessages.surviveArmed,
                     gun->syncData.reloadCount == -1 ? std::string_view() : _infoMessages.reloads);
}

void BattleRoyaleKiller::OnScreenEnable(Character*) {
    _canvasGroup->Hide(Fade::None);
    auto& results = ClientManager::Instance()->OnGameResultRecieved;
    // OnScreenDisable leaves the handler registered, so without this removal each new enabling
    // would add it once more.
    results.Remove(this, &BattleRoyaleKiller::OnGameResultRecieved);
    results.Add(this, &BattleRoyaleKiller::OnGameResultRecieved);
}

void BattleRoyaleKiller::OnGameResultRecieved(const GameResultMessage& message) {
    _hasKiller = message.killerData.killer != nullptr;
    if (!_hasKiller)
        return;
    // Kept until the card is first shown, which may be well after the message.
    _killerData = message.killerData;
    _resultLabel->SetText(TextsManager::GetText("gamescreen_defeat"));
    _resultPlaceLabel->SetText(TextsManager::GetTextFormat("gamescreen_battle_royale_lose", message.position));
}

void BattleRoyaleKiller::LateUpdateComponent(Character*, bool immediately) {
    // All three have to hold: a result that arrives while he still lives waits here, and the card
    // goes once he has seen his end.
    const bool isShown = _hasKiller && !BattleManager::Instance()->IsLocalPlayerAlive() && !Screen().HasSeenHisEnd();
    _canvasGroup->SetShown(isShown, FadeUnless(immediately));
    if (!isShown)
        return;
    // The data is handed over once; after that only the view is updated.
    if (_killerData) { // the result may come before what it was
        _killerView->SetData(*_killerData);
        _killerData.reset();
    }
    _killerView->UpdateView();
}

void BattleRoyaleKiller::OnScreenDisable() {
    // Forgetting the killer keeps the old card from coming up in the next battle, and the reset
    // below drops data that was never shown.
    if (std::exchange(_hasKiller, false))
        _killerView->Clear();
    _killerData.reset();
    _canvasGroup->Hide(Fade::None);
}

} // namespace Game::UI::GameScreenComponents

/*
 * Turns points earned in an event into floating text. The component joins ShowEventScore to the
 * box logic's OnBoxScored; the visuals of event pickups call the same function directly.
 */
#include "ui/battle/events/EasterBoxScores.h"

#include "battle/events/EasterBattleRoyaleLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "progression/EventData.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/icons/CharactersIcons.h"

namespace Game::UI {

REFLECT(EasterBoxScores, Engine::Component, FIELD(_logic))

void ShowEventScore(int score) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* rules = battle.MatchEventData.GetData<GameplayEventHatKillConfirmData>();
    const GameScreen* screen = GameScreen::Instance();
    const MatchInfo* match = ClientManager::Instance()->CurrentMatchInfo();
    // Event rules of this kind, the screen or a match that pays for finds may be absent without
    // this being an error. Then nothing is shown.
    if (!rules || !screen || !match || !match->PaysForFinds() || !rules->FloatingTextSettings().DisplayFloatingText())
        return;
    const EventData* event = EventIdExtensions::GetData(battle.MatchEventId);
    const CurrencyVisualsData* currency = event ? event->CustomCurrencyVisuals() : nullptr;
    // A score of 5 becomes "+5" and the currency's sign; without event data or currency visuals
    // the sign is left empty.
    screen->CharacterIcons()->ShowFloatingText(Engine::Format(
        "<color={0}><size={1}>+{2} {3}</size></color>", UIConfig::Instance().PumpkinCollectTextColorHex(),
        rules->FloatingTextSettings().FloatingTextSize(), score, currency ? currency->CurrencySign() : std::string()));
}

void EasterBoxScores::Awake() {
    _logic->OnBoxScored.Add(this, ShowEventScore);
}

} // namespace Game::UI

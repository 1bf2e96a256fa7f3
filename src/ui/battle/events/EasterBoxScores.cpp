#include "ui/battle/events/EasterBoxScores.h"

#include "battle/events/EasterBattleRoyaleLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "progression/EventData.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/icons/CharactersIcons.h"

namespace Game::UI {

REFLECT(EasterBoxScores, Engine::Component, FIELD(_logic))

namespace {

// Neither matches among friends nor those against bots pay for what lies there.
bool IsPaid() {
    const ClientManager& session = *ClientManager::Instance();
    return !session.IsTraining() && session.MatchType() != Meta::MatchType::Custom &&
           session.MatchType() != Meta::MatchType::Tournament;
}

} // namespace

void ShowEventScore(int score) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* rules = battle.MatchEventData.GetData<GameplayEventHatKillConfirmData>();
    const GameScreen* screen = GameScreen::Instance();
    if (!rules || !screen || !IsPaid() || !rules->FloatingTextSettings().DisplayFloatingText())
        return;
    const EventData* event = EventIdExtensions::GetData(battle.MatchEventId);
    const CurrencyVisualsData* currency = event ? event->CustomCurrencyVisuals() : nullptr;
    screen->CharacterIcons()->ShowFloatingText(Engine::Format(
        "<color={0}><size={1}>+{2} {3}</size></color>", UIConfig::Instance().PumpkinCollectTextColorHex(),
        rules->FloatingTextSettings().FloatingTextSize(), score, currency ? currency->CurrencySign() : std::string()));
}

void EasterBoxScores::Awake() {
    _logic->OnBoxScored.Add(this, ShowEventScore);
}

} // namespace Game::UI

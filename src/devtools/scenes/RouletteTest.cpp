/*
 * Runs the roulette in an endless loop with results written down in the component. Start
 * subscribes to the roulette's two signals and begins the first run; each finished circle is told
 * to continue, and each finished roulette starts the next run.
 */
#include "devtools/scenes/RouletteTest.h"

#include "config/ids/IdExtensions.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "progression/GameResultConfig.h"
#include "shop/RouletteData.h"
#include "ui/battle/results/Roulette.h"

namespace Game::UI {

REFLECT(RouletteTest::RouletteTestElement, Engine::NoBase, FIELD(state), FIELD(chance), FIELD(chanceDelta),
        FIELD(energyRecoveryTimeout))
REFLECT(RouletteTest, Engine::Component, FIELD(_roulette), FIELD(_elements))

void RouletteTest::Start() {
    _roulette->ManadatoryInit();
    // Both handlers are in place before the first run starts, so none of its signals is missed.
    _roulette->onCircleDone.Add(this, [this](int circle) {
        Engine::Log::Info("Circle {0} done", circle);
        _roulette->Continue();
    });
    _roulette->onRouletteDone.Add(this, [this] {
        Engine::Log::Info("Roulette done");
        StartRoulette();
    });
    _roulette->SetActive(true, true);
    StartRoulette();
}

// The results are built anew for each run, because Init takes the vector over by move. _elements
// stays unchanged for the next one.
void RouletteTest::StartRoulette() {
    std::vector<Meta::RouletteResult> results;
    for (const RouletteTestElement& element : _elements) {
        Meta::RouletteResult& result = results.emplace_back();
        result.state = element.state;
        result.chance = element.chance;
        result.chanceDelta = element.chanceDelta;
        result.energyRecoveryTimeout = element.energyRecoveryTimeout;
    }
    _roulette->Init(*RouletteIdExtensions::GetData(GameResultConfig::Instance().rouletteId), std::move(results), false);
    _roulette->StartRoullete();
}

} // namespace Game::UI

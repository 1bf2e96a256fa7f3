/*
 * Holds the news of four sources in sections and answers questions about them across all sections.
 * A source fills its section through GenerateAlerts, which then raises OnAlertsChange and has the
 * navigation paths worked out anew. Putting alerts off goes the other way: the alerts take away
 * their marks, then each section concerned asks its source to fill it again.
 */
#include "guide/AlertManager.h"

#include "core/startup/LaunchParams.h"
#include "guide/AlertGenerator.h"
#include "guide/NavigationGraph.h"

#include <algorithm>
#include <iterator>
#include <memory>

namespace Game::UI {

REFLECT(AbstractAlert, Engine::Reflected)

namespace {

struct State {
    AlertSection account, clan, friends, generators;
    // Points into this same State, which therefore must not be copied or moved. Find returns
    // alerts in this order.
    std::vector<AlertSection*> sections = {&account, &clan, &friends, &generators};
    Engine::Event<> onAlertsChange;
    bool hasGenerators = false;
    // Putting one off may fill its section anew, while others are still to be put off.
    int deactivations = 0;
    std::vector<std::unique_ptr<const AbstractAlert>> replaced;
};

const Engine::WorldLocal<State> state;

} // namespace

void AlertSection::GenerateAlerts(const Engine::Action<>& generator) {
    // DeactivateAlerts still walks plain pointers to these alerts, so they are kept alive until it
    // is through.
    if (state->deactivations > 0)
        std::ranges::move(_alerts, std::back_inserter(state->replaced));
    _alerts.clear();
    generator();
    // Raised only after the generator is done, so listeners see the section complete.
    AlertManager::OnAlertsChange().Raise();
    AlertManager::StartPathfinding();
}

void AlertSection::UpdateDataProvider() const {
    OnUpdateDataProvider();
    AlertManager::OnAlertsChange().Raise();
}

bool AlertSection::HasAlert(Data::UINavigationNodeId node) const {
    return std::ranges::any_of(_alerts, [&](const auto& alert) { return alert->navigationNodeId == node; });
}

Data::UINavigationNodeId AlertSection::PlaceOf(const Engine::Type& kind) {
    return NavigationNodesCollection::Instance().GetNavigatioNodeIdByAlertType(kind);
}

AlertSection& AlertManager::Account() {
    return state->account;
}

AlertSection& AlertManager::Clan() {
    return state->clan;
}

AlertSection& AlertManager::Friends() {
    return state->friends;
}

// All that they tell of is on the meta server.
AlertSection& AlertManager::Generators() {
    // The flag is set before Fill, so a call from within Fill gets the section instead of filling
    // it again. Without the meta server the section is left unfilled.
    if (!std::exchange(state->hasGenerators, true) && !LaunchParams::WithoutMeta())
        AlertGeneratorCollection::Instance().Fill(state->generators);
    return state->generators;
}

const std::vector<AlertSection*>& AlertManager::Sections() {
    return state->sections;
}

Engine::Event<>& AlertManager::OnAlertsChange() {
    return state->onAlertsChange;
}

std::vector<const AbstractAlert*> AlertManager::Find(const Engine::Type& kind) {
    std::vector<const AbstractAlert*> found;
    for (const AlertSection* section : Sections())
        for (const auto& alert : section->Alerts())
            if (alert->GetType().IsA(kind))
                found.push_back(alert.get());
    return found;
}

bool AlertManager::HasAlertsOfType(const Engine::Type& kind) {
    return !Find(kind).empty();
}

void AlertManager::DeactivateAlerts(const std::vector<const AbstractAlert*>& alerts) {
    std::vector<AlertSection*> sections;
    // A count and not a flag, as one deactivation may set off another: only the outermost may free
    // the replaced alerts.
    ++state->deactivations;
    for (const AbstractAlert* alert : alerts) {
        alert->Deactivate();
        // Each section is noted once, so five alerts of one section cause a single refill.
        if (std::ranges::find(sections, alert->Section) == sections.end())
            sections.push_back(alert->Section);
    }
    if (--state->deactivations == 0)
        state->replaced.clear();
    // Refilling destroys the old alerts, so the pointers that the caller passed may be dead
    // afterwards.
    for (const AlertSection* section : sections)
        section->UpdateDataProvider();
}

void AlertManager::StartPathfinding() {
    std::vector<Data::UINavigationNodeId> nodes, later;
    for (const AlertSection* section : Sections())
        for (const auto& alert : section->Alerts()) {
            // A place is listed once in each list, but can be in both: two alerts there that are
            // pointed out and one that isn't yet put it once in nodes and once in later.
            auto& list = AlertGenerationConfig::Instance().IsPointedOut(alert->GetType()) ? nodes : later;
            if (std::ranges::find(list, alert->navigationNodeId) == list.end())
                list.push_back(alert->navigationNodeId);
        }
    NavigationGraph::UpdatePathsToAlerts(std::move(nodes), std::move(later));
}

} // namespace Game::UI

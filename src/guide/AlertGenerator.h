#pragma once

#include "config/model/AbstractDataCollection.h"
#include "core/frame/ConfigSingleton.h"
#include "guide/NavigationNode.h"

namespace Game {

class AbstractTimer;

namespace UI {
class AlertSection;
}

// Finds news that no account, clan or friend tells of: in the schedule, in timers, in messages.
class AbstractAlertGenerator : public Data::AbstractData {
    REFLECTED(AbstractAlertGenerator)

public:
    const Engine::Type* GetStorageType() const override;
    bool Enabled() const { return _enabled; }
    // Once. It may listen to what its news depend on, and call the next one then.
    void Init();
    static void ForceGenerateAlerts();
    // Adds its news to AlertManager::Generators().
    virtual void GenerateAlerts() = 0;

    std::vector<AlertTypeWrapper> AlertTypes; // what it can tell

protected:
    AbstractAlertGenerator() = default;
    virtual void OnInit() {}
    // Its news come when something is ready, and go when that was taken.
    static void Follow(AbstractTimer* timer);

private:
    bool _enabled = true;
    bool _isInited = false;
};

class AlertGeneratorCollection : public Data::DataCollection<AlertGeneratorCollection> {
    REFLECTED(AlertGeneratorCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<AbstractAlertGenerator*>& GetItems() const { return GetItems<AbstractAlertGenerator>(); }
    // Authoring check: no kind of news has two sources.
    bool ValidateAlertTypes(std::string& message) const;

    // Makes the generators the section's source, from now on.
    void Fill(UI::AlertSection& section) const;
};

// What may be pointed out, for this run.
class AlertGenerationConfig : public Utils::ConfigSingleton<AlertGenerationConfig> {
    REFLECTED(AlertGenerationConfig)

public:
    // Who is new is led to the rewards of his matches first. Other places follow one by one, as he plays.
    struct LaterNews {
        REFLECTED_RECORD(LaterNews)

        int matches = 0; // that he has played by then
        std::vector<AlertTypeWrapper> AlertTypes;
    };

    // Whether dots lead to news of this kind from everywhere by now.
    bool IsPointedOut(const Engine::Type& kind) const;

    bool CanShowHeroShardsAdsAlert = true;
    bool CanShowGoldSaleAlert = true;
    bool CanShowSupportAlert = false;

private:
    std::vector<LaterNews> _laterNews;
};

} // namespace Game

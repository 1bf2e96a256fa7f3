#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/reflect/Reflect.h"

#include <memory>
#include <vector>

namespace Game::UI {

class AlertSection;

// News for the player: a red dot at a place of the menus. Whether something is new is known elsewhere; alerts only say
// it. A question for a kind of news counts those derived from it, too. The kinds are in Alerts.h.
class AbstractAlert : public Engine::Reflected {
    REFLECTED(AbstractAlert)

public:
    // The player has seen it: takes away the mark behind it. The alert itself goes when its section is filled again.
    virtual void Deactivate() const {}

    Data::UINavigationNodeId navigationNodeId;
    AlertSection* Section = nullptr;

protected:
    AbstractAlert() = default;
};

// The news of one source, which always fills the section as a whole.
class AlertSection {
public:
    // By the source. The action adds what there is.
    void GenerateAlerts(const Engine::Action<>& generator);
    // Asks the source to do it again.
    void UpdateDataProvider() const;

    // At the place that is meant for this kind of news. The arguments are those of its constructor.
    template <class T, class... Args>
    T& AddAlert(Args&&... args) {
        return AddAlertAt<T>(PlaceOf(T::StaticType), std::forward<Args>(args)...);
    }
    template <class T, class... Args>
    T& AddAlertAt(Data::UINavigationNodeId node, Args&&... args) {
        auto made = std::make_unique<T>(std::forward<Args>(args)...);
        T& alert = *made;
        alert.navigationNodeId = node;
        alert.Section = this;
        _alerts.push_back(std::move(made));
        return alert;
    }

    const std::vector<std::unique_ptr<AbstractAlert>>& Alerts() const { return _alerts; }
    bool HasAlert(Data::UINavigationNodeId node) const;

    Engine::Action<> OnUpdateDataProvider; // set by the source

private:
    static Data::UINavigationNodeId PlaceOf(const Engine::Type& kind);

    std::vector<std::unique_ptr<AbstractAlert>> _alerts;
};

// All news, in the order of its sections.
class AlertManager {
public:
    static AlertSection& Account();
    static AlertSection& Clan();
    static AlertSection& Friends();
    static AlertSection& Generators(); // of the configuration; see AlertGenerator.h
    static const std::vector<AlertSection*>& Sections();

    // After every section that was filled, and whenever a source was asked.
    static Engine::Event<>& OnAlertsChange();

    static bool HasAlertsOfType(const Engine::Type& kind);
    template <class T>
    static std::vector<const T*> GetAlerts() {
        std::vector<const T*> found;
        for (const AbstractAlert* alert : Find(T::StaticType))
            found.push_back(static_cast<const T*>(alert));
        return found;
    }
    // Those that the kind's CompareData says are about this:
    //     HasAlert<WeaponSkinAlert>(skinId, weaponClass)
    template <class T, class... Key>
        requires(sizeof...(Key) > 0)
    static std::vector<const T*> GetAlerts(const Key&... key) {
        std::vector<const T*> found = GetAlerts<T>();
        std::erase_if(found, [&](const T* alert) { return !alert->CompareData(key...); });
        return found;
    }
    template <class T, class... Key>
    static bool HasAlert(const Key&... key) {
        return !GetAlerts<T>(key...).empty();
    }

    // Each section is then filled again, once.
    static void DeactivateAlerts(const std::vector<const AbstractAlert*>& alerts);
    template <class T, class... Key>
    static void DeactivateAlerts(const Key&... key) {
        const std::vector<const T*> alerts = GetAlerts<T>(key...);
        DeactivateAlerts(std::vector<const AbstractAlert*>(alerts.begin(), alerts.end()));
    }

    // Shows the ways to all places with news.
    static void StartPathfinding();

private:
    static std::vector<const AbstractAlert*> Find(const Engine::Type& kind);
};

} // namespace Game::UI

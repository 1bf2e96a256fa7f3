#pragma once

#include "core/frame/ShippedOnce.h"
#include "core/frame/Singletons.h"

#include <optional>
#include <vector>

namespace Utils {

// Holds the configuration assets of which there is one of each class.
class ScriptableSingletonsStorage : public Engine::Component {
    REFLECTED(ScriptableSingletonsStorage)

public:
    // The store in use; made when no scene has one.
    static ScriptableSingletonsStorage& Instance();

    // The first asset of the class or of a derived one.
    Engine::ConfigAsset* Find(const Engine::Type& type);

    // True when no entry is missing.
    static bool ValidateSingletons(const std::vector<Engine::ConfigAsset*>& list);

    void Awake() override;

private:
    const std::vector<Engine::ConfigAsset*>& Singletons();

    std::optional<std::vector<Engine::ConfigAsset*>> _singletons;
};

// A configuration asset of which exactly one exists. Data patches change it in place.
template <class T>
class ConfigSingleton : public Engine::ConfigAsset, public ShippedOnce<T> {
public:
    static Engine::ConfigAsset* FindShipped() { return ScriptableSingletonsStorage::Instance().Find(T::StaticType); }
};

} // namespace Utils

#pragma once

#include "core/frame/Singletons.h"
#include "engine/assets/ConfigAsset.h"

#include <optional>
#include <vector>

namespace Utils {

// Holds the configuration assets of which there is one of each class.
class ScriptableSingletonsStorage : public Engine::Component {
    REFLECTED(ScriptableSingletonsStorage)

public:
    // The store in use; made when no scene has one.
    static ScriptableSingletonsStorage& Instance();

    // The first asset of class T or of a derived one; none, with an error logged, when there is none.
    template <class T>
    T* GetInstance() {
        for (Engine::ConfigAsset* asset : Singletons())
            if (T* found = dynamic_cast<T*>(asset))
                return found;
        Engine::Log::Error("Singleton {0} is not in storage!", Engine::DottedName(Engine::NameOf<T>()));
        return nullptr;
    }

    // The same by class and without a word when there is none.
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
class ConfigSingleton : public Engine::ConfigAsset {
public:
    static T* Instance() {
        T*& instance = *_instance;
        if (!instance)
            instance = ScriptableSingletonsStorage::Instance().GetInstance<T>();
        return instance;
    }
    static bool HasInstance() { return *_instance != nullptr; }

private:
    static inline constinit const Engine::WorldLocal<T*> _instance;
};

} // namespace Utils

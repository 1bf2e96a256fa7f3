#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/reflect/Reflect.h"

#include <string>
#include <vector>

namespace Data {

// Lets the content tool test every asset of a class, or every record of a kind wherever an asset holds one. It stands
// beside the class, as a constant of its .cpp file:
//     const Data::ContentCheck hatCheck(+[](const HatData& hat, std::string& message) { return ...; });
// The message may stay empty.
class ContentCheck {
public:
    template <class T>
    explicit ContentCheck(bool (*check)(const T&, std::string&)) {
        Add({&T::StaticType, reinterpret_cast<Plain>(check), [](Plain plain, const void* value, std::string& message) {
                 return reinterpret_cast<bool (*)(const T&, std::string&)>(plain)(*static_cast<const T*>(value),
                                                                                  message);
             }});
    }

    // What is wrong with an asset: ids that name no record, and what the checks of its classes say.
    static std::vector<std::string> Run(const Engine::ConfigAsset& asset);

private:
    using Plain = void (*)();
    struct Entry {
        const Engine::Type* type;
        Plain check;
        bool (*call)(Plain check, const void* value, std::string& message);
    };

    static void CheckValue(const Engine::Type& type, const void* value, const std::string& place,
                           std::vector<std::string>& problems);
    static void Add(const Entry& entry) { Entries().push_back(entry); }
    // Constant once main runs.
    static std::vector<Entry>& Entries();
};

} // namespace Data

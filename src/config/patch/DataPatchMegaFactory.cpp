/*
 * Maps between class ids in patches and reflected types, separately for each base class. The
 * tables of names in PatchTables are resolved once, on first use, into a vector for the way from
 * id to type and a map for the way back. GetClassId serves writing; GetClass and Create serve
 * reading. Lookups that need a factory go through Require, which logs a missing one, while
 * HasFactory asks quietly.
 */
#include "config/patch/DataPatchMegaFactory.h"

#include "config/patch/PatchTables.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <unordered_map>

namespace Utils {

namespace {

struct Factory {
    const Game::PatchTables::Factory* table;
    std::vector<const Engine::Type*> classes; // none where a class isn't built, or where none is made of it
    std::unordered_map<const Engine::Type*, std::uint8_t> ids;
};

using Factories = std::unordered_map<const Engine::Type*, Factory>;

// Constant once made: the tables with the names looked up.
const Factories& AllFactories() {
    // Names are resolved during the first call only, so a type has to be registered with
    // Engine::Type by then to be found at all.
    static const Factories all = [] {
        Factories made;
        for (const auto& table : Game::PatchTables::Factories()) {
            const Engine::Type* base = Engine::Type::Find(table.base);
            if (!base)
                continue;
            Factory& factory = made[base];
            // Kept by address for CreateDefault, so the tables have to stay in place for as long
            // as this map.
            factory.table = &table;
            for (const std::string_view name : table.classes) {
                const Engine::Type* type = Engine::Type::Find(name);
                if (type)
                    factory.ids.emplace(type, static_cast<std::uint8_t>(factory.classes.size()));
                // A place is filled even where there is no usable class, because the index is the
                // id. If the first of two names isn't built, the second still gets id 1.
                factory.classes.push_back(Game::PatchTables::IsAbstract(name) ? nullptr : type);
            }
        }
        return made;
    }();
    return all;
}

const Factory* Find(const Engine::Type& base) {
    const auto found = AllFactories().find(&base);
    return found == AllFactories().end() ? nullptr : &found->second;
}

const Factory* Require(const Engine::Type& base) {
    const Factory* factory = Find(base);
    if (!factory)
        Engine::Log::Error("Factory for {0} is not registered!", base.FullName());
    return factory;
}

} // namespace

bool DataPatchMegaFactory::HasFactory(const Engine::Type& base) {
    return Find(base) != nullptr;
}

std::uint8_t DataPatchMegaFactory::GetClassId(const Engine::Type& base, const Engine::Type& actual) {
    const Factory* factory = Require(base);
    if (!factory)
        return 0;
    // Looks for the exact type: a class derived from a listed one isn't found unless it is listed
    // itself.
    const auto found = factory->ids.find(&actual);
    if (found != factory->ids.end())
        return found->second;
    Engine::Log::Error("DataPatchClass attribute is missing: {0}", actual.SimpleName());
    return UnknownClass;
}

const Engine::Type* DataPatchMegaFactory::GetClass(const Engine::Type& base, std::uint8_t classId) {
    const Factory* factory = Require(base);
    // With 4 names in the table, ids 0 to 3 are looked up and 4 gives null, as does a place that
    // was left empty.
    const Engine::Type* type = factory && classId < factory->classes.size() ? factory->classes[classId] : nullptr;
    return type && type->create ? type : nullptr;
}

// Calls create unchecked for anything but a configuration asset, so the caller must pass a type
// that has it. The other overload and CreateDefault check this first.
void* DataPatchMegaFactory::Create(const Engine::Type& actual) {
    return actual.IsA(Engine::ConfigAsset::StaticType) ? Engine::ConfigAsset::Create(actual) : actual.create();
}

void* DataPatchMegaFactory::Create(const Engine::Type& base, std::uint8_t classId) {
    const Engine::Type* type = GetClass(base, classId);
    return type ? Create(*type) : nullptr;
}

void* DataPatchMegaFactory::CreateDefault(const Engine::Type& base) {
    const Factory* factory = Require(base);
    // The default class is looked up by name and needn't be in the list of classes that have ids.
    const Engine::Type* type = factory ? Engine::Type::Find(factory->table->defaultClass) : nullptr;
    return type && type->create ? Create(*type) : nullptr;
}

} // namespace Utils

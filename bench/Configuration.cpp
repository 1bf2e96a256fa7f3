// What configuration costs: applying a data patch, measured by the decompressing alone (at most 4 times as long), and
// finding a record by its id, measured by a plain hash map (at most twice as long).

#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/weapons/WeaponData.h"
#include "engine/assets/Assets.h"
#include "engine/base/Gzip.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/reflect/Copy.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

// Dealt out to the collections in turn: 40 collections would get 250 records each.
constexpr int Records = 10000;

// Numbers of its own, as records written by people have them.
void Vary(const Type& type, void* record, Random& random) {
    // Goes down into nested classes and into the items of lists, whose lengths stay. What no
    // branch names, such as flags, enums, references and eight-byte numbers, keeps its copied
    // value.
    type.ForEachField([&](const Field& field) {
        void* value = field.In(record);
        if (field.type->kind == Kind::Float && field.type->size == 4)
            *static_cast<float*>(value) = random.Value();
        else if (field.type->kind == Kind::Int && field.type->size == 4)
            *static_cast<std::int32_t*>(value) = random.Range(0, 1000);
        else if (field.type->kind == Kind::String)
            *static_cast<std::string*>(value) = Format("{0}_{1}", field.name, random.Range(0, 1000));
        else if (field.type->kind == Kind::Class)
            Vary(*field.type, value, random);
        else if (field.type->kind == Kind::List && field.type->element->kind == Kind::Class)
            for (std::size_t i = 0; i < field.type->holder->count(value); ++i)
                Vary(*field.type->element,
                     static_cast<std::byte*>(field.type->holder->get(value)) + i * field.type->element->size, random);
    });
}

// The shipped configuration with variations of its records in every collection that has some.
struct Catalog {
    // The world and its scope are members, so they are ready before this body runs, although they
    // are declared below it. The collections that are filled here belong to that world.
    Catalog() {
        Log::SetMinimumLevel(LogLevel::Error);
        // A fixed seed gives every benchmark the same records, so that their times can be
        // compared.
        Random random(7);
        // Chosen before the loop, as each collection needs a first record to copy from.
        std::vector<Data::AbstractDataCollection*> collections;
        for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
            if (!collection->elements.empty())
                collections.push_back(collection);
        for (int i = 0; i < Records; ++i) {
            Data::AbstractDataCollection& collection = *collections[static_cast<std::size_t>(i) % collections.size()];
            // New records go to the end, so the first stays the shipped one and variations aren't
            // varied again. The reference is to the record, not to its slot in the list, so it
            // survives the list's growth.
            const Data::AbstractData& original = *collection.elements.front();
            const Type& type = original.GetType();
            auto* record = static_cast<Data::AbstractData*>(static_cast<Reflected*>(type.create()));
            // Takes over the ownership; the collection below only gets the bare pointer. The
            // number keeps the paths distinct.
            Assets::Keep(std::unique_ptr<Object>(record), Format("copies#{0}", i));
            CopyFields(type, &original, record);
            Vary(type, record, random);
            // Name and id are set after Vary, which would overwrite them with random ones. The ids
            // run from 1000 to 10999, so no two variations share one.
            record->name = Format("{0}_{1}", type.SimpleName(), i);
            record->id = 1000 + i;
            collection.elements.push_back(record);
            // The list has changed behind the collection's back, so what it has cached for lookups
            // is out of date.
            collection.ResetCache();
        }
    }

    World world;
    // Declared after the world, so it is made after it and ends before it.
    World::Scope scope{world};
};

// The yardstick for ApplyPatch. Building the catalog and packing the patch stay outside the timed
// loop.
void DecompressPatch(benchmark::State& state) {
    Catalog catalog;
    const std::vector<std::uint8_t> patch = Game::DataUpdateManager::dataPatch().Create();
    std::size_t size = 0;
    for (auto _ : state)
        size = Decompress(patch.data(), patch.size(), std::size_t{1} << 30)->size();
    // Counts the unpacked bytes, not the packed ones. ApplyPatch does the same, so the two rates
    // can be divided by each other.
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(size));
}
BENCHMARK(DecompressPatch)->Unit(benchmark::kMillisecond);

void ApplyPatch(benchmark::State& state) {
    Catalog catalog;
    const std::vector<std::uint8_t> patch = Game::DataUpdateManager::dataPatch().Create();
    const std::size_t size = Decompress(patch.data(), patch.size(), std::size_t{1} << 30)->size();
    // The patch was made from the present state, so each round applies the same data over itself
    // and costs alike.
    for (auto _ : state)
        if (!Game::DataUpdateManager::dataPatch().ApplyPatch(patch))
            state.SkipWithError("the patch was refused");
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(size));
}
BENCHMARK(ApplyPatch)->Unit(benchmark::kMillisecond);

// The yardstick for FindById: the same weapons, asked for in the same order.
void FindInHashMap(benchmark::State& state) {
    Catalog catalog;
    std::unordered_map<int, Game::WeaponData*> map;
    std::vector<int> ids;
    for (Game::WeaponData* weapon : Game::WeaponsDataCollection::Instance().GetItems()) {
        map.emplace(weapon->id, weapon);
        ids.push_back(weapon->id);
    }
    // Without DoNotOptimize the compiler could drop the lookups, as nobody uses what they find.
    // One iteration goes through all ids, hence the number of items below.
    for (auto _ : state)
        for (const int id : ids)
            benchmark::DoNotOptimize(map.find(id)->second);
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(ids.size()));
}
BENCHMARK(FindInHashMap);

// Gathers the ids beforehand, so that the loop times the lookup alone and not the walk through the
// collection.
void FindById(benchmark::State& state) {
    Catalog catalog;
    std::vector<Data::WeaponId> ids;
    for (const Game::WeaponData* weapon : Game::WeaponsDataCollection::Instance().GetItems())
        ids.push_back(weapon->WeaponId());
    for (auto _ : state)
        for (const Data::WeaponId id : ids)
            benchmark::DoNotOptimize(Game::WeaponIdExtensions::GetData(id));
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(ids.size()));
}
BENCHMARK(FindById);

} // namespace

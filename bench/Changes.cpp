// Changes one value of the configuration at a time and lives with it for a month, each time in a copy of the servers:
// a number is 0, huge or less than nothing, a list is empty, a record is gone. What can't be is refused by the
// content's checks, or because nobody could live with it; everything else has to be survived.
//
//     ninja -C build/dev bench_Changes && build/dev/bench_Changes 1000 1 2 Kit    (how many, the seed, how many at
//     once,
//                                                                                  a part of the records' names)

#include "config/ConfigurationValues.h"
#include "config/ids/IdentifiersScheme.h"
#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/TestWorld.h"
#include "engine/base/Random.h"
#include "engine/reflect/Copy.h"
#include "servers/meta/Inhabitants.h"
#include "servers/trial/Life.h"
#include "servers/trial/Trial.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <list>
#include <map>
#include <thread>

using Engine::Format, Engine::Kind;

namespace {

// One value, or a record of a collection.
struct Place {
    // Borrowed from DataPatchImpl::Assets(). For a whole record this is the collection that lists
    // it, and path then holds the record's id as text.
    Engine::ConfigAsset* asset;
    std::string path; // of the value
    // A value's kind has a dot between type and path, a record's kind is the bare name of the
    // collection's type. Apply tells the two apart by that dot.
    std::string kind; // the same for all values of a field
};

// Leaves the list indexes out of the path, so that all items of a list share one kind: a[3].b in a
// type T becomes T.a.b.
std::string KindOf(const Engine::ConfigAsset& asset, std::string path) {
    // Each turn erases from the first opening bracket through the first closing one, so the second
    // index of a[1].b[2] goes in the next turn.
    for (std::size_t open; (open = path.find('[')) != std::string::npos;)
        path.erase(open, path.find(']') - open + 1);
    return Format("{0}.{1}", asset.GetType().SimpleName(), path);
}

// The values point into the asset, so writing through them changes it. Apply relies on two equal
// assets giving their values in the same order.
std::vector<ConfigurationValue> ValuesOf(Engine::ConfigAsset& asset) {
    std::vector<ConfigurationValue> values;
    FindValues(asset.GetType(), &asset, {}, values);
    return values;
}

// Each kind once before any comes again.
std::vector<Place> Shuffled(Engine::Random& random) {
    // Sorted by name, so that the kinds stand in a fixed order before they are shuffled. A hash
    // map would promise no order, and the same seed could then give another run.
    std::map<std::string, std::vector<Place>> kinds;
    for (Engine::ConfigAsset* asset : Game::DataPatchImpl::Assets()) {
        for (const ConfigurationValue& value : ValuesOf(*asset))
            kinds[KindOf(*asset, value.path)].push_back({asset, value.path, KindOf(*asset, value.path)});
        // Besides its own values, a collection offers each of its records for removal. Empty
        // entries are passed over, as they have no id.
        if (auto* collection = dynamic_cast<Data::AbstractDataCollection*>(asset))
            for (const Data::AbstractData* record : collection->elements)
                if (record)
                    kinds[std::string(asset->GetType().SimpleName())].push_back(
                        {asset, std::to_string(record->id), std::string(asset->GetType().SimpleName())});
    }
    // Goes from the back and swaps each item with one at or before it. With three items, the last
    // is swapped with one of 0 to 2, then the middle one with 0 or 1. Range has to leave out its
    // upper bound here, or the index would be one too far.
    const auto shuffle = [&](auto& list) {
        for (std::size_t i = list.size(); i > 1; --i)
            std::swap(list[i - 1], list[static_cast<std::size_t>(random.Range(0, static_cast<int>(i)))]);
    };
    std::vector<std::vector<Place>> lists;
    for (auto& [kind, places] : kinds) {
        shuffle(places);
        lists.push_back(std::move(places));
    }
    // The kinds are shuffled as well, otherwise a short run would change only those whose names
    // come first in the alphabet.
    shuffle(lists);
    std::vector<Place> all;
    // Takes one place from each list per round. Lists of three and one give A0 B0, then A1, then
    // A2; the fourth round finds nothing and ends the loop. The 1 in left only lets the first
    // round begin.
    for (std::size_t round = 0, left = 1; left > 0; ++round) {
        left = 0;
        for (const std::vector<Place>& list : lists)
            if (round < list.size()) {
                all.push_back(list[round]);
                ++left;
            }
    }
    return all;
}

// A value that is listed twice is twice as likely. The list mustn't be empty.
template <class T>
T Pick(Engine::Random& random, std::initializer_list<T> values) {
    return values.begin()[random.Range(0, static_cast<int>(values.size()))];
}

// Tells what it is from now on. Another one is as it was.
std::string Change(const ConfigurationValue& place, const ConfigurationValue& before, Engine::Random& random) {
    const Engine::Type& type = *place.type;
    const auto write = [&](std::int64_t number) {
        // Only the low bytes that fit the field are kept, while the text tells the whole number:
        // 70,000 written to a single byte leaves 112.
        std::memcpy(place.value, &number, type.size); // the low bytes come first
        return Format("is {0}", number);
    };
    switch (type.kind) {
    case Kind::Bool:
        return write(!*static_cast<bool*>(place.value));
    case Kind::Int:
    case Kind::UInt: {
        // Starts as 0 because only type.size bytes are filled. A negative number then looks large,
        // but its low bytes still come out right: -1 in four bytes reads as 4294967295, one more
        // is 4294967296, and its low four bytes are 0.
        std::int64_t now = 0;
        std::memcpy(&now, place.value, type.size);
        return write(Pick<std::int64_t>(
            random, {0, -1, 1, now + 1, now * 10, 5'000, 70'000, std::numeric_limits<std::int32_t>::max()}));
    }
    case Kind::Enum:
        // Any number from 0 to 11, whether or not the enum has a name for it.
        return write(random.Range(0, 12));
    case Kind::Float: {
        // Even 1e30 is within the range of a four-byte float, so the number stays finite after the
        // cast.
        const double number = Pick(random, {0.0, -1.0, 0.001, 1e9, 1e30});
        if (type.size == sizeof(float))
            *static_cast<float*>(place.value) = static_cast<float>(number);
        else
            *static_cast<double*>(place.value) = number;
        return Format("is {0}", number);
    }
    case Kind::String: {
        auto& text = *static_cast<std::string*>(place.value);
        // The long text has more letters than 16 bits can count. Only its length is told, so that
        // it doesn't fill the output.
        text = Pick<std::string>(random, {"", "nothing", std::string(70'000, 'x')});
        return Format("is a text of {0} letters", text.size());
    }
    case Kind::Class: { // an id
        // An id is written like a plain number. If the scheme knows no ids for this type, 0 stands
        // in for the known one.
        const Data::DropdownValues known = Data::IdentifiersScheme::GetValues(type);
        const int other =
            known.empty() ? 0 : known[static_cast<std::size_t>(random.Range(0, static_cast<int>(known.size())))].second;
        // The known id is listed twice, so half of the draws point to another record that exists
        // and the rest try 0 or 9,999.
        return write(Pick(random, {0, 9'999, other, other}));
    }
    case Kind::List: {
        // A list of five gets 0, 2 or 4 items. Subtracting the comparison takes one away only if
        // there is one, since an unsigned 0 less 1 would become huge.
        const std::size_t count = place.Count(), now = Pick<std::size_t>(random, {0, count / 2, count - (count > 0)});
        type.holder->resize(place.value, now);
        // Whatever resizing leaves in the items, those that stay are written again from the
        // untouched copy. That is why the old values have to come from separate storage.
        for (std::size_t i = 0; i < now; ++i)
            Engine::CopyValue(*type.element, before.Items() + i * type.element->size,
                              place.Items() + i * type.element->size);
        return Format("has {0} of {1}", now, count);
    }
    default: // a reference
        std::memset(place.value, 0, type.size);
        return "is missing";
    }
}

// In a copy: as a patch, so that the servers go from the present one to it.
void Apply(AccountServer& server, const std::vector<std::uint8_t>& before, const Place& place, Engine::Random& random) {
    auto& patches = Game::DataUpdateManager::dataPatch();
    std::string told;
    if (auto* collection = dynamic_cast<Data::AbstractDataCollection*>(place.asset);
        collection && place.kind.find('.') == std::string::npos) {
        // Takes just the pointer out of the list. The record itself isn't destroyed here, so
        // references to it from other records don't dangle.
        std::erase_if(collection->elements,
                      [&](const auto* record) { return std::to_string(record->id) == place.path; });
        told = Format("{0} has no {1}", place.kind, place.path);
    } else {
        // Remembers the asset as it was before the change, because Change needs the old items of a
        // list after it has resized it.
        Engine::ConfigAsset& copy = *Engine::ConfigAsset::Create(place.asset->GetType());
        Engine::CopyFields(copy.GetType(), place.asset, &copy);
        // Both are walked the same way while they are still equal, so a value's index in one fits
        // the other. This has to come before Change, which may resize a list.
        const auto values = ValuesOf(*place.asset), old = ValuesOf(copy);
        const auto value = std::ranges::find(values, place.path, &ConfigurationValue::path);
        const auto* record = dynamic_cast<const Data::AbstractData*>(place.asset);
        // The change itself happens here, as an argument of the text that describes it. The id
        // tells apart records of the same type.
        told = Format("{0}{1}.{2} {3}", place.asset->GetType().SimpleName(),
                      record ? Format(" {0}", record->id) : std::string(), place.path,
                      Change(*value, old.at(static_cast<std::size_t>(value - values.begin())), random));
    }
    // Comes before anything reads the changed data, since after a crash in Create or Configure it
    // would be too late to tell what was changed.
    Copy::Blame(told);
    // The changed state has to be packed first, because the next step puts the shipped one back.
    // Only then can the server go from the one to the other, as it would with an update.
    const std::vector<std::uint8_t> after = patches.Create();
    if (!patches.ApplyPatch(before) || !server.Configure({.sha1 = "changed", .data = after}))
        Copy::Fail("refused: it can't be read");
}

} // namespace

int main(int count, char** words) {
    // The program's own name is at place 0, so the arguments start at 1. Words that aren't numbers
    // count as 0.
    const auto number = [&](int place, int otherwise) {
        return count > place ? std::atoi(words[place]) : otherwise;
    };
    const int changes = number(1, 1'000), seed = number(2, 1), atOnce = number(3, 2);
    const std::string wanted = count > 4 ? words[4] : "";
    Engine::Log::SetMinimumLevel(Engine::LogLevel::Error);
    TestWorld world;
    AccountServer server;
    AddInhabitants(server);
    server.Live();
    // Both the order of the places and the seed of each change come from this one source, so the
    // same arguments repeat the same changes.
    Engine::Random random(static_cast<std::uint64_t>(seed));
    std::vector<Place> places = Shuffled(random);
    // Compares with the kind, which is made of the names of types and fields, not with the name or
    // id of a single record. Capital letters matter.
    std::erase_if(places, [&](const Place& place) { return place.kind.find(wanted) == std::string::npos; });
    // Has to be taken before the first change, as every copy returns to it.
    const std::vector<std::uint8_t> shipped = Game::DataUpdateManager::dataPatch().Create();
    std::printf("%zu values\n", places.size());

    int refused = 0, faults = 0, survived = 0;
    // In a list the other copies stay where they are when one is taken out, so a Copy never has to
    // be moved.
    std::list<Copy> copies;
    // Returns true once a copy has ended, which removes it from the list. An empty outcome means
    // survived, the prefix "refused: " comes from the checks, and any other text counts as a
    // fault.
    const auto hear = [&](Copy& copy) {
        const std::optional<std::string> outcome = copy.Outcome();
        if (!outcome)
            return false;
        const bool isRefused = outcome->starts_with("refused: ");
        ++(outcome->empty() ? survived : isRefused ? refused : faults);
        if (!outcome->empty())
            std::printf("%s\n", outcome->c_str());
        if ((survived + refused + faults) % 100 == 0)
            std::printf("--- %d changes: %d survived, %d refused by the checks, %d by living with them\n",
                        survived + refused + faults, survived, refused, faults);
        // Into a file or a pipe the lines would otherwise wait in the buffer, and a long run would
        // seem to stand still.
        std::fflush(stdout);
        return true;
    };
    // Goes on after the last change has begun until the last copy has ended, or their outcomes
    // would be lost.
    for (int next = 0; next < changes || !copies.empty();) {
        if (next < changes && std::ssize(copies) < atOnce) {
            // Starts again from the front if there are more changes than places: with 300 places,
            // change 300 takes place 0 once more, but draws its value anew.
            const Place& place = places[static_cast<std::size_t>(next++) % places.size()];
            // Seeded here, in the order in which the changes begin, so what a change draws doesn't
            // depend on how many run at once or which ends first.
            Engine::Random own(random.Next());
            copies.emplace_back(
                [&, own]() mutable {
                    Apply(server, shipped, place, own);
                    // The checks come before the month, so that what they catch counts as refused
                    // and not as a fault of the servers.
                    if (const std::string problem = Trial::FindMistake(); !problem.empty())
                        Copy::Fail("refused: " + problem);
                    Life(server).PassDays(31);
                },
                Copy::Limits{.work = std::chrono::seconds(30), .patience = 0});
        }
        std::erase_if(copies, hear);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    std::printf("%d changes: %d survived, %d refused by the checks, %d by living with them\n", changes, survived,
                refused, faults);
}

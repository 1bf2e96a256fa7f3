#include "config/model/ContentCheck.h"

#include "config/ids/IdentifiersScheme.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"

namespace Data {

using Engine::Kind;
using Engine::Type;

void ContentCheck::CheckValue(const Type& type, const void* value, const std::string& place,
                              std::vector<std::string>& problems) {
    switch (type.kind) {
    case Kind::Class:
        if (type.wireSize != 0) {
            const int id = *static_cast<const std::int32_t*>(value);
            if (!IdentifiersScheme::IsKnownValue(type, id))
                problems.push_back(Engine::Format("{0}: there is no {1} {2}", place, type.SimpleName(), id));
            return;
        }
        type.ForEachField([&](const Engine::Field& field) {
            const std::string name = place.empty() ? std::string(field.name) : place + "." + std::string(field.name);
            if (const std::string_view lack = Engine::FindLack(field, value); !lack.empty())
                problems.push_back(Engine::Format("{0} {1}", name, lack));
            CheckValue(*field.type, field.In(value), name, problems);
        });
        for (const Entry& entry : Entries()) {
            std::string message;
            if (!type.IsA(*entry.type) || entry.call(entry.check, value, message))
                continue;
            if (message.empty())
                message = Engine::Format("a check of {0} failed", entry.type->name);
            problems.push_back(place.empty() ? message : place + ": " + message);
        }
        return;
    case Kind::List: {
        const auto* items = static_cast<const std::byte*>(type.holder->get(value));
        for (std::size_t i = 0; i < type.holder->count(value); ++i) {
            const void* item = items + i * type.element->size;
            const std::string itemPlace = Engine::Format("{0}[{1}]", place, i);
            if (Engine::NamesNothing(*type.element, item))
                problems.push_back(itemPlace + " names nothing");
            CheckValue(*type.element, item, itemPlace, problems);
        }
        return;
    }
    case Kind::Optional:
    case Kind::Owned:
        if (const void* held = type.holder->get(value))
            CheckValue(type.element->IsPolymorphic() ? static_cast<const Engine::Reflected*>(held)->GetType()
                                                     : *type.element,
                       held, place, problems);
        return;
    default:
        return; // referred assets are checked on their own
    }
}

std::vector<ContentCheck::Entry>& ContentCheck::Entries() {
    static std::vector<Entry> entries;
    return entries;
}

std::vector<std::string> ContentCheck::Run(const Engine::ConfigAsset& asset) {
    std::vector<std::string> problems;
    CheckValue(asset.GetType(), &asset, {}, problems);
    return problems;
}

} // namespace Data

/*
 * Works out how patches carry each reflected type and hands the result out through PatchForm::Of.
 * The first call builds the whole table: each type gets an entry, then a waiting list is worked
 * off, where completing one form may enter further types. Records are flattened into steps, and
 * neighbouring plain values are joined into runs that the reader takes in one go. Types have to be
 * registered before that first call, because the table doesn't change afterwards.
 */
#include "config/patch/PatchForms.h"

#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchMegaFactory.h"
#include "config/patch/PatchTables.h"
#include "engine/assets/AssetReference.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <unordered_map>

namespace Utils {

using Engine::Field;
using Engine::Type;

namespace {

PatchForm::ReferenceForm ReferenceFormOf(const Type& declared) {
    const bool isRecord = &declared == &Data::AbstractData::StaticType;
    // AbstractData is kept out of the polymorphic form, so a reference to it carries only the id,
    // without a class id.
    if (!isRecord && DataPatchMegaFactory::HasFactory(declared))
        return PatchForm::ReferenceForm::Polymorphic;
    return isRecord || std::ranges::count(Game::PatchTables::Types(), declared.name) > 0
               ? PatchForm::ReferenceForm::Patchable
               : PatchForm::ReferenceForm::Found;
}

class Forms {
public:
    Forms() {
        for (const Type* type : Type::All())
            Get(*type);
        while (!_waiting.empty()) {
            PatchForm* form = _waiting.back();
            _waiting.pop_back();
            Complete(*form);
        }
    }

    const PatchForm* Find(const Type& type) const {
        const auto found = _forms.find(&type);
        return found == _forms.end() ? nullptr : &found->second;
    }

private:
    PatchForm& Get(const Type& type) {
        // The entry exists before its form is complete, which ends circles: a class with a list of
        // itself gets its own entry back. Pointers to entries stay valid while the table grows, as
        // std::unordered_map doesn't move its elements.
        const auto [entry, isNew] = _forms.try_emplace(&type);
        if (isNew) {
            entry->second.type = &type;
            _waiting.push_back(&entry->second);
        }
        return entry->second;
    }

    void Complete(PatchForm& form) {
        const Type& type = *form.type;
        switch (type.kind) {
        case Engine::Kind::Bool:
            form.kind = PatchForm::Kind::Flag;
            break;
        case Engine::Kind::Int:
        case Engine::Kind::UInt:
        case Engine::Kind::Float:
        case Engine::Kind::Enum:
            form.kind = PatchForm::Kind::Number;
            break;
        case Engine::Kind::String:
            form.kind = PatchForm::Kind::Text;
            break;
        case Engine::Kind::List:
            form.kind = PatchForm::Kind::List;
            form.element = &Get(*type.element);
            break;
        case Engine::Kind::Optional:
            form.kind = PatchForm::Kind::Optional;
            form.element = &Get(*type.element);
            break;
        case Engine::Kind::Owned:
            form.kind = PatchForm::Kind::Owned;
            form.element = &Get(*type.element);
            form.hasFactory = DataPatchMegaFactory::HasFactory(*type.element);
            break;
        case Engine::Kind::Reference:
            form.kind = PatchForm::Kind::Reference;
            if (type.element)
                form.reference = ReferenceFormOf(*type.element);
            break;
        case Engine::Kind::Class:
            // Append may have completed a record before its turn on the waiting list. Doing it
            // again would add every step twice, hence the test for empty steps.
            if (type.IsA(Engine::AssetReference::StaticType))
                form.kind = PatchForm::Kind::Asset;
            else if (form.steps.empty())
                CompleteRecord(form);
            break;
        }
    }

    void CompleteRecord(PatchForm& form) {
        const Type& type = *form.type;
        // What all collections have travels in a form of its own.
        if (type.base && type.base != &Data::AbstractDataCollection::StaticType)
            Append(form, *type.base, 0);
        // By ascending place, those of one place in their declared order.
        std::vector<const Field*> fields;
        for (std::uint32_t i = 0; i < type.fieldCount; ++i)
            if (!type.fields[i].marks.Has(Engine::NoPatch))
                fields.push_back(&type.fields[i]);
        std::ranges::sort(fields, {}, [](const Field* field) { return std::pair(field->marks.patchPlace, field); });
        // A nested record dissolves into the steps of the outer one: its field at offset 4, nested
        // at offset 16, becomes a step at offset 20. Asset references are classes too, but have a
        // form of their own and stay whole.
        for (const Field* field : fields)
            if (field->type->kind == Engine::Kind::Class && !field->type->IsA(Engine::AssetReference::StaticType))
                Append(form, *field->type, field->offset);
            else
                form.steps.push_back({.form = &Get(*field->type),
                                      .offset = field->offset,
                                      .marksPresence = field->marks.Has(Engine::AsList)});
        // This step comes last so that all fields are in place when it runs.
        if (type.afterRead)
            form.steps.push_back({.afterRead = type.afterRead});

        // Going backwards, each plain step learns where its run ends and how many bytes remain to
        // that end. For int32, float, string, bool the first step gets end 2 and 8 bytes, the
        // second end 2 and 4 bytes, the string none, and the bool end 4 and 1 byte.
        std::uint32_t end = 0;
        for (std::size_t i = form.steps.size(); i-- > 0;) {
            PatchForm::Step& step = form.steps[i];
            const Type* plain = step.form ? step.form->type : nullptr;
            // This relies on the order of Engine::Kind: whatever stands up to Float counts as
            // plain and is copied byte by byte.
            if (!plain || (plain->kind > Engine::Kind::Float && plain->kind != Engine::Kind::Enum)) {
                end = 0;
                continue;
            }
            if (end == 0)
                end = static_cast<std::uint32_t>(i + 1);
            step.runEnd = end;
            step.runBytes = plain->size + (i + 1 < end ? form.steps[i + 1].runBytes : 0);
        }
    }

    // Records hold each other by value without circles, so this ends.
    void Append(PatchForm& form, const Type& inner, std::uint32_t offset) {
        PatchForm& innerForm = Get(inner);
        Complete(innerForm);
        for (PatchForm::Step step : innerForm.steps) {
            step.offset += offset;
            // The ends are positions in the inner list and mean nothing in the outer one, where
            // runs may also reach across the border. CompleteRecord works them out afresh.
            step.runBytes = step.runEnd = 0;
            form.steps.push_back(step);
        }
    }

    std::unordered_map<const Type*, PatchForm> _forms;
    std::vector<PatchForm*> _waiting;
};

} // namespace

const PatchForm& PatchForm::Of(const Type& type) {
    static const Forms forms;
    // The type must be registered or reached from a registered one, since the result of Find is
    // used without a test for null.
    return *forms.Find(type);
}

bool PatchForm::CanBeAbsent() const {
    return kind == Kind::Reference || kind == Kind::Owned || kind == Kind::Asset ||
           (kind == Kind::Record && type->wireSize == 0);
}

} // namespace Utils

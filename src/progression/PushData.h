#pragma once

#include "config/model/AbstractDataCollection.h"

namespace Game {

// A notification that the meta server sends to phones. Other configuration names it; the client shows none itself.
class PushData : public Data::AbstractData {
    REFLECTED(PushData)

public:
    // Fills the texts.
    struct Variable {
        REFLECTED_RECORD(Variable)
        enum class Type : std::uint8_t { Invariant = 0, Varying = 1 };
        struct Variant {
            REFLECTED_RECORD(Variant)
            std::string variantId;
            std::string valueLocalizationKey;
        };

        std::string name;
        Type type = Type::Invariant;
        std::string value;             // when it is invariant
        std::vector<Variant> variants; // when it varies
    };

    Data::PushDataId PushDataId() const { return Data::PushDataId(id); }

    std::string titleLocalizationKey;
    std::string bodyLocalizationKey;
    std::string pushType;
    std::vector<Variable> variables;
};

class PushDataCollection : public Data::DataCollection<PushDataCollection> {
    REFLECTED(PushDataCollection)
};

} // namespace Game

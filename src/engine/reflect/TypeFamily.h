#pragma once

#include <string_view>

namespace Engine {

struct Type;

// Classes without a field list in the source, which are made by a rule when somebody first asks for their name.
// Type::Find gives them, Type::All leaves them out.
struct TypeFamily {
    TypeFamily(std::string_view prefix, const Type* (*find)(std::string_view className));
};

} // namespace Engine

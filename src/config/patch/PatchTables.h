#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace Engine {
struct Type;
}

// The numbering that data patches share with the server: orders and indices are part of the format. Classes are named,
// not referred to: a class takes its place as soon as it is built.
namespace Game::PatchTables {

// The configuration singletons and collections that a patch overwrites, in their order.
std::span<const std::string_view> Sections();

// The classes whose objects a patch carries one by one, by type id.
std::span<const std::string_view> Types();

// The classes that may stand where a base class is declared, by class id.
struct Factory {
    std::string_view base;
    std::string_view defaultClass;
    std::span<const std::string_view> classes;
};
std::span<const Factory> Factories();
// For the server nothing can be made of it, whatever it is here.
bool IsAbstract(std::string_view name);

// The classes of a table, none where one isn't built.
std::vector<const Engine::Type*> ClassesOf(std::span<const std::string_view> names);

} // namespace Game::PatchTables

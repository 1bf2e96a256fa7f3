#pragma once

#include <atomic>

namespace Engine {

// A library of the system that is opened when one of its functions is first called. Those for window, sound, texts and
// web bring eighty more along, whose start costs a match without them as much as reading its content.
class LateLibrary {
public:
    constexpr explicit LateLibrary(const char* file) : _file(file) {}

    // Ends the program, as the system does at its start, when there is no such library or function.
    void* Find(const char* function);

private:
    const char* _file;
    std::atomic<void*> _handle = nullptr;
};

// Stands in the namespace Engine for the function of the same name, and is called like it.
template <class Signature>
class LateFunction {
public:
    constexpr LateFunction(LateLibrary& library, const char* name) : _library(library), _name(name) {}

    operator Signature*() {
        if (!_function)
            _function = reinterpret_cast<Signature*>(_library.Find(_name));
        return _function;
    }

private:
    LateLibrary& _library;
    const char* _name;
    std::atomic<Signature*> _function = nullptr;
};

} // namespace Engine

// Some headers give a function another name, which is then the one to look for.
#define LATE_FUNCTION(library, name) LATE_FUNCTION_AS_NAMED(library, name)
#define LATE_FUNCTION_AS_NAMED(library, name) inline constinit LateFunction<decltype(::name)> name{library, #name};

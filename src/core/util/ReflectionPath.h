#pragma once

#include "engine/reflect/Reflected.h"

#include <string>
#include <string_view>
#include <vector>

namespace Utils::Reflection {

// Names a value nested in a record by the fields that lead to it, the outermost first.
class ReflectionPath {
public:
    REFLECTED_RECORD(ReflectionPath)

    ReflectionPath() = default;
    explicit ReflectionPath(std::vector<std::string> names) : _path(std::move(names)) {}

    int Count() const { return static_cast<int>(_path.size()); }
    const std::string& operator[](int index) const { return _path.at(static_cast<std::size_t>(index)); }
    auto begin() const { return _path.begin(); }
    auto end() const { return _path.end(); }

    // "a/b/c", as content files write it, too.
    std::string ToString() const;
    bool ReadText(std::string_view text);

    static bool IsNullOrEmpty(const ReflectionPath* path) { return !path || path->_path.empty(); }

private:
    std::vector<std::string> _path;
};

} // namespace Utils::Reflection

#include "engine/device/LateLibrary.h"

#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>

namespace Engine {

void* LateLibrary::Find(const char* function) {
    if (!_handle)
        _handle = dlopen(_file, RTLD_LAZY);
    if (void* const found = _handle ? dlsym(_handle, function) : nullptr)
        return found;
    std::fprintf(stderr, "A library of the system is missing: %s\n", dlerror());
    std::_Exit(127);
}

} // namespace Engine

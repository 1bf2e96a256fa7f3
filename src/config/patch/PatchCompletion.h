#pragma once

namespace Utils {

// Gives what a data patch has brought all that patches have no room for, before anybody hears of the patch. It stands
// as a constant of a .cpp file:
//     const Utils::PatchCompletion newHeroes(&Complete);
class PatchCompletion {
public:
    explicit PatchCompletion(void (*complete)());

    // Also where a patch is written, so that what stands in it is checked as its readers will have it.
    static void Run();
};

} // namespace Utils

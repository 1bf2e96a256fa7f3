#pragma once

namespace Engine {

// Of any script.
bool IsLetter(char32_t letter);
// The letter itself when it has no such form.
char32_t ToUpper(char32_t letter);
char32_t ToLower(char32_t letter);

} // namespace Engine

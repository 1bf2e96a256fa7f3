#pragma once

namespace Engine {
class Json;
}

namespace Game {

class LocalSettings;

// What isn't there stays as it is, and so does whatever no version of the game has stored: the file is damaged, or
// somebody has written into it.
void ReadStored(Engine::Json stored, LocalSettings& settings);

} // namespace Game

#pragma once

namespace Game {

// Language, sounds, keys and the like belong to the player: they come with him, whoever has played on this device
// since. The picture's quality and what developers switch stay with the device.
class PlayerSettings {
public:
    // Once it is known who plays. Who is new begins with the game's own, in the language that he finds.
    static void Take();
};

} // namespace Game

/*
 * Passes a character reference through one function for both directions: first whether it exists,
 * then its object id, which the reader looks up in the world.
 */
#include "characters/NetworkedCharacter.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"

namespace Game {

bool WriteCharacter(Vexnet::Wire& wire, Engine::Ref<Character>& character) {
    bool isThere = static_cast<bool>(character);
    wire.Bool(isThere);
    if (!isThere) {
        character = nullptr;
        return false;
    }
    // The reader starts from 0, since ObjectId fills in the value.
    int id = wire.IsWriting() ? character->NetworkIdentity()->objectId : 0;
    wire.ObjectId(id);
    if (wire.IsReading())
        character = Vexnet::NetworkEnviroment::World().GetObject<Character>(id);
    return true;
}

} // namespace Game

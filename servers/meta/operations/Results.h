#pragma once

#include "engine/json/Json.h"
#include "servers/meta/data/ServedTown.h"

#include <string>

// What a match was for those who have played it.
namespace Results {

// By the document of its result. False for an unknown match. Who is out before the end may be told alone.
bool FinishMatch(ServedTown& server, const Engine::Json& document, const std::string& onlyFor = {});
// To who is back.
void TellMissedResult(ServedPlayer& player);
// He sees the result of his last match. Until he has seen all of it, a message keeps what it brought.
void BeginResult(ServedPlayer& player);
// Whoever fights against bots on his own device, with all that he has, earns cash in the first matches of a day.
bool PayTraining(ServedPlayer& player, const Engine::Json& document);

} // namespace Results

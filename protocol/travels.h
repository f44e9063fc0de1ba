// How a message travels to the game server. That belongs to its type, not to whoever sends it.
#pragma once
#include "protocol/message.h"

namespace plazio {

enum class Travels {
  AtOnce,  // without a number; so does its answer, if there is one
  InTurn,  // with a number that its answer bears, too; the next of these waits for that answer
};
Travels HowItTravels(const Message& message);
bool MayHaveNumber(std::string_view wireName);  // a message of this name

}  // namespace plazio

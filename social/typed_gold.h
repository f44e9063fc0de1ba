// An amount of gold that the player types: its digits are grouped as he goes.
#pragma once
#include "engine/widgets/text_input.h"

namespace plazio {

int64_t TypedGold(TextInput& input);  // 0 for an empty field, the largest number for more than one can hold

}  // namespace plazio

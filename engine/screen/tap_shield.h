// Keeps taps from whatever lies below it. A finger that drags means what it sees there, and gets it.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class TapShield : public TouchArea {};

}  // namespace engine

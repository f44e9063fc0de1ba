// For tests of game code: scenes with the whole app under them, and its texts.
#pragma once
#include "core/localizing.h"
#include "engine/run/testing.h"

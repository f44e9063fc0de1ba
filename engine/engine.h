// The headers that most game code needs. They are precompiled for all higher modules.
#pragma once
#include "engine/content/animator.h"
#include "engine/content/fields.h"
#include "engine/content/packages.h"
#include "engine/content/templates.h"
#include "engine/content/texts.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/services/device.h"
#include "engine/services/sound.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "engine/stage/hook.h"
#include "engine/stage/per_run.h"
#include "engine/stage/stage.h"
#include "engine/widgets/button.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/dice_view.h"
#include "engine/widgets/drag.h"
#include "engine/widgets/label.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/particles.h"
#include "engine/widgets/photo.h"
#include "engine/widgets/scroll.h"
#include "engine/widgets/sprite.h"
#include "engine/widgets/text_input.h"

namespace plazio {
using namespace engine;
}

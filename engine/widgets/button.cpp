#include "engine/widgets/button.h"

#include "engine/content/fields.h"

namespace engine {

COMPONENT(Button)

}  // namespace engine

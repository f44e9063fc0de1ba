#include "toolkit/engine_base.h"

namespace plazio {

COMPONENT(EngineBase)

}  // namespace plazio

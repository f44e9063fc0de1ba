#include "games/tienlen/testing.h"

namespace plazio {

[[maybe_unused]] static const bool isKnown = TableFinger::Register<TienlenFinger>(GameType::Tienlen);

}  // namespace plazio

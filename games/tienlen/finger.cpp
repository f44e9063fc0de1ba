#include "games/tienlen/finger_testing.h"

namespace plazio {

[[maybe_unused]] static const bool areKnown = TableFinger::Register<TienlenFinger>(GameType::Tienlen) &&
                                              TableFinger::Register<TienlenFinger>(GameType::TienlenVS);

}  // namespace plazio

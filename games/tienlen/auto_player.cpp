#include "games/tienlen/auto_player_testing.h"

namespace plazio {

[[maybe_unused]] static const bool isRegistered = TableAutoPlayer::Register<TienlenAutoPlayer>(GameType::Tienlen) &&
                                                  TableAutoPlayer::Register<TienlenAutoPlayer>(GameType::TienlenVS);

}  // namespace plazio

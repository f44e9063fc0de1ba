#include "games/tienlen/help.h"

namespace plazio {

COMPONENT(PopupTienlenHelp)

}  // namespace plazio

#include "games/rummy/help.h"

namespace plazio {

COMPONENT(PopupHelp_Kimbo)

}  // namespace plazio

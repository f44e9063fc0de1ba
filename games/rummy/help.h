// The rules of rummy. The popup opens automatically at the table until the local player turns that off.
#pragma once
#include "games/rummy/constants.h"
#include "table/help_popup.h"

namespace plazio {

// Kimbo is the protocol's name for rummy.
class PopupHelp_Kimbo : public HelpPopup {
 public:
  PopupHelp_Kimbo() : HelpPopup(RummyConstant::HELP_POPUP_NOT_SHOW_KEY) {}
  FIELDS(PopupHelp_Kimbo, HelpPopup)
};

}  // namespace plazio

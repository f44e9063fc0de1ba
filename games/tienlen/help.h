// How Tien len is played: pages of real cards with few words. PopupTienlenHelp.xml holds them.
#pragma once
#include "table/help_popup.h"

namespace plazio {

class PopupTienlenHelp : public HelpPopup {
 public:
  FIELDS(PopupTienlenHelp, HelpPopup)
};

}  // namespace plazio

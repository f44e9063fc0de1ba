// The rules of Tien len, on pages with cards and short texts. PopupTienlenHelp.xml contains the pages.
#pragma once
#include "table/help_popup.h"

namespace plazio {

class PopupTienlenHelp : public HelpPopup {
 public:
  FIELDS(PopupTienlenHelp, HelpPopup)
};

}  // namespace plazio

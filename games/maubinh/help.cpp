#include "games/maubinh/help.h"

#include "engine/services/locale.h"
#include "games/maubinh/game_manager.h"

namespace plazio {

COMPONENT(PopupTuvoHelp)
COMPONENT(PopupMauBinhHelpUI)

PopupTuvoHelp::PopupTuvoHelp() : HelpPopup(MBGameManager::HELP_POPUP_NOT_SHOW_KEY) {}

// ---- in the lobby -------------------------------------------------------------------------------
void PopupMauBinhHelpUI::OnCreated() {
  // Quick taps turn several pages. `repeats` is set here, because older apps download the same template but don't know
  // this field.
  left_->repeats = right_->repeats = true;
  for (const Language language : {Language::English, Language::Vietnamese}) {
    const size_t version = language == Language::English ? 0 : 1;
    langObj_.at(version)->ForEachInTree<Label>([language](Label& label) {
      if (const std::string* text = Texts::current->Find(label.text, language)) label.text = *text;
    });
  }
}

void PopupMauBinhHelpUI::OnActive() {
  for (int page = 0; page < static_cast<int>(arrayToggle_.size()); ++page) {
    ListenUntilInactive(arrayToggle_[static_cast<size_t>(page)]->clicked.Add([this, page] { SetPage(page); }));
  }
  SetPage(0);
}

void PopupMauBinhHelpUI::SetPage(int page) {
  index_ = page;
  for (size_t i = 0; i < arrayToggle_.size(); ++i) {
    arrayToggle_[i]->on = static_cast<int>(i) == page;
    arrayPage_.at(i)->SetActive(static_cast<int>(i) == page);
  }
  const bool isEnglish = DeviceLanguageCode() == "en";  // the device's language, not the app's
  langObj_.at(0)->SetActive(isEnglish);
  langObj_.at(1)->SetActive(!isEnglish);
}

void PopupMauBinhHelpUI::OnClick_ArrowLeft() {
  if (index_ > 0) SetPage(index_ - 1);
}

void PopupMauBinhHelpUI::OnClick_ArrowRight() {
  if (index_ + 1 < static_cast<int>(arrayToggle_.size())) SetPage(index_ + 1);
}

}  // namespace plazio

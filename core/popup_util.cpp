#include "core/popup_util.h"

#include "core/localizing.h"
#include "toolkit/logger.h"

namespace plazio {

using ButtonType = PopupMessage::ButtonType;

PopupBase* PopupUtil::Show(const Object& prefab) {
  auto manager = PopupManager::Instance();
  PopupBase* popup = manager ? manager->Show(prefab) : nullptr;
  if (popup) LocalizingStringManager::LocalizeGameObject(popup->object);
  return popup;
}

PopupBase* PopupUtil::FindPopup(std::string_view popupName) {
  PopupBase* found = nullptr;
  Stage::current->ForEach<PopupBase>([&](PopupBase& popup) {
    // PopupManager names its popups "[04] PopupShop".
    if (popup.object.name.ends_with(Format("] {0}", popupName))) found = &popup;
  });
  return found;
}

void PopupUtil::LogMissingTemplate(std::string_view type, std::string_view name) {
  Logger::Exception(Format("Can't Find popup popup/name : {0}/{1}", type, name));
}

static constexpr const char* keepTemplateCaption = "";

static PopupMessage* ShowMessage(const std::string& title, const std::string& message, ButtonType buttons,
                                 const std::string& ok, const std::string& cancle, PopupUtil::Action onOK,
                                 PopupUtil::Action onCancle) {
  auto* popup = PopupUtil::ShowPopup<PopupMessage>();
  if (popup) popup->SetData(title, message, buttons, ok, cancle, std::move(onOK), std::move(onCancle));
  return popup;
}

void PopupUtil::ShowAlert(const std::string& text, Action onOK) {
  ShowMessagePopup(Translate("@Popup_Notice"), text, std::move(onOK));
}
void PopupUtil::ShowErrorAlert(Action onOK) { ShowAlert(Translate("@Lobby_CommonErrorMessage"), std::move(onOK)); }
void PopupUtil::AskToQuit() {
  ShowMessagePopup(
      Translate("@Popup_Notice"), Translate("@Popup_ApplicationQuit"), Translate("@Ui_Quit"), Translate("@Ui_Stay"),
      [] { Stage::current->Quit(); }, /*onCancle=*/nullptr);
}

PopupMessage* PopupUtil::ShowMessagePopup(const std::string& title, const std::string& message, Action onOK) {
  return ShowMessage(title, message, ButtonType::ONE, keepTemplateCaption, keepTemplateCaption, std::move(onOK),
                     /*onCancle=*/nullptr);
}
PopupMessage* PopupUtil::ShowMessagePopup(const std::string& title, const std::string& message,
                                          const std::string& okBtnString, Action onOK) {
  return ShowMessage(title, message, ButtonType::ONE, okBtnString, keepTemplateCaption, std::move(onOK),
                     /*onCancle=*/nullptr);
}
PopupMessage* PopupUtil::ShowMessagePopup(const std::string& title, const std::string& message, Action onOK,
                                          Action onCancle) {
  return ShowMessage(title, message, ButtonType::TWO, keepTemplateCaption, keepTemplateCaption, std::move(onOK),
                     std::move(onCancle));
}
PopupMessage* PopupUtil::ShowMessagePopup(const std::string& title, const std::string& message,
                                          const std::string& okBtnString, const std::string& cancleBtnString,
                                          Action onOK, Action onCancle) {
  return ShowMessage(title, message, ButtonType::TWO, okBtnString, cancleBtnString, std::move(onOK),
                     std::move(onCancle));
}

}  // namespace plazio

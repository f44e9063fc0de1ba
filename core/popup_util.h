// Opens popups: by their class, whose template bears the same name, or by the name of another template.
#pragma once
#include "core/popup_message.h"
#include "toolkit/popup_manager.h"

namespace plazio {

struct PopupUtil {
  // On top of all others, with its texts translated. None, and a line in the log, when there is no such template.
  template <class T = PopupBase> static T* ShowPopup(std::string_view popupName = "") {
    std::string_view type = NameOf(T::Class());
    Object* prefab = Templates::current->FindOrLoad(popupName.empty() ? type : popupName);
    if (!prefab || !prefab->Get<T>()) {
      LogMissingTemplate(type, popupName);
      return nullptr;
    }
    return static_cast<T*>(Show(*prefab));
  }

  template <class T> static T* FindPopup() {  // that shows
    T* found = nullptr;
    Stage::current->ForEach<T>([&](T& popup) { found = found ? found : &popup; });
    return found;
  }

  static PopupBase* FindPopup(std::string_view popupName);  // by its template, for those whose class is out of reach

  using Action = PopupSimple::Action;
  static void ShowAlert(const std::string& text, Action onOK = {});  // a notice, translated already
  static void ShowErrorAlert(Action onOK = {});                      // that something went wrong
  static void AskToQuit();                                           // the app, when the back key leads nowhere else
  // One button, or two. All texts are translated already; an empty caption leaves the button's own.
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message, Action onOK);
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message,
                                        const std::string& okBtnString, Action onOK);
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message, Action onOK,
                                        Action onCancle);
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message,
                                        const std::string& okBtnString, const std::string& cancleBtnString, Action onOK,
                                        Action onCancle);

 private:
  static PopupBase* Show(const Object& prefab);
  static void LogMissingTemplate(std::string_view type, std::string_view name);
};

}  // namespace plazio

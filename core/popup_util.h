// Opens popups by their class. The template has the same name as the class, unless another name is given.
#pragma once
#include "core/popup_message.h"
#include "toolkit/popup_manager.h"

namespace plazio {

struct PopupUtil {
  // Opens a popup above all others and translates its texts. Returns null if the popup closed itself immediately, if
  // the app is ending, or if there is no such template. A missing template is logged as an error.
  template <class T = PopupBase> static T* ShowPopup(std::string_view popupName = "") {
    std::string_view type = NameOf(T::Class());
    Object* prefab = Templates::current->FindOrLoad(popupName.empty() ? type : popupName);
    if (!prefab || !prefab->Get<T>()) {
      LogMissingTemplate(type, popupName);
      return nullptr;
    }
    return static_cast<T*>(Show(*prefab));
  }

  // Returns the first open popup of this class, or null.
  template <class T> static T* FindPopup() {
    T* found = nullptr;
    Stage::current->ForEach<T>([&](T& popup) {
      if (!found) found = &popup;
    });
    return found;
  }

  // Finds an open popup by its template's name. For code that cannot include the popup's class.
  static PopupBase* FindPopup(std::string_view popupName);

  using Action = PopupSimple::Action;
  static void ShowAlert(const std::string& text, Action onOK = {});  // `text` must be translated already
  static void ShowErrorAlert(Action onOK = {});                      // shows a general error message
  static void AskToQuit();                                           // quits the app if the player agrees
  // Shows a message with an OK button. All texts must be translated already.
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message, Action onOK);
  // The same with another caption on the button, unless `okBtnString` is empty.
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message,
                                        const std::string& okBtnString, Action onOK);
  // Shows a message with OK and Cancel.
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message, Action onOK,
                                        Action onCancle);
  // The same with other captions on the buttons. A button whose new caption is empty keeps its own.
  static PopupMessage* ShowMessagePopup(const std::string& title, const std::string& message,
                                        const std::string& okBtnString, const std::string& cancleBtnString, Action onOK,
                                        Action onCancle);

 private:
  static PopupBase* Show(const Object& prefab);
  static void LogMissingTemplate(std::string_view type, std::string_view name);
};

}  // namespace plazio

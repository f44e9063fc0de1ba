// The stack of popups. A new popup is shown above all others, and everything below the popups is blurred or dimmed.
#pragma once
#include <deque>

#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupManager : public MonoSingleton<PopupManager> {
 public:
  static constexpr int DEPTH_GAP_PER_POPUP = 10;  // the panels inside a popup use the depths in between

  // Shows a copy of the template. If the popup is not a T, it is shown anyway, but the result is null.
  template <class T = PopupBase> T* Show(std::string_view name) {
    Object* prefab = GetPopupPrefab(name);
    return prefab ? Show<T>(*prefab) : nullptr;
  }
  template <class T = PopupBase> T* Show(const Object& prefab) { return dynamic_cast<T*>(InstantiatePopup(prefab)); }

  void Hide(PopupBase& popup);  // any popup in the stack, not only the topmost one
  void HideHighestOne();
  void Reserve(std::string name);  // shows the popup as soon as no other one is open
  const std::vector<Ref<PopupBase>>& Showing() const { return showingPopups_; }  // the topmost one is last
  const std::deque<std::string>& Waiting() const { return waitingPopupData_; }   // names of the reserved popups

  Event<bool> onAdjustDimPanel;  // called after each change of the stack; true if the dim panel is shown

  Ref<Object> initiateRoot;  // parent of the popups and the dim panel
  Ref<Panel> dimPanel;
  TemplateRef prefabPopupDefault;     // shown if a template does not exist
  int startIndexForPopupPanel = 500;  // depth of the first popup
  bool useMotion = true;              // animates opening and closing; callers need not wait for the animations
  bool useBlur = true, useDim = false;

  void AwakeEx() override;
  void OnActive() override;
  void OnFrame() override;  // on Android, closes popups while the back key is held; see isEnableBackButtonAction

 private:
  PopupBase* GetTop();  // null if no popup is open
  // Returns the popup's template. If there is none, logs an error and returns prefabPopupDefault, which may be null.
  Object* GetPopupPrefab(std::string_view name);
  PopupBase* InstantiatePopup(const Object& prefab);
  void ReArrangeDepthChildPanel(PopupBase& popup);
  void ShowNextReservedPopup();  // only if no popup is open; ends the blur if none is reserved
  void AdjustDimPanel();
  void Blur(bool enable);
  void DestroyAllPopupImmediately(const std::string& scene);  // also removes the reserved popups

  std::vector<Ref<PopupBase>> showingPopups_;
  std::deque<std::string> waitingPopupData_;
  // How many popups were closed while another one was above them. Becomes 0 when the last popup is closed.
  int forceRemovedPopupCount_ = 0;
  int seq_ = 0;
  FIELDS(PopupManager, Component, initiateRoot, dimPanel, prefabPopupDefault, startIndexForPopupPanel, useMotion,
         useBlur, useDim)
};

}  // namespace plazio

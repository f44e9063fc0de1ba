// The stack of popups. A new popup is shown above all others, and everything below the popups is blurred or dimmed.
#pragma once
#include <deque>

#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupManager : public MonoSingleton<PopupManager> {
 public:
  static constexpr int DEPTH_GAP_PER_POPUP = 10;  // depths that the panels inside a popup can use

  // Shows a copy of the template. If the popup is not a T, it is shown anyway, but the result is null.
  template <class T = PopupBase> T* Show(std::string_view name) {
    Object* prefab = GetPopupPrefab(name);
    return prefab ? Show<T>(*prefab) : nullptr;
  }
  template <class T = PopupBase> T* Show(const Object& prefab) { return dynamic_cast<T*>(InstantiatePopup(prefab)); }

  void Hide(PopupBase& popup);     // the popup need not be the topmost one; does nothing if it is not in the stack
  void HideHighestOne();           // calls Hide of the topmost popup
  void Reserve(std::string name);  // shows the popup when all others are closed
  const std::vector<Ref<PopupBase>>& Showing() const { return showingPopups_; }  // the topmost one is last
  const std::deque<std::string>& Waiting() const { return waitingPopupData_; }

  Event<bool> onAdjustDimPanel;  // called after each change of the stack; true if the dim panel is shown

  Ref<Object> initiateRoot;  // parent of the popups and the dim panel
  Ref<Panel> dimPanel;
  TemplateRef prefabPopupDefault;  // shown if a template does not exist
  int startIndexForPopupPanel = 500;
  bool useMotion = true;  // animates opening and closing; no code waits for the animations
  bool useBlur = true, useDim = false;

  void AwakeEx() override;
  void OnActive() override;
  void OnFrame() override;

 private:
  PopupBase* GetTop();
  Object* GetPopupPrefab(std::string_view name);
  PopupBase* InstantiatePopup(const Object& prefab);
  void ReArrangeDepthChildPanel(PopupBase& popup);
  void ShowNextReservedPopup();
  void AdjustDimPanel();
  void Blur(bool enable);
  void DestroyAllPopupImmediately(const std::string& scene);

  std::vector<Ref<PopupBase>> showingPopups_;
  std::deque<std::string> waitingPopupData_;
  int forceRemovedPopupCount_ = 0;  // popups that were closed while not on top, since the stack was last empty
  int seq_ = 0;
  FIELDS(PopupManager, Component, initiateRoot, dimPanel, prefabPopupDefault, startIndexForPopupPanel, useMotion,
         useBlur, useDim)
};

}  // namespace plazio

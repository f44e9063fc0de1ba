// The stack of popups. A new popup is shown above all others, and everything below the popups is blurred or dimmed. All
// popups close when another scene opens.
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
    Object* prefab = GetPopupPrefabOrDefault(name);
    return prefab ? Show<T>(*prefab) : nullptr;
  }
  // Like the other Show, for a template that is already loaded.
  template <class T = PopupBase> T* Show(const Object& prefab) { return dynamic_cast<T*>(InstantiatePopup(prefab)); }

  void Hide(PopupBase& popup);  // destroys the popup, which need not be the topmost one
  void HideHighestOne();        // closes the topmost popup, if there is one
  // The topmost popup is last. Popups that other code destroyed are null.
  const std::vector<Ref<PopupBase>>& Showing() const { return showingPopups_; }

  // Called after each change of the stack if there is a dimPanel. The argument is true if the panel is shown.
  Event<bool> onAdjustDimPanel;

  Ref<Object> initiateRoot;           // parent of the popups and the dim panel; by default, this component's object
  Ref<Panel> dimPanel;                // the dark layer directly below the topmost popup; may be null
  TemplateRef prefabPopupDefault;     // shown if a template does not exist
  int startIndexForPopupPanel = 500;  // depth of the first popup
  bool useMotion = true;              // animates opening and closing; Hide destroys the popup, and a copy fades out
  bool useBlur = true;                // blurs everything below the popups
  bool useDim = false;                // darkens everything below the topmost popup, and blocks touches there

  void AwakeEx() override;
  void OnActive() override;
  void OnFrame() override;  // on Android, a held back key closes popups with isEnableBackButtonAction

  // ---- not used by the app
  void Reserve(std::string name);  // shows the popup as soon as no other one is open
  const std::deque<std::string>& Waiting() const { return waitingPopupData_; }  // reserved popups, the next one first

 private:
  PopupBase* GetTop();  // null if no popup is open; also forgets popups that other code destroyed
  // Returns the popup's template. If there is none, logs an error and returns prefabPopupDefault, which may be null.
  Object* GetPopupPrefabOrDefault(std::string_view name);
  PopupBase* InstantiatePopup(const Object& prefab);  // shows a copy; null if the popup closed itself immediately
  void ReArrangeDepthChildPanel(PopupBase& popup);    // moves the panels inside the popup directly above its own panel
  void ShowNextReservedPopup();                       // only if no popup is open; ends the blur if none is reserved
  void AdjustDimPanel();   // moves the dim panel below the topmost popup, or hides it; calls onAdjustDimPanel
  void Blur(bool enable);  // blurs everything below the popups if useBlur is set
  // Called when another scene opens. Also removes the reserved popups.
  void DestroyAllPopupImmediately(const std::string& scene);

  std::vector<Ref<PopupBase>> showingPopups_;
  std::deque<std::string> waitingPopupData_;
  // How many popups were closed while another one was above them. The depth of a new popup counts them as still open,
  // so that two popups never have the same depth.
  int forceRemovedPopupCount_ = 0;
  int seq_ = 0;  // PopupBase::seq of the newest popup
  FIELDS(PopupManager, Component, initiateRoot, dimPanel, prefabPopupDefault, startIndexForPopupPanel, useMotion,
         useBlur, useDim)
};

}  // namespace plazio

// The stack of popups: each stands above all before it, and what lies below is dimmed.
#pragma once
#include <deque>

#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupManager : public MonoSingleton<PopupManager> {
 public:
  static constexpr int DEPTH_GAP_PER_POPUP = 10;  // room for the panels inside a popup

  // A copy of the template of that name, or of this one. None when it is not a T; it is shown all the same.
  template <class T = PopupBase> T* Show(std::string_view name) {
    Object* prefab = GetPopupPrefab(name);
    return prefab ? Show<T>(*prefab) : nullptr;
  }
  template <class T = PopupBase> T* Show(const Object& prefab) { return dynamic_cast<T*>(InstantiatePopup(prefab)); }

  void Hide(PopupBase& popup);     // also from inside the stack; does nothing for one that is not in it
  void HideHighestOne();           // by its own Hide
  void Reserve(std::string name);  // shown once no other popup is
  const std::vector<Ref<PopupBase>>& Showing() const { return showingPopups_; }  // the last one on top
  const std::deque<std::string>& Waiting() const { return waitingPopupData_; }

  Event<bool> onAdjustDimPanel;  // whenever it is looked at again: whether it shows

  Ref<Object> initiateRoot;  // holds the popups, and the dim panel
  Ref<Panel> dimPanel;
  Template prefabPopupDefault;  // in place of one that does not exist
  int startIndexForPopupPanel = 500;
  bool useMotion = true;  // only for the eye: nothing waits for it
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
  int forceRemovedPopupCount_ = 0;  // from inside the stack, since it was empty
  int seq_ = 0;
  FIELDS(PopupManager, Component, initiateRoot, dimPanel, prefabPopupDefault, startIndexForPopupPanel, useMotion,
         useBlur, useDim)
};

}  // namespace plazio

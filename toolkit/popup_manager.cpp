#include "toolkit/popup_manager.h"

#include "platform/android.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

constexpr std::string_view LC_POPUP_MANAGER = "PopupMgr";
constexpr auto openTime = 180ms, closeTime = 120ms;
constexpr float closedScale = 0.94f;       // scale at the start of opening and the end of closing
constexpr float fadeInStartAlpha = 0.01f;  // not 0, because an invisible panel does not block touches

void AnimateOpening(PopupBase& popup) {
  const Vec3 normalScale = popup.object.scale;
  popup.object.scale = normalScale * closedScale;
  popup.ScaleTo(normalScale, openTime).With(OutQuad);
  popup.GetPanel().alpha = fadeInStartAlpha;
  popup.GetPanel().FadeTo(1, openTime).With(OutQuad);
}

// A closed popup is destroyed immediately. The closing animation shows a copy of its widgets.
void FadeOutCopy(const PopupBase& popup, Object& parent) {
  Object& holder = NewObject(parent, "closed " + popup.object.name);
  holder.SetActive(false);  // so that no component of the copy starts
  Object& copy = CopyTree(popup.object, holder);
  copy.ForEachInTree<Component>([](Component& component) {
    if (!component.asWidget) component.DestroyComponentNow();
  });
  holder.SetActive(true);
  Panel& panel = *copy.Get<Panel>();
  panel.ScaleTo(copy.scale * closedScale, closeTime).With(InQuad);
  panel.FadeTo(0, closeTime).With(InQuad);
  holder.DestroyAfter(closeTime);
}

}  // namespace

COMPONENT(PopupBase)
COMPONENT(PopupManager)

void PopupBase::Show() {
  Logger::Info("Show [" + object.name + "]", LC_POPUP_MANAGER);
  object.SetActive(true);
  GetPanel().alpha = 1;
}

void PopupBase::Hide() {
  Logger::Info("Hide [" + object.name + "]", LC_POPUP_MANAGER);
  if (auto manager = PopupManager::Instance()) manager->Hide(*this);
}

void PopupManager::AwakeEx() {
  if (!initiateRoot) initiateRoot = object;
}

void PopupManager::OnActive() {
  ListenUntilInactive(Stage::current->onSceneLoaded, &PopupManager::DestroyAllPopupImmediately);
}

void PopupManager::OnFrame() {
  if (!Android::current || !Input::current || !Keys::IsBackHeld()) return;
  if (PopupBase* top = GetTop(); top && top->isEnableBackButtonAction) top->Hide();
}

PopupBase* PopupManager::GetTop() {
  while (!showingPopups_.empty() && !showingPopups_.back()) showingPopups_.pop_back();  // destroyed by other code
  return showingPopups_.empty() ? nullptr : showingPopups_.back().Get();
}

Object* PopupManager::GetPopupPrefabOrDefault(std::string_view name) {
  Object* prefab = Templates::current->FindOrLoad(name);
  if (prefab && prefab->Get<PopupBase>()) {
    Logger::Info("PrefabName=" + prefab->name, LC_POPUP_MANAGER);
    return prefab;
  }
  Logger::Error("Not Found popup prefab file in resource folder [" + std::string(name) + "]");
  return prefabPopupDefault.prototype.Get();
}

PopupBase* PopupManager::InstantiatePopup(const Object& prefab) {
  ++seq_;
  const int seq = seq_;
  std::string name = (seq < 10 ? "[0" : "[") + std::to_string(seq) + "] " + prefab.name;
  Ref<PopupBase> popup = CopyTree(prefab, *initiateRoot, name).Get<PopupBase>();
  if (!popup) return nullptr;  // the popup destroyed itself while it was created
  popup->seq = seq;
  if (!popup->object.Get<EscapeSignalReceiver>()) {  // so that only the topmost popup gets each press of the back key
    popup->object.Add<EscapeSignalReceiver>().isUnremovable = true;
  }
  const int level = static_cast<int>(showingPopups_.size()) + forceRemovedPopupCount_;
  popup->SetDepth(startIndexForPopupPanel + level * DEPTH_GAP_PER_POPUP);
  showingPopups_.push_back(popup);
  ReArrangeDepthChildPanel(*popup);
  AdjustDimPanel();
  Blur(true);
  popup->Show();
  // If the busy overlay is shown, it covers the popup, so the overlay must get the back key.
  if (Indicator::HasInstance()) Indicator::Instance()->CaptureBackKeyIfShown();
  if (popup && useMotion) AnimateOpening(*popup);
  return popup.Get();
}

// Panels with the same depth get the same new depth, and the order of the depths is kept: 3, 3, 7 in a popup at 510
// become 511, 511, 512.
void PopupManager::ReArrangeDepthChildPanel(PopupBase& popup) {
  std::map<int, std::vector<Panel*>> groups;
  popup.object.ForEachInTree<Panel>([&](Panel& panel) {
    if (&panel.object != &popup.object) groups[panel.depth].push_back(&panel);
  });
  int depth = popup.GetDepth();
  for (auto& [oldDepth, panels] : groups) {
    ++depth;
    for (Panel* panel : panels) panel->depth = depth;
  }
}

void PopupManager::Hide(PopupBase& popup) {
  auto found = std::ranges::find(showingPopups_, Ref(popup));
  if (found == showingPopups_.end()) return;
  bool wasOnTop = found + 1 == showingPopups_.end();
  showingPopups_.erase(found);
  if (useMotion) FadeOutCopy(popup, object);
  popup.object.DestroyNow();
  AdjustDimPanel();
  if (!wasOnTop) {
    ++forceRemovedPopupCount_;
  } else if (!GetTop()) {
    forceRemovedPopupCount_ = 0;
    ShowNextReservedPopup();
  }
}

void PopupManager::HideHighestOne() {
  if (PopupBase* top = GetTop()) top->Hide();
}

void PopupManager::Reserve(std::string name) {
  waitingPopupData_.push_back(std::move(name));
  if (!GetTop()) ShowNextReservedPopup();
}

void PopupManager::ShowNextReservedPopup() {
  while (!GetTop() && !waitingPopupData_.empty()) {  // skips popups that cannot be shown
    std::string name = std::move(waitingPopupData_.front());
    waitingPopupData_.pop_front();
    Show(name);
  }
  if (!GetTop()) Blur(false);
}

void PopupManager::AdjustDimPanel() {
  if (!dimPanel) return;
  PopupBase* top = GetTop();
  bool isShown = useDim && top;
  if (top) dimPanel->depth = top->GetDepth() - 1;
  // The panel stops blocking touches as soon as it begins to fade out.
  dimPanel->object.ForEachInTree<TouchArea>([&](TouchArea& area) { area.enabled = isShown; });
  if (useMotion) {
    if (isShown) {
      dimPanel->alpha = std::max(dimPanel->alpha, fadeInStartAlpha);
      dimPanel->FadeTo(1, openTime).With(OutQuad);
    } else {
      dimPanel->FadeTo(0, closeTime).With(InQuad);
    }
  } else {
    dimPanel->StopObjectTweens();
    dimPanel->alpha = isShown ? 1 : 0;
  }
  onAdjustDimPanel(isShown);
}

void PopupManager::Blur(bool enable) {
  if (!Screen::current) return;
  Screen::current->BlurPanelsBelow(enable && useBlur ? std::optional(startIndexForPopupPanel) : std::nullopt);
}

void PopupManager::DestroyAllPopupImmediately(const std::string&) {
  waitingPopupData_.clear();
  while (PopupBase* top = GetTop()) top->object.DestroyNow();
  AdjustDimPanel();
  Blur(false);
}

}  // namespace plazio

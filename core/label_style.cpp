#include "core/label_style.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(UILableStyleManager)
COMPONENT(UILableStyle)
COMPONENT(UISpriteStyle)

namespace {

template <class Entry> const Entry* FindEntry(const std::vector<Entry>& entries, GameType type) {
  auto found = std::ranges::find(entries, type, &Entry::type);
  return found == entries.end() ? nullptr : &*found;
}

void ApplyCurrentGame(IChangeGameTypeReceiver& receiver) {
  if (auto manager = UILableStyleManager::Instance()) receiver.ChangeGameType(manager->gameType);
}

}  // namespace

GameType GetGuiStyle(GameType type, bool forced) { return forced ? type : GameOf(type).fallbackLabelStyleGame; }

void UILableStyleManager::AwakeEx() {
  object.ForEachInTree<Label>([&](Label& label) {
    if (label.text.empty()) {
      Logger::Error("LoadLabelStyle error : style name is null");
    } else if (!labelStyleTemplates_.emplace(label.text, label).second) {
      Logger::Error("LoadLabelStyle error : duplicate style name = " + label.text);
    }
  });
}

bool UILableStyleManager::GetStyle(const std::string& styleName, Label& label) {
  auto style = labelStyleTemplates_.find(styleName);
  if (style == labelStyleTemplates_.end()) {
    Logger::Error("GetStyle error : not contained style = " + styleName);
    return false;
  }
  label.CopyStyle(*style->second);
  return true;
}

void UILableStyleManager::NotifyChange() {
  Stage::current->ForEach<IChangeGameTypeReceiver>([&](auto& receiver) { receiver.ChangeGameType(gameType); });
}

void UILableStyle::OnActive() { ApplyCurrentGame(*this); }
void UILableStyle::ChangeGameType(GameType type) {
  const StyleData* entry = FindEntry(styleList, type);
  if (!entry) entry = FindEntry(styleList, GetGuiStyle(type));
  if (entry) UILableStyleManager::Instance()->GetStyle(entry->style, *object.Get<Label>());
}

void UISpriteStyle::OnCreated() {
  if (defaultSpriteName.empty()) defaultSpriteName = object.Get<Sprite>()->picture;
}
void UISpriteStyle::OnActive() { ApplyCurrentGame(*this); }
void UISpriteStyle::ChangeGameType(GameType type) {
  const SpriteNameData* entry = FindEntry(spriteNameList, type);
  object.Get<Sprite>()->picture = entry ? entry->spriteName : defaultSpriteName;
}

}  // namespace plazio

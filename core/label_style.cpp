#include "core/label_style.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(UILableStyleManager)
COMPONENT(UILableStyle)
COMPONENT(UISpriteStyle)

namespace {

template <class Line> const Line* FindEntry(const std::vector<Line>& lines, GameType type) {
  auto found = std::ranges::find(lines, type, &Line::type);
  return found == lines.end() ? nullptr : &*found;
}

template <class Styled> void ApplyCurrentGame(Styled& styled) {
  if (auto manager = UILableStyleManager::Instance()) styled.ChangeGameType(manager->gameType);
}

}  // namespace

GameType GetGuiStyle(GameType type, bool forced) { return forced ? type : GameOf(type).styleGame; }

void UILableStyleManager::AwakeEx() {
  object.ForEachInChildren<Label>([&](Label& label) {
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
  const StyleData* line = FindEntry(styleList, type);
  if (!line) line = FindEntry(styleList, GetGuiStyle(type));  // the entry of the game whose style it shares
  if (line) UILableStyleManager::Instance()->GetStyle(line->style, *object.Get<Label>());
}

void UISpriteStyle::OnCreated() {
  if (defaultSpriteName.empty()) defaultSpriteName = object.Get<Sprite>()->picture;
}
void UISpriteStyle::OnActive() { ApplyCurrentGame(*this); }
void UISpriteStyle::ChangeGameType(GameType type) {
  const SpriteNameData* line = FindEntry(spriteNameList, type);
  object.Get<Sprite>()->picture = line ? line->spriteName : defaultSpriteName;
}

}  // namespace plazio

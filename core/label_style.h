// One screen serves several games, and each game may have its own look: text styles, pictures and colours by game.
#pragma once
#include "core/game_ids.h"
#include "toolkit/singleton.h"

namespace plazio {

// Whose look a game has: those without one of their own share another's, unless `forced`.
GameType GetGuiStyle(GameType type, bool forced = false);

class IChangeGameTypeReceiver {
 public:
  virtual void ChangeGameType(GameType type) = 0;

 protected:
  ~IChangeGameTypeReceiver() = default;
};

// Its template holds the styles: sleeping labels that look as they say, each with its style's name as text.
class UILableStyleManager : public MonoSingleton<UILableStyleManager> {
 public:
  GameType gameType = GameType::None;  // whoever changes it calls NotifyChange
  void NotifyChange();
  bool GetStyle(const std::string& styleName, Label& label);  // false, and the label stays, when there is none

  void AwakeEx() override;

 private:
  std::map<std::string, Ref<Label>> labelStyleTemplates_;
  FIELDS(UILableStyleManager, Component, gameType)
};

// ---- beside a label, a sprite or any widget; each takes the first line of the game
struct StyleData {
  GameType type;
  std::string style;
};
RECORD(StyleData, type, style)

class UILableStyle : public Component, public IChangeGameTypeReceiver {  // no line: the label stays as it is
 public:
  std::vector<StyleData> styleList;
  void ChangeGameType(GameType type) override;
  void OnActive() override;
  FIELDS(UILableStyle, Component, styleList)
};

struct SpriteNameData {
  GameType type;
  std::string spriteName;
};
RECORD(SpriteNameData, type, spriteName)

class UISpriteStyle : public Component, public IChangeGameTypeReceiver {
 public:
  std::vector<SpriteNameData> spriteNameList;
  std::string defaultSpriteName;  // the one that the sprite has at first, if nothing else is written
  void ChangeGameType(GameType type) override;
  void OnCreated() override;
  void OnActive() override;
  FIELDS(UISpriteStyle, Component, spriteNameList, defaultSpriteName)
};

}  // namespace plazio

// Styles of texts and pictures by game, for screens that several games share.
#pragma once
#include "core/game_ids.h"
#include "toolkit/singleton.h"

namespace plazio {

// Returns the game whose style is used if `type` has none. With `forced`, returns `type` itself.
GameType GetGuiStyle(GameType type, bool forced = false);

// For components that look different in each game. UILableStyleManager::NotifyChange calls only active components,
// so each component must also apply the style when it becomes active.
class IChangeGameTypeReceiver {
 public:
  virtual void ChangeGameType(GameType type) = 0;

 protected:
  ~IChangeGameTypeReceiver() = default;
};

// Stores the label styles. The manager's template contains an inactive label for each style, whose text is the style's
// name.
class UILableStyleManager : public MonoSingleton<UILableStyleManager> {
 public:
  GameType gameType = GameType::None;  // the game whose styles are shown; call NotifyChange after changing it
  void NotifyChange();                 // applies the styles of gameType to all active components on the stage
  // Copies the style to the label. Returns false if there is no such style.
  bool GetStyle(const std::string& styleName, Label& label);

  void AwakeEx() override;

 private:
  std::map<std::string, Ref<Label>> labelStyleTemplates_;  // by the style's name
  FIELDS(UILableStyleManager, Component, gameType)
};

// ---- Components for the object of a label or sprite. Each has a list, and uses the first entry for the current game,
// which is UILableStyleManager::gameType.

struct StyleData {  // the label style for one game
  GameType type;
  std::string style;  // a style's name in UILableStyleManager
};
RECORD(StyleData, type, style)

// Gives the label the style for the current game. If the list has no entry for that game, the entry for the result of
// GetGuiStyle is used. If that is missing too, the label does not change.
class UILableStyle : public Component, public IChangeGameTypeReceiver {
 public:
  std::vector<StyleData> styleList;
  void ChangeGameType(GameType type) override;
  void OnActive() override;
  FIELDS(UILableStyle, Component, styleList)
};

struct SpriteNameData {  // the picture for one game
  GameType type;
  std::string spriteName;
};
RECORD(SpriteNameData, type, spriteName)

// Gives the sprite the picture for the current game.
class UISpriteStyle : public Component, public IChangeGameTypeReceiver {
 public:
  std::vector<SpriteNameData> spriteNameList;
  std::string defaultSpriteName;  // for games without an entry; by default the sprite's own picture
  void ChangeGameType(GameType type) override;
  void OnCreated() override;
  void OnActive() override;
  FIELDS(UISpriteStyle, Component, spriteNameList, defaultSpriteName)
};

}  // namespace plazio

// Styles of texts and pictures by game, for screens that several games share.
#pragma once
#include "core/game_ids.h"
#include "toolkit/singleton.h"

namespace plazio {

// Returns the game whose style this game uses. Games without their own style share that of another game. With `forced`,
// returns `type` itself.
GameType GetGuiStyle(GameType type, bool forced = false);

class IChangeGameTypeReceiver {  // for components that look different in each game
 public:
  virtual void ChangeGameType(GameType type) = 0;  // makes the component look as in this game

 protected:
  ~IChangeGameTypeReceiver() = default;
};

// Knows the text styles and the current game. The manager's template has an inactive label for each style. The label's
// text is the name of the style, and its look is the style.
class UILableStyleManager : public MonoSingleton<UILableStyleManager> {
 public:
  GameType gameType = GameType::None;  // the game whose styles are shown; call NotifyChange after changing it
  void NotifyChange();                 // applies the styles of gameType to all active components on the stage
  // Gives the label the look of the style. Returns false, and changes nothing, if there is no such style.
  bool GetStyle(const std::string& styleName, Label& label);

  void AwakeEx() override;  // finds the template's labels

 private:
  std::map<std::string, Ref<Label>> labelStyleTemplates_;  // by the style's name
  FIELDS(UILableStyleManager, Component, gameType)
};

// ---- Components for the object of a label or sprite. Each has a list, and uses the first entry for the current game.

struct StyleData {  // the label style for one game
  GameType type;
  std::string style;  // a style's name in UILableStyleManager
};
RECORD(StyleData, type, style)

// Gives the label the style for the current game. If the list has no entry for that game, uses the entry of the game
// that GetGuiStyle returns. If that is missing too, the label does not change.
class UILableStyle : public Component, public IChangeGameTypeReceiver {
 public:
  std::vector<StyleData> styleList;
  void ChangeGameType(GameType type) override;  // gives the label the style for this game
  void OnActive() override;                     // applies the current game's style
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
  std::string defaultSpriteName;                // for games without an entry; if empty, the sprite's own picture
  void ChangeGameType(GameType type) override;  // shows the picture for this game
  void OnCreated() override;                    // sets defaultSpriteName if it is empty
  void OnActive() override;                     // shows the picture for the current game
  FIELDS(UISpriteStyle, Component, spriteNameList, defaultSpriteName)
};

}  // namespace plazio

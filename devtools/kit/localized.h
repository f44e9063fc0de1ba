// Components that show a different text, picture or object in each language. The app does not use them.
#pragma once
#include "core/localizing.h"

namespace engine {  // so that templates can name a language
BOOST_DESCRIBE_ENUM(Language, Vietnamese, English)
}

namespace plazio {

class TMPLocalize : public Component, public ILocalize {  // translates a label: <Label.TMPLocalize key="@Ui_Ok"/>
 public:
  void SetKey(std::string key);  // also updates the label
  void Localize() override;      // leaves the label as it is if the key does not begin with '@'

 private:
  std::string key_;
  FIELDS(TMPLocalize, Component, key_)
};

struct SpriteLocalize {
  Language language;
  std::string sprite;  // name of the picture
};
RECORD(SpriteLocalize, language, sprite)

// Shows a sprite's picture for the current language, in the picture's own size.
class ImageLocalize : public Component, public ILocalize {
 public:
  std::vector<SpriteLocalize> sprites;  // for a language that is missing here, the picture does not change
  void OnActive() override { Localize(); }
  void Localize() override;
  FIELDS(ImageLocalize, Component, sprites)
};

class LocalizeGameObject : public Component {  // shows its descendant "VN" or "EN"; updates only in OnActive
 public:
  void OnActive() override;

 private:
  Ref<Object> VN_, EN_;  // if one is missing, the other stays as it is
  FIELDS(LocalizeGameObject, Component, VN_, EN_)
};

class TextTranslate : public Component {  // translates a label once, at the start
 public:
  void OnFirstFrame() override;
  FIELDS(TextTranslate, Component)
};

struct TextShownInTurn {
  std::string text;  // shown as it is, not translated
};
RECORD(TextShownInTurn, text)

class LabelAutoChanger : public Component {  // shows several texts on a label, one after the other
 public:
  // The first change shows the second text. So the label's own text in the template should be the first one.
  std::vector<TextShownInTurn> text_seq;
  float refreshTime = 0;  // how long each text is shown, in seconds
  void OnFirstFrame() override;

 private:
  void RefreshText();  // shows the next text, and the first one after the last
  size_t index_ = 0;
  FIELDS(LabelAutoChanger, Component, text_seq, refreshTime)
};

}  // namespace plazio

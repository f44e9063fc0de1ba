// Components that show a different text, picture or object in each language, as templates define it.
#pragma once
#include "core/localizing.h"

namespace engine {  // so that templates can name a language
BOOST_DESCRIBE_ENUM(Language, Vietnamese, English)
}

namespace plazio {

class TMPLocalize : public Component, public ILocalize {  // on a label: <Label.TMPLocalize key="@Tuvo_Flush"/>
 public:
  void SetKey(std::string key);  // also updates the label; a key without '@' leaves its text unchanged
  void Localize() override;

 private:
  std::string key_;
  FIELDS(TMPLocalize, Component, key_)
};

struct SpriteLocalize {
  Language language;
  std::string sprite;
};
RECORD(SpriteLocalize, language, sprite)

// Shows a sprite's picture for the current language, in the picture's own size.
class ImageLocalize : public Component, public ILocalize {
 public:
  std::vector<SpriteLocalize> sprites;
  void OnActive() override { Localize(); }
  void Localize() override;
  FIELDS(ImageLocalize, Component, sprites)
};

class LocalizeGameObject : public Component {  // shows its object "VN" or "EN"; updates only in OnActive
 public:
  void OnActive() override;

 private:
  Ref<Object> VN_, EN_;
  FIELDS(LocalizeGameObject, Component, VN_, EN_)
};

class TextTranslate : public Component {  // translates a label once, at the start
 public:
  void OnFirstFrame() override;
  FIELDS(TextTranslate, Component)
};

struct SequenceText {
  std::string text;
};
RECORD(SequenceText, text)

class LabelAutoChanger : public Component {  // shows several texts on a label, one after the other
 public:
  std::vector<SequenceText> text_seq;  // The first change shows the second text. Give the label the first one.
  float refreshTime = 0;               // seconds for which each text is shown
  void OnFirstFrame() override;

 private:
  void RefreshText();
  size_t index_ = 0;  // of the text that is shown
  FIELDS(LabelAutoChanger, Component, text_seq, refreshTime)
};

}  // namespace plazio

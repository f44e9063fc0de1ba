// What shows something else in each language, as templates say.
#pragma once
#include "core/localizing.h"

namespace engine {
BOOST_DESCRIBE_ENUM(Language, Vietnamese, English)
}

namespace plazio {

class TMPLocalize : public Component, public ILocalize {  // beside a label: <Label.TMPLocalize key="@Tuvo_Flush"/>
 public:
  void SetKey(std::string key);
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

class ImageLocalize : public Component, public ILocalize {  // beside a sprite, which takes each picture's own size
 public:
  std::vector<SpriteLocalize> sprites;
  void OnActive() override { Localize(); }
  void Localize() override;
  FIELDS(ImageLocalize, Component, sprites)
};

class LocalizeGameObject : public Component {  // shows the object "VN" or "EN" below it
 public:
  void OnActive() override;

 private:
  Ref<Object> VN_, EN_;
  FIELDS(LocalizeGameObject, Component, VN_, EN_)
};

class TextTranslate : public Component {  // beside a label: translates it once, and leaves it alone from then on
 public:
  void OnFirstFrame() override;
  FIELDS(TextTranslate, Component)
};

struct SequenceText {
  std::string text;
};
RECORD(SequenceText, text)

class LabelAutoChanger : public Component {  // beside a label, which shows one text after the other
 public:
  std::vector<SequenceText> text_seq;
  float refreshTime = 0;  // seconds
  void OnFirstFrame() override;

 private:
  void RefreshText();
  size_t index_ = 0;
  FIELDS(LabelAutoChanger, Component, text_seq, refreshTime)
};

}  // namespace plazio

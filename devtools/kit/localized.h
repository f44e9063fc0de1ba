// Components that show a different text, picture or object in each language, as templates define it. The app does not
// use them.
#pragma once
#include "core/localizing.h"

namespace engine {  // so that templates can name a language
BOOST_DESCRIBE_ENUM(Language, Vietnamese, English)
}

namespace plazio {

class TMPLocalize : public Component, public ILocalize {  // on a label: <Label.TMPLocalize key="@Tuvo_Flush"/>
 public:
  void SetKey(std::string key);  // also updates the label; a key without '@' leaves its text unchanged
  void Localize() override;      // shows the text of the key, if it begins with '@'

 private:
  std::string key_;  // such as "@Ui_Ok"
  FIELDS(TMPLocalize, Component, key_)
};

struct SpriteLocalize {  // the picture for one language
  Language language;
  std::string sprite;  // name of the picture
};
RECORD(SpriteLocalize, language, sprite)

// Shows a sprite's picture for the current language, in the picture's own size.
class ImageLocalize : public Component, public ILocalize {
 public:
  std::vector<SpriteLocalize> sprites;  // in a language that is missing here, the picture does not change
  void OnActive() override { Localize(); }
  void Localize() override;
  FIELDS(ImageLocalize, Component, sprites)
};

class LocalizeGameObject : public Component {  // shows its object "VN" or "EN"; updates only in OnActive
 public:
  void OnActive() override;

 private:
  Ref<Object> VN_, EN_;  // shown in Vietnamese, and in English; if one is missing, the other stays as it is
  FIELDS(LocalizeGameObject, Component, VN_, EN_)
};

class TextTranslate : public Component {  // translates a label once, at the start
 public:
  void OnFirstFrame() override;
  FIELDS(TextTranslate, Component)
};

struct SequenceText {
  std::string text;  // shown as it is, not translated
};
RECORD(SequenceText, text)

class LabelAutoChanger : public Component {  // shows several texts on a label, one after the other
 public:
  std::vector<SequenceText> text_seq;  // The first change shows the second text. Give the label the first one.
  float refreshTime = 0;               // seconds for which each text is shown
  void OnFirstFrame() override;        // starts the changes

 private:
  void RefreshText();  // shows the next text; after the last one, the first
  size_t index_ = 0;   // of the text that is shown
  FIELDS(LabelAutoChanger, Component, text_seq, refreshTime)
};

}  // namespace plazio

// The player's language. A text that code shows is written as its key in content/texts.tsv, and translated when it is
// shown: label->text = Translate("@Popup_Notice"). Labels in templates hold their keys.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

std::string Translate(std::string_view key);  // empty for an unknown key, and for what is none

class ILocalize {  // shows something else in each language
 public:
  virtual void Localize() = 0;

 protected:
  ~ILocalize() = default;
};

class ILocalizeLanguageReceiver {  // has put its texts together itself; whoever lets the language be chosen tells it
 public:
  virtual void LocalizeText() = 0;

 protected:
  ~ILocalizeLanguageReceiver() = default;
};

// The first scene holds it, and from then on each new scene appears in the player's language.
class LocalizingStringManager : public SingletonDontDestroy<LocalizingStringManager> {
 public:
  static Language GetLanguageSetting();
  static bool IsEnglish() { return GetLanguageSetting() == Language::English; }
  static std::vector<Language> GetLanguageList() { return {Language::Vietnamese, Language::English}; }
  static void ChangeLanguage(Language language);  // for good; what is on the stage changes with Localize
  static void ChangeLanguage(int index) { ChangeLanguage(GetLanguageList().at(index)); }
  static void ChangeSettingLanguage(Language language) {  // both
    ChangeLanguage(language);
    Localize();
  }
  static void Localize();  // everything on the stage

  // All labels there whose text is a key. A label stays with its first key: whatever code writes into it later gives
  // way to that at the next change of language.
  static void LocalizeGameObject(Object& object);

  void AwakeEx() override { Localize(); }
  void OnActive() override;
  FIELDS(LocalizingStringManager, Component)
};

// A copy with its texts translated, beside the original if it gets no other parent.
Object& Clone(const Object& original, Object* parent = nullptr);
template <class T> T& Clone(const T& original, Object* parent = nullptr) {
  return *Clone(original.object, parent).template Get<T>();
}

}  // namespace plazio

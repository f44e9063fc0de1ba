// Translates texts into the player's language. Code shows a text by its key in content/texts.tsv:
//   label->text = Translate("@Popup_Notice");
// Labels in templates contain their keys, and are translated automatically.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Returns the text in the player's language; empty if there is no such key.
std::string Translate(std::string_view key);

// For components that look different in each language, such as a picture with letters. LocalizingStringManager calls
// them after each change of the language and in each new scene.
class ILocalize {
 public:
  virtual void Localize() = 0;  // shows the component in the current language

 protected:
  ~ILocalize() = default;
};

// For components that build their texts in code. LocalizingStringManager does not call them. After a change of the
// language, the code that has changed it must call LocalizeText of all that are on the stage.
class ILocalizeLanguageReceiver {
 public:
  virtual void LocalizeText() = 0;  // builds the texts again, in the current language

 protected:
  ~ILocalizeLanguageReceiver() = default;
};

// Created by the first scene. From then on it translates every new scene.
class LocalizingStringManager : public SingletonDontDestroy<LocalizingStringManager> {
 public:
  static Language GetLanguageSetting();  // the player's choice; Vietnamese by default
  static bool IsEnglish() { return GetLanguageSetting() == Language::English; }
  static std::vector<Language> GetLanguageList() { return {Language::Vietnamese, Language::English}; }
  static void ChangeLanguage(Language language);  // only stores the language; Localize shows it
  static void ChangeLanguage(int index) { ChangeLanguage(GetLanguageList().at(index)); }  // index in GetLanguageList
  // Stores the language, and calls Localize to show it.
  static void ChangeSettingLanguage(Language language) {
    ChangeLanguage(language);
    Localize();
  }
  static void Localize();  // updates all translated labels and ILocalize components on the stage

  // Translates all labels in the object whose text is a key. A label keeps its first key, so a change of language
  // overwrites any text that code has set later.
  static void LocalizeGameObject(Object& object);

  void AwakeEx() override { Localize(); }  // translates what is on the stage already
  void OnActive() override;                // from now on, translates every new scene
  FIELDS(LocalizingStringManager, Component)
};

// Copies the object and translates the texts of the copy. Without `parent`, the copy is added next to the original.
Object& Clone(const Object& original, Object* parent = nullptr);
template <class T> T& Clone(const T& original, Object* parent = nullptr) {
  return *Clone(original.object, parent).template Get<T>();
}

}  // namespace plazio

// Translates texts into the player's language. Code shows a text by its key in content/texts.tsv:
//   label->text = Translate("@Popup_Notice");
// Labels in templates contain their keys and are translated automatically.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Returns an empty string if there is no such key.
std::string Translate(std::string_view key);

// For components that look different in each language, such as a picture with letters.
// LocalizingStringManager::Localize calls them, also in each new scene.
class ILocalize {
 public:
  virtual void Localize() = 0;

 protected:
  ~ILocalize() = default;
};

// For components that build their texts in code. LocalizingStringManager does not call them. Code that changes the
// language must call LocalizeText for every such component on the stage.
class ILocalizeLanguageReceiver {
 public:
  virtual void LocalizeText() = 0;

 protected:
  ~ILocalizeLanguageReceiver() = default;
};

// Translates every new scene. The manager is created by the first scene.
class LocalizingStringManager : public SingletonDontDestroy<LocalizingStringManager> {
 public:
  static Language GetLanguageSetting();  // the player's choice; Vietnamese by default
  static bool IsEnglish() { return GetLanguageSetting() == Language::English; }
  static std::vector<Language> GetLanguageList() { return {Language::Vietnamese, Language::English}; }
  static void ChangeLanguage(Language language);  // only stores the language; Localize shows it
  static void ChangeLanguage(int index) { ChangeLanguage(GetLanguageList().at(index)); }  // index in GetLanguageList
  static void ChangeSettingLanguage(Language language) {
    ChangeLanguage(language);
    Localize();
  }
  static void Localize();  // updates all translated labels and ILocalize components on the stage

  // Translates each label in `root` and its descendants whose text is a key. A label keeps its first key, so a change
  // of the language overwrites any text that code sets later.
  static void LocalizeGameObject(Object& root);

  void AwakeEx() override { Localize(); }
  void OnActive() override;
  FIELDS(LocalizingStringManager, Component)
};

// Copies the object and translates the texts of the copy. Without `parent`, the copy is added next to the original.
Object& Clone(const Object& original, Object* parent = nullptr);
template <class T> T& Clone(const T& original, Object* parent = nullptr) {
  return *Clone(original.object, parent).template Get<T>();
}

}  // namespace plazio

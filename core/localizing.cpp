#include "core/localizing.h"

#include "toolkit/indicator.h"
#include "toolkit/preferences.h"

namespace plazio {

namespace {

constexpr auto languageKey = "LanguageSetting";
constexpr int vietnamese = 42, english = 10;  // stored by existing installations

// Runs before main(), because a hook that is set during a test is cleared after that test.
[[maybe_unused]] const bool isIndicatorLocalizeSet = [] {
  Indicator::localize = LocalizingStringManager::LocalizeGameObject;
  return true;
}();

}  // namespace

COMPONENT(LocalizingStringManager)

class TranslatedLabel : public Component {  // stores the key of a translated label
 public:
  std::string key;
  void Localize() { object.Get<Label>()->text = Translate(key); }
  FIELDS(TranslatedLabel, Component, key)
};
COMPONENT(TranslatedLabel)

std::string Translate(std::string_view key) {
  if (!key.starts_with('@')) return "";
  const std::string* text = Texts::current->Find(key, LocalizingStringManager::GetLanguageSetting());
  return text ? *text : "";
}

Language LocalizingStringManager::GetLanguageSetting() {
  return PlayerPrefs::GetInt(languageKey, vietnamese) == english ? Language::English : Language::Vietnamese;
}

void LocalizingStringManager::ChangeLanguage(Language language) {
  if (language == GetLanguageSetting()) return;
  PlayerPrefs::Set(languageKey, language == Language::English ? english : vietnamese);
  PlayerPrefs::Save();
}

void LocalizingStringManager::OnActive() {
  ListenUntilInactive(Stage::current->onSceneLoaded.Add([](const std::string&) { Localize(); }));
}

void LocalizingStringManager::Localize() {
  LocalizeGameObject(Stage::current->SceneRoot());
  LocalizeGameObject(Stage::current->PersistentRoot());
  constexpr bool includeInactive = true;
  Stage::current->ForEach<ILocalize>([](ILocalize& component) { component.Localize(); }, includeInactive);
}

void LocalizingStringManager::LocalizeGameObject(Object& root) {
  root.ForEachInTree<Label>([](Label& label) {
    auto* translated = label.object.Get<TranslatedLabel>();
    if (!translated) {
      if (!label.text.starts_with('@') || !Texts::current->textsByKey.contains(label.text)) return;
      translated = &label.object.Add<TranslatedLabel>();
      translated->key = label.text;
    }
    translated->Localize();
  });
}

Object& Clone(const Object& original, Object* parent) {
  Object& copy = CopyTree(original, parent ? *parent : *original.Parent());
  LocalizingStringManager::LocalizeGameObject(copy);
  return copy;
}

}  // namespace plazio

#include "devtools/kit/localized.h"

namespace plazio {

COMPONENT(TMPLocalize)
COMPONENT(ImageLocalize)
COMPONENT(LocalizeGameObject)
COMPONENT(TextTranslate)
COMPONENT(LabelAutoChanger)

void TMPLocalize::SetKey(std::string key) {
  key_ = std::move(key);
  Localize();
}
void TMPLocalize::Localize() {
  if (key_.starts_with('@')) object.Get<Label>()->text = Translate(key_);
}

void ImageLocalize::Localize() {
  Sprite& image = *object.Get<Sprite>();
  auto found = std::ranges::find(sprites, LocalizingStringManager::GetLanguageSetting(), &SpriteLocalize::language);
  if (found != sprites.end()) image.picture = found->sprite;
  image.size = {};  // as large as the picture
}

void LocalizeGameObject::OnActive() {
  if (!VN_ || !EN_) return;
  bool isEnglish = LocalizingStringManager::IsEnglish();
  EN_->SetActive(isEnglish);
  VN_->SetActive(!isEnglish);
}

void TextTranslate::OnFirstFrame() {
  Label& label = *object.Get<Label>();
  if (!label.text.empty()) label.text = Translate(label.text);
}

void LabelAutoChanger::OnFirstFrame() {
  if (!text_seq.empty()) CallEvery(Seconds(refreshTime), &LabelAutoChanger::RefreshText);
}
void LabelAutoChanger::RefreshText() {
  index_ = (index_ + 1) % text_seq.size();
  object.Get<Label>()->text = text_seq[index_].text;
}

}  // namespace plazio

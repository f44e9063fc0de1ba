#include "social/safe_pin.h"

#include "engine/screen/input.h"
#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(PinField)
COMPONENT(PinPad)
COMPONENT(PinKey)

void PinField::Show(bool isChosen) {
  for (size_t i = 0; i < cells_.size(); ++i) {
    cells_[i]->picture = isChosen && i == value.size() ? "input-focus" : "input";
    cells_[i]->object.Children().front()->SetActive(i < value.size());
  }
}

void PinField::Choose() { object.GetAbove<PinPad>()->Choose(*this); }

std::vector<Ref<PinField>> PinPad::Fields() const {
  std::vector<Ref<PinField>> fields;
  object.EachBelow<PinField>([&](PinField& field) { fields.push_back(field); }, false);
  return fields;
}

void PinPad::Show() {
  const auto fields = Fields();
  for (size_t i = 0; i < fields.size(); ++i) fields[i]->Show(i == chosen_);
}

void PinPad::Choose(const PinField& field) {
  const auto fields = Fields();
  chosen_ =
      static_cast<size_t>(std::ranges::find(fields, &field, [](auto& one) { return one.Get(); }) - fields.begin());
  Show();
}

void PinPad::Clear() {
  for (auto& field : Fields()) field->value.clear();
  chosen_ = 0;
  Show();
}

void PinPad::Press(int key) {
  const auto fields = Fields();
  if (chosen_ >= fields.size()) return;
  std::string& value = fields[chosen_]->value;
  if (key == PinKey::clear) {
    value.clear();
  } else if (key == PinKey::erase) {
    if (value.empty() && chosen_) {
      --chosen_;
    } else if (!value.empty()) {
      value.pop_back();
    }
  } else if (value.size() < PinField::maxLetters) {
    value += static_cast<char>('0' + key);
    if (value.size() == PinField::maxLetters && chosen_ + 1 < fields.size()) ++chosen_;
  }
  Show();
}

void PinPad::OnFrame() {
  const auto& popups = PopupManager::Instance()->Showing();
  if (popups.empty() || &popups.back()->object != &object) return;  // he answers something above it
  for (const char key : Keys::Numbers()) Press(key == '\b' ? PinKey::erase : key - '0');
}

void PinKey::OnActive() { Listen(object.Get<Button>()->clicked, &PinKey::Press); }

}  // namespace plazio

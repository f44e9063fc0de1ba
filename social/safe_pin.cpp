#include "social/safe_pin.h"

#include "engine/screen/input.h"
#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(PinField)
COMPONENT(PinPad)
COMPONENT(PinKey)

void PinField::UpdateCells(bool isFocused) {
  for (size_t i = 0; i < cells_.size(); ++i) {
    cells_[i]->picture = isFocused && i == value.size() ? "input-focus" : "input";
    Object& star = *cells_[i]->object.Children().front();
    star.SetActive(i < value.size());
  }
}

void PinField::Focus() { object.GetInSelfOrAncestors<PinPad>()->FocusField(*this); }

std::vector<Ref<PinField>> PinPad::VisibleFields() const {
  std::vector<Ref<PinField>> fields;
  object.ForEachInTree<PinField>([&](PinField& field) { fields.push_back(field); },
                                 /*includeInactive=*/false);
  return fields;
}

void PinPad::UpdateFields() {
  const auto fields = VisibleFields();
  for (size_t i = 0; i < fields.size(); ++i) fields[i]->UpdateCells(i == focusedField_);
}

void PinPad::FocusField(const PinField& field) {
  const auto fields = VisibleFields();
  focusedField_ = static_cast<size_t>(std::ranges::find(fields, &field, &Ref<PinField>::Get) - fields.begin());
  UpdateFields();
}

void PinPad::Clear() {
  for (auto& field : VisibleFields()) field->value.clear();
  focusedField_ = 0;
  UpdateFields();
}

void PinPad::Press(int key) {
  const auto fields = VisibleFields();
  if (focusedField_ >= fields.size()) return;
  std::string& value = fields[focusedField_]->value;
  if (key == PinKey::clear) {
    value.clear();
  } else if (key == PinKey::erase) {
    if (value.empty() && focusedField_) {
      --focusedField_;
    } else if (!value.empty()) {
      value.pop_back();
    }
  } else if (value.size() < PinField::maxDigits) {
    value += static_cast<char>('0' + key);
    if (value.size() == PinField::maxDigits && focusedField_ + 1 < fields.size()) ++focusedField_;
  }
  UpdateFields();
}

void PinPad::OnFrame() {
  const auto& popups = PopupManager::Instance()->Showing();
  if (popups.empty() || &popups.back()->object != &object) return;  // another popup is above this one
  for (const char key : Keys::TypedDigitsAndBackspace()) Press(key == '\b' ? PinKey::erase : key - '0');
}

void PinKey::OnActive() { ListenUntilInactive(object.Get<Button>()->clicked, &PinKey::Press); }

}  // namespace plazio

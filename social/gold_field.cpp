#include "social/gold_field.h"

#include "core/localizing.h"
#include "core/money.h"
#include "protocol/numbers.h"

namespace plazio {

COMPONENT(GoldField)

int64_t GoldField::FormatAndReadAmount() {
  std::string digits = InputGold_->value;
  std::erase(digits, ',');
  if (digits.empty()) return 0;
  const auto gold = ParseInteger(digits);
  InputGold_->value = gold ? ToCommaString(*gold) : digits;
  constexpr int64_t tooLarge = std::numeric_limits<int64_t>::max();
  return gold.value_or(tooLarge);
}

void GoldField::ShowTip(const char* textKey) { ShowText(textKey, /*isError=*/false); }
void GoldField::ShowError(const char* textKey) { ShowText(textKey, /*isError=*/true); }

void GoldField::ShowText(const char* textKey, bool isError) {
  lbTip_->text = Translate(textKey);
  lbTip_->colour = isError ? errorColour : tipColour;
  errorFrame_->SetActive(isError);
  errorIcon_->SetActive(isError);
}

}  // namespace plazio

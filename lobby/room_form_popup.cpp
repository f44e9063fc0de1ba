#include "lobby/room_form_popup.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"

namespace plazio {

COMPONENT(RoomFormPopup)

void RoomFormPopup::SetChoices(RidioButtonController& group, const std::vector<std::string>& texts, float width) {
  constexpr float gap = 13;
  group.SetButtonText(texts);
  const float count = static_cast<float>(texts.size());
  for (auto& button : group.buttonList) button->object.Get<Sprite>()->size = {(width + gap) / count - gap, 68};
}

void RoomFormPopup::FillForm(int roomType, int bettingRule) {
  constexpr float optionWidth = 240;
  form_ = GameOf(GameModeManager::GetCurrentGameMode()).rooms;
  std::vector<std::string> types;
  for (auto& kind : form_.kinds) types.push_back(Translate(kind.text));
  gameTypeRow_->SetActive(!types.empty());
  SetChoices(*gameTypeButtons_, types, form_.option ? rowWidth - optionWidth : rowWidth);
  gameTypeButtons_->OnBtnClick(form_.IndexOf(roomType));
  option_->object.SetActive(form_.option);
  option_->on = form_.IsOptionOn(roomType);
  if (form_.option) optionText_->text = Translate(form_.option);

  bettingTypeRow_->SetActive(form_.hasBettingRule);
  SetChoices(*bettingTypeButtons_, {GetString(BettingRule::Free), GetString(BettingRule::Auto)});
  bettingTypeButtons_->OnBtnClick(bettingRule);
}

void RoomFormPopup::MakeRoom(float rest) {
  int rows = 0;
  for (auto& row : rows_->object.Children()) rows += row->IsActiveSelf();
  rows_->spacing = rows > 3 ? 8 : 16;
  back_->size.y = rest + static_cast<float>(rows) * (68 + rows_->spacing);
  head_->position.y = back_->size.y / 2 - 53;
  rows_->object.position.y = back_->size.y / 2 - 124;
  foot_->position.y = 78 - back_->size.y / 2;
}

}  // namespace plazio

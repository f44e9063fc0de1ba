#include "lobby/room_options_popup.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"

namespace plazio {

COMPONENT(RoomOptionsPopup)

void RoomOptionsPopup::SetChoices(RidioButtonController& group, const std::vector<std::string>& texts,
                                  float totalWidth) {
  constexpr float gap = 13, buttonHeight = 68;
  group.SetButtonText(texts);
  const float count = static_cast<float>(texts.size());
  const float buttonWidth = (totalWidth + gap) / count - gap;
  for (auto& button : group.buttonList) button->object.Get<Sprite>()->size = {buttonWidth, buttonHeight};
}

void RoomOptionsPopup::FillForm(int roomType, int bettingRule) {
  constexpr float extraRuleWidth = 240;
  roomOptions_ = GameOf(GameModeManager::GetCurrentGameMode()).roomOptions;
  std::vector<std::string> typeTexts;
  for (auto& kind : roomOptions_.kinds) typeTexts.push_back(Translate(kind.nameTextKey));
  roomTypeRow_->SetActive(!typeTexts.empty());
  SetChoices(*gameTypeButtons_, typeTexts, roomOptions_.extraRuleTextKey ? rowWidth - extraRuleWidth : rowWidth);
  gameTypeButtons_->OnBtnClick(roomOptions_.KindIndexOrFirst(roomType));
  extraRuleToggle_->object.SetActive(roomOptions_.extraRuleTextKey);
  extraRuleToggle_->on = roomOptions_.HasExtraRule(roomType);
  if (roomOptions_.extraRuleTextKey) extraRuleText_->text = Translate(roomOptions_.extraRuleTextKey);

  bettingRuleRow_->SetActive(roomOptions_.hasBettingRule);
  SetChoices(*bettingTypeButtons_, {GetString(BettingRule::Free), GetString(BettingRule::Auto)});
  bettingTypeButtons_->OnBtnClick(bettingRule);
}

void RoomOptionsPopup::FitHeightToRows(float otherHeight) {
  constexpr float rowHeight = 68;
  const auto rowCount = std::ranges::count_if(rows_->object.Children(), [](auto& row) { return row->IsActiveSelf(); });
  rows_->spacing = rowCount > 3 ? 8 : 16;
  background_->size.y = otherHeight + static_cast<float>(rowCount) * (rowHeight + rows_->spacing);
  const float upperEdge = background_->size.y / 2, lowerEdge = -upperEdge;
  head_->position.y = upperEdge - 53;
  rows_->object.position.y = upperEdge - 124;
  foot_->position.y = lowerEdge + 78;
}

}  // namespace plazio

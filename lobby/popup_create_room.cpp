#include "lobby/popup_create_room.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "widgets/combo_box.h"

namespace plazio {

COMPONENT(PopupCreateRoom)

namespace {

constexpr float rowWidth = 706, gap = 13, optionWidth = 240;

// One button for each text, together as wide as there is room.
void SetChoices(RidioButtonController& group, const std::vector<std::string>& texts, float width) {
  group.SetButtonText(texts);
  const float count = static_cast<float>(texts.size());
  for (auto& button : group.buttonList) button->object.Get<Sprite>()->size = {(width + gap) / count - gap, 68};
}

// The highest stake at which the player's gold is enough for a room of his own.
int HighestStake(const ChannelStakes& channel) {
  const int64_t gold = MyInfo::Instance().GameMoney();
  const size_t count = std::min(channel.seedMoneys.size(), channel.createRoomLimitMoneys.size());
  for (size_t i = count; i-- > 0;) {
    if (channel.createRoomLimitMoneys[i] <= gold) return static_cast<int>(i);
  }
  return 0;
}

}  // namespace

// ---- opening ---------------------------------------------------------------------------------------
void PopupCreateRoom::SetPopupInfo(const ChannelStakes& channel) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const RoomForm form = GetRoomForm(game);
  const bool isForBeginners = game == GameType::Xito && channel.channelType == 0;
  Fill(channel, isForBeginners ? 0 : HighestStake(channel), form.roomType, form.bettingRule);
}

void PopupCreateRoom::SetQuickPlayInfo(const ChannelStakes& channel) {
  isCreateRoom_ = false;
  title_->text = Translate("@PopupQuickPlaySetting_Title");
  btnOK_->ChangeButtonText(Translate("@Ui_Ok"));
  Fill(channel, quickPlaySetting.seedMoneyIndex, quickPlaySetting.roomType, quickPlaySetting.bettingRule);
}

void PopupCreateRoom::Fill(const ChannelStakes& channel, int stake, int roomType, int bettingRule) {
  channel_ = channel;
  form_ = GetRoomForm(GameModeManager::GetCurrentGameMode());
  std::vector<std::string> stakes, types;
  for (int64_t money : channel.seedMoneys) stakes.push_back(ToMoneyString(money));
  for (auto& type : form_.playTypes) types.push_back(type.text);
  SetChoices(*seedMoneyButtons_, stakes, rowWidth);
  seedMoneyButtons_->OnBtnClick(stake);

  gameTypeRow_->SetActive(!types.empty());
  SetChoices(*gameTypeButtons_, types, form_.option ? rowWidth - optionWidth : rowWidth);
  gameTypeButtons_->OnBtnClick(form_.IndexOf(roomType));
  gameTypeButtons_->RegisterCallback([this](int index) { ChangeGameType(index); });
  option_->object.SetActive(form_.option);
  option_->on = form_.IsOptionOn(roomType);
  if (form_.option) optionText_->text = Translate(form_.option);

  bettingTypeRow_->SetActive(form_.hasBettingRule);
  SetChoices(*bettingTypeButtons_, {GetString(BettingRule::Free), GetString(BettingRule::Auto)}, rowWidth);
  bettingTypeButtons_->OnBtnClick(bettingRule);

  seatRow_->SetActive(isCreateRoom_ && form_.seats.size() > 1);
  ChangeMaxUser(0);
  ShowHint();
  MakeRoom();
}

void PopupCreateRoom::MakeRoom() {  // as high as the rows of this game need
  int rows = 0;
  for (auto& row : rows_->object.Children()) rows += row->IsActiveSelf();
  rows_->spacing = rows > 3 ? 8 : 16;
  const float all = static_cast<float>(rows) * (68 + rows_->spacing);
  back_->size.y = (tipText_->text.empty() ? 264 : 312) + all;
  head_->position.y = back_->size.y / 2 - 53;
  rows_->object.position.y = back_->size.y / 2 - 124;
  foot_->position.y = 78 - back_->size.y / 2;
}

void PopupCreateRoom::ShowHint() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  tipText_->text = "";
  if (game == GameType::Xito) {
    const std::string channel = channel_.channelType == 0 ? "1_" : "2_";
    tipText_->text = Translate("@PopupQuickPlaySetting_Tip_" + channel + (SelectedRoomType() % 2 ? "2" : "1"));
  } else if (isCreateRoom_ && (game == GameType::Tienlen || game == GameType::TienlenVS) &&
             !channel_.createRoomLimitMoneys.empty()) {
    tipText_->text =
        Format(Translate("@PopupCreateRoom_Tienlen_Tip2"), ToMoneyString(channel_.createRoomLimitMoneys.front()),
               GetString(ParseChannelType(channel_.channelType)));
  }
}

// ---- choosing --------------------------------------------------------------------------------------
int PopupCreateRoom::SelectedRoomType() const {
  return form_.RoomTypeOf(gameTypeButtons_->GetSelectIndex(), option_->on);
}

void PopupCreateRoom::ChangeGameType(int index) {
  const bool isForMore = form_.resetsTwoSeats && form_.playTypes.at(index).roomType == 0;
  if (isForMore && form_.seats[maxUserIndex_] == 2) ChangeMaxUser(0);
  ShowHint();
}

void PopupCreateRoom::OnBtnMaxUser() {
  std::vector<std::string> texts;
  for (int seats : form_.seats) {
    if (seats > 2 || !form_.hidesTwoSeats || SelectedRoomType() % 2) texts.push_back(std::to_string(seats));
  }
  auto* list = PopupUtil::ShowPopup<PopupComboBox>();
  if (!list) return;
  auto own = [self = Ref(*this)](auto act) {
    return [self, act](auto... index) {
      if (self) (self.Get()->*act)(index...);
    };
  };
  const float below = maxUser_->object.Get<Sprite>()->Extent().y / 2 + 4;
  list->SetPopupInfo(texts, maxUserIndex_, {160, 70}, maxUser_->object.ToWorld() * Vec2{0, -below}, {0.5f, 0.5f},
                     {0, 0}, own(&PopupCreateRoom::ChangeMaxUser), own(&PopupCreateRoom::HideComboBox));
  comboBoxArrow_->upsideDown = true;  // last, since the list tells of the present choice at once
}

void PopupCreateRoom::ChangeMaxUser(int index) {
  maxUserIndex_ = index;
  if (!form_.seats.empty()) maxUserText_->text = std::to_string(form_.seats.at(index));
  HideComboBox();
}

void PopupCreateRoom::OnBtnOK() {
  const int index = seedMoneyButtons_->GetSelectIndex(), roomType = SelectedRoomType();
  const int bettingRule = form_.hasBettingRule ? bettingTypeButtons_->GetSelectIndex() : 0;
  const std::string password = input_->value;
  Hide();
  if (index < 0 || index >= std::ssize(channel_.seedMoneys)) return;  // a channel without stakes
  const int64_t stake = channel_.seedMoneys[index];
  if (isCreateRoom_) {
    return LobbySceneManager::Instance()->ReqCreateRoom(stake, roomType, bettingRule, form_.seats.at(maxUserIndex_),
                                                        password);
  }
  quickPlaySetting.seedMoneyIndex = index;
  quickPlaySetting.seedMoney = stake;
  if (!form_.playTypes.empty()) quickPlaySetting.roomType = roomType;
  if (form_.hasBettingRule) quickPlaySetting.bettingRule = bettingRule;
}

}  // namespace plazio

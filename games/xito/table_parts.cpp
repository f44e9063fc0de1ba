#include "games/xito/table_parts.h"

#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/sound_manager.h"
#include "protocol/PlazioCommonProto.pb.h"

namespace plazio {

COMPONENT(XitoTableUIManager)
COMPONENT(XitoEffectManager)
COMPONENT(XitoInputManager)

// ---- the top ------------------------------------------------------------------------------------
void XitoTableUIManager::OnActive() {
  TableUIManager::OnActive();
  SetGameResultEnd();
}

void XitoTableUIManager::SetRoomType(RoomType roomType) {
  TableUIManager::SetRoomType(roomType);
  roomTypeName_ = GetString(roomType);
  ShowMoneyTable(false);  // until there is a pot
}

void XitoTableUIManager::ShowRoomTypeAndRules(BettingRule bettingRule, bool hasDiscard) {
  const std::string discard = hasDiscard ? " · " + Translate("@Xito_RoomListFilter_DiscardButton") : "";
  gameRule_->text = roomTypeName_ + discard + " · " + GetString(bettingRule);
}

void XitoTableUIManager::SetGameStart(int64_t callMoney, int64_t totalMoney) {
  ShowMoneyTable(true);
  SetRoomCallMoney(callMoney);
  SetRoomTotalMoney(totalMoney);
  SetTurn(1);
}

void XitoTableUIManager::SetGameResultEnd() {
  ShowMoneyTable(false);
  SetTurn(0);
  SetRoomTotalMoney(0);
  SetRoomCallMoney(0);
}

void XitoTableUIManager::SetRoomTotalMoney(int64_t money) { moneyTableTotal_->text = ToCommaString(money); }
void XitoTableUIManager::SetRoomCallMoney(int64_t money) { moneyTableCall_->text = ToCommaString(money); }

void XitoTableUIManager::SetTurn(int roomState, RoomType roomType) {
  const bool isSeven = roomType != RoomType::Poker5;
  switch (roomState) {
    case Common::ROOM_STATE_START_GAME:
    case Common::ROOM_STATE_OPEN_CARD: return SetTurn(isSeven ? 3 : 2);
    case Common::ROOM_STATE_BET_FIRST: return SetTurn(isSeven ? 4 : 3);
    case Common::ROOM_STATE_BET_SECOND: return SetTurn(isSeven ? 5 : 4);
    case Common::ROOM_STATE_BET_THIRD: return SetTurn(isSeven ? 6 : 5);
    case Common::ROOM_STATE_BET_FOURTH: return SetTurn(7);
    case Common::ROOM_STATE_RESULT: return SetTurn(isSeven ? 7 : 5);
    default: return SetTurn(0);
  }
}

void XitoTableUIManager::SetTurn(int turnCount) {
  turnCount_ = turnCount;
  ShowTurn(true);
}

void XitoTableUIManager::ShowTurn(bool isShow) {
  constexpr const char* ordinals[] = {"", "1st", "2nd", "3rd"};
  turn_->object.SetActive(isShow && turnCount_ != 0);
  turn_->text = turnCount_ >= 0 && turnCount_ <= 3 ? ordinals[turnCount_] : std::to_string(turnCount_) + "th";
}

// ---- effects ------------------------------------------------------------------------------------
void XitoEffectManager::Initialize() {
  EffectManager::Initialize();
  HideJocboEffect();
  HideWinEffect();
}

Seconds XitoEffectManager::ShowJocboEffect(JocboType jocbo, const std::vector<CardData>& cardList) {
  return specialEffect_->Show(jocbo, cardList);
}

void XitoEffectManager::ShowWinEffect(XitoPlayerUI& winner) {
  const auto playAt = [](Object& parent, Animator& effect) {
    effect.object.SetParent(parent);
    effect.object.position = {};
    effect.object.SetActive(true);
    effect.Play();
  };
  playAt(winner.WinEffectParent(), *winEffectBG_);
  playAt(winner.object, *winEffectProfile_);
  // The cards of the other seats are smaller.
  winEffectBG_->object.scale = winner.IsUser() ? Vec3{1, 1, 1} : Vec3{0.88f, 0.836f, 1};
  SoundManager::PlaySound("QN_VictoryEffect");
}

void XitoEffectManager::HideWinEffect() {
  winEffectBG_->object.SetActive(false);
  winEffectProfile_->object.SetActive(false);
}

// ---- chat and list of combinations --------------------------------------------------------------
void XitoInputManager::ShowInputMain(ShowType showType) {
  InputManager::ShowInputMain(showType);
  const bool isChatPanelOpen = showType == ShowType::Chat || showType == ShowType::Emoticon;
  jocboRankUI_->Show(!isChatPanelOpen);
}

}  // namespace plazio

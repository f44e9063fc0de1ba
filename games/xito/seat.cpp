#include "games/xito/seat.h"

#include "core/game_texts.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(XitoPlayerUI)
COMPONENT(XitoPlayerUIResultInfo)
COMPONENT(BetPill)

void BetPill::Show(const std::string& text, Colour colour) {
  Label& label = *object.Get<Label>();
  label.text = text;
  label.size.x = 0;
  // On wider screens there is more space, since seats are at the edges.
  const float maxWidth = mostWidth_ + (Screen::current->VisibleSize().x - 1280) / 2;
  if (mostWidth_ > 0 && label.MeasureText().x > maxWidth) label.size.x = maxWidth;
  label.colour = rim_->colour = colour;
  object.SetActive(!text.empty());
}

void XitoPlayerUIResultInfo::Hide() {
  PlayerUIResultInfo::Hide();
  jocboText_->Hide();
}

// ---- the player ---------------------------------------------------------------------------------
void XitoPlayerUI::ClearSavedCards() {
  closedLastCard_.reset();
  lastCardOpenAt_ = 0;
  savedJocboCardList_.clear();
}

void XitoPlayerUI::Reset() {
  PlayerUI::Reset();
  ClearSavedCards();
  HideBettingResult();
  HideJocbo();
  result_->Hide();
  if (forUserUI_) ForUserUI().HideSelectCardPopup();
}

void XitoPlayerUI::SetLocationInfo(RoomType roomType) {
  PlayerUI::SetLocationInfo(roomType);
  mode_.roomType = roomType == RoomType::Poker5 ? fiveCardRoom : sevenCardRoom;
}

bool XitoPlayerUI::IsHiddenCardIndex(size_t cardIndex) const {
  return IsUser() && mode_.IsFaceDown(static_cast<int>(cardIndex));
}

void XitoPlayerUI::SitDown(const Data& data, bool enableShowWait) {
  PlayerUI::SitDown(data, enableShowWait);
  for (const CardData& card : data.handCards) {
    const size_t index = cardList_.size();
    SetCard(card).SetHiddenMode(IsHiddenCardIndex(index));
  }
  if (!forUserUI_) return;
  ForUserUI().SetCardsToTurnOver(data.handCards);
  ForUserUI().ShowLevelGauge(data.level);
}

void XitoPlayerUI::Restore(const Common::RoomPlayerInfo& info) {
  const BettingType bet =
      info.is_die() ? BettingType::Die : DisplayedBettingType(info.betting_type(), info.game_money());
  if (bet != BettingType::None) ShowBettingResult(bet, /*isPlayAnimation=*/false);
  const Jocbo jocbo = Jocbo::Of(info);
  if (IsUser() && IsPlaying() && jocbo.jocbo != JocboType::None) ShowJocbo(jocbo, /*isShowStr=*/true);
  if (bet == BettingType::Die) SetDie(/*isShowAnimation=*/false);
}

void XitoPlayerUI::SetGameStart() {
  PlayerUI::SetGameStart();
  ClearSavedCards();
}

void XitoPlayerUI::SetGameResult() {
  PlayerUI::SetGameResult();
  HideBettingResult();
  HideJocbo();
}

void XitoPlayerUI::SetGameResultEnd() {
  PlayerUI::SetGameResultEnd();
  ClearSavedCards();
  HideBettingResult();
  result_->Hide();
}

// ---- bets ---------------------------------------------------------------------------------------
void XitoPlayerUI::ShowBettingResult(BettingType bettingType, bool isPlayAnimation) {
  lbBetting_->Show(GetBettingSting(bettingType), XitoBettingButton::GetTextColor(bettingType));
  if (isPlayAnimation) {
    lbBetting_->PunchScale({0.4f, 0.4f}, 0.2s);
    PlayBettingSound(bettingType);
  }
  if (forUserUI_) ForUserUI().BettingButtonManagerInst->AllButtonDisable();
}

void XitoPlayerUI::SetDie(bool isShowAnimation) {
  Logger::Info(" --------------------- Set DIE ---------------------");
  SetState(PlayerState::DIE);
  ShowWait(false);
  SetCardAll(/*isDim=*/true, /*isSetDefault=*/!IsUser(), /*isDiePos=*/true, isShowAnimation);
  HideJocbo();
}

// ---- combination --------------------------------------------------------------------------------
Seconds XitoPlayerUI::ShowJocbo(const Jocbo& jocbo, bool isShowStr) {
  const auto wasMarked = [&](const CardData& card) { return std::ranges::count(savedJocboCardList_, card) > 0; };
  // Cards hop only if the combination has new cards.
  const bool isAlreadyMarked = !jocbo.cardList.empty() && std::ranges::all_of(jocbo.cardList, wasMarked);
  savedJocboCardList_ = jocbo.cardList;
  if (forUserUI_) ForUserUI().ShowJocbo(jocbo.jocbo);
  if (!isShowStr) return 0s;
  if (lbCurrentjocbo_) lbCurrentjocbo_->Show(jocbo.Text("{1} {0}"));  // such as "Pair [ K ]"
  return ShowJocboCardEffect(jocbo.cardList, /*isShowPingpong=*/!isAlreadyMarked);
}

}  // namespace plazio

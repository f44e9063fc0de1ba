// The part of MBSeatController that reveals the cards and shows the result. In its names, a chi is a row of cards (chi
// 2 is the middle one, chi 3 the top one). A maubinh is a natural, but maubinhchi2 and maubinhchi3 are strong rows.
#include "core/grades.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/sound_manager.h"
#include "games/maubinh/chips.h"
#include "games/maubinh/seat.h"
#include "session/tracking.h"
#include "toolkit/logger.h"
#include "widgets/notice.h"

namespace plazio {

namespace {

constexpr Seconds effectTime = 3s, rowResultTime = 2s, totalResultTime = 4s;
constexpr int revealedCardDepth = 30;
constexpr MBHandPosition drawingOrder[] = {TopHand, MiddleHand, BottomHand};  // later rows are drawn on top

// A draw gets the frame of a loss.
MBEndGameType GetMBEndGameType(int64_t amount, bool isOutcomeHidden) {
  if (isOutcomeHidden) return MBEndGameType::NONE;
  return amount > 0 ? MBEndGameType::WIN : MBEndGameType::LOSE;
}

}  // namespace

void MBSeatController::SetEndgameResultData(const Common::MBPlayerResult& result) {
  PlayerInfo->set_is_submit(true);  // nobody can arrange cards any more
  resultData_ = result;
  const int64_t change = result.changeamount();
  const char* outcome = "Draw";
  if (change > 0) outcome = "Win";
  if (change < 0) outcome = "Lose";
  FacebookTrackingManager::LogChangeMoney(result.plazioid(), outcome, change);
}

void MBSeatController::SetModelCardView() {
  listCardOfSeat_ = view->GetCards();
  view->ShowArranged(false);
  if (listCardOfSeat_.empty()) return;  // not all cards of this seat are on the table
  const CardList models = SortEachRow(resultData_.cardarrangement()).GetListCard();
  for (size_t i = 0; i < std::min(models.size(), listCardOfSeat_.size()); ++i) {
    MBCardView& card = *listCardOfSeat_[i];
    card.StoreCard(models[i]);
    if (!IsMySeat()) continue;  // other players' cards are still face down
    card.SetSpriteCard(card.CardID);
    Logger::Info(Format("index: {0}--card: {1}-- model: {2}", i, card.CardID, models[i].GetName()));
  }
}

void MBSeatController::UpdateLevel() {
  const bool hasNewLevel = playerUI->RefreshLevel(resultData_.level(), /*isShowAnimation=*/true);
  if (!hasNewLevel) return;
  MBEndGameEffect::ShowCopy(MBEndGameEffect::Instance()->levelup_eff, playerUI->object, effectTime)
      .Get<Animator>()
      ->Play("LevelUp_Effect");  // unlike the clip of other tables, this one plays no sound
  SoundManager::PlaySound("Rankup");
  if (!IsMySeat()) return;
  FacebookTrackingManager::LogAchievedLevelEvent(MyInfo::Instance().PlazioID(), WholeLevel(resultData_.level()));
  NoticeManager::ShowAtBottom(Translate("@LevelUpMessage"));
}

// ---- cards --------------------------------------------------------------------------------------
MBSeatController::RowResult MBSeatController::GetRowResult(MBHandPosition row) {
  const std::span all(listCardOfSeat_);
  const auto part = [&](size_t from, size_t count) { return all.empty() ? all : all.subspan(from, count); };
  const Common::MBCardArrangement& cards = resultData_.cardarrangement();
  switch (row) {
    case BottomHand: return {part(0, 5), resultData_.bottomhand(), cards.bottomhand().handranking()};
    case MiddleHand: return {part(5, 5), resultData_.middlehand(), cards.middlehand().handranking()};
    default: return {part(10, 3), resultData_.tophand(), cards.tophand().handranking()};
  }
}

void MBSeatController::ShowListCard(std::span<Ref<MBCardView>> cards, bool hasRankingBand) {
  for (auto& card : cards) {
    card->object.SetParent(*tempCardPannel_, KeepWorldTransform);
    card->SetDepth(revealedCardDepth);
    bounderEffect_->childs.push_back(card->object.Get<Panel>());
    card->ShowCard(/*doAnimate=*/true);
    card->BlackHaftCard(hasRankingBand);
  }
}

void MBSeatController::HideListCard(std::span<Ref<MBCardView>> cards, bool hasWon) {
  for (auto& card : cards) {
    const auto slot = static_cast<int>(&card - listCardOfSeat_.data());  // `cards` is a part of this list
    std::erase(bounderEffect_->childs, card->object.Get<Panel>());
    view->PutIntoSlot(*card, slot, KeepWorldTransform);
    card->BlackHaftCard(false);
    card->MarkCard(false);
    if (hasWon) {
      card->DoHight();
    } else {
      card->DoBlack();
    }
  }
}

void MBSeatController::ShowCardFrame(MBEndGameType type) {
  if (bounderEffect_->childs.empty()) return;
  const BounderRect::Box box = bounderEffect_->SetPadding();
  bounderEffect_->SetSpritePadding(type);
  ranking_->position = {box.Middle().x, box.low.y + box.Size().y / 4};  // on the dark band of the cards
}

// ---- row by row ---------------------------------------------------------------------------------
void MBSeatController::UpdateFoulMark() {
  const MBCardArrangement cards = resultData_.cardarrangement();
  // A result without cards is not a foul.
  foul_eff_->SetActive(cards.CountCards() == MBSeatView::cardCount && !IsLegal(cards));
}

void MBSeatController::RevealRow(MBHandPosition row, bool isOutcomeHidden) {
  if (ResultHasNatural()) return;
  const auto [cards, amount, ranking] = GetRowResult(row);
  ShowListCard(cards, /*hasRankingBand=*/true);
  ShowCardFrame(GetMBEndGameType(amount, isOutcomeHidden));
  ranking_->SetActive(true);
  textRanking_->text = MBUtil::GetString(ranking);
  UpdateFoulMark();
  const bool isFoul = foul_eff_->IsActiveSelf();
  const Common::MBCardArrangement& all = resultData_.cardarrangement();
  if (!isFoul && row == MiddleHand && GetMaubinhChi2(all) != MaubinhChi2::None) {
    maubinhchi2_eff_->SetActive(true);
    textMaubinhChi2_->text = MBUtil::GetString(GetMaubinhChi2(all));
  }
  if (!isFoul && row == TopHand && IsSamChi3(all)) maubinhchi3_eff_->SetActive(true);
  if (IsMySeat()) MBUtil::PlaySoundRanking(ranking, amount > 0, IsWoman());
  if (isOutcomeHidden) return;
  MBEndGameEffect& effects = *MBEndGameEffect::Instance();
  effects.ShowChiResult(*chiResult_, amount, rowResultTime);
  effects.ShowMoneyResult(*moneyResult_, amount, rowResultTime);
}

void MBSeatController::PutRowBack(MBHandPosition row) {
  if (ResultHasNatural()) return;
  const RowResult revealed = GetRowResult(row);
  HideListCard(revealed.cards, revealed.amount > 0);
  bounderEffect_->EnablePadding(false);
  if (row == MiddleHand) maubinhchi2_eff_->SetActive(false);
  if (row != TopHand) return;  // the top row is revealed last
  ranking_->SetActive(false);
  maubinhchi3_eff_->SetActive(false);
}

// ---- all rows together --------------------------------------------------------------------------
void MBSeatController::ShowAllChi() {
  if (ResultHasNatural()) return;
  for (const MBHandPosition row : drawingOrder) {
    ShowListCard(GetRowResult(row).cards, /*hasRankingBand=*/false);
  }
  ShowCardFrame(MBEndGameType::LOSE);  // all opponents have a natural
  UpdateFoulMark();
}

void MBSeatController::HideAllChi() {
  if (ResultHasNatural()) return;
  HideListCard(listCardOfSeat_, /*hasWon=*/false);
  bounderEffect_->EnablePadding(false);
  ranking_->SetActive(false);
  maubinhchi3_eff_->SetActive(false);
}

void MBSeatController::CheckAndShowMaubinh() {
  if (!ResultHasNatural()) return;
  for (const MBHandPosition row : drawingOrder) {
    ShowListCard(GetRowResult(row).cards, /*hasRankingBand=*/false);
  }
  ShowCardFrame(MBEndGameType::WIN);
  ranking_->SetActive(false);
  maubinh_dragon_eff_->SetActive(true);
  maubinh_icon_eff_->SetActive(true);
  const std::string name = MBUtil::GetString(resultData_.naturalranking());
  if (!IsMySeat()) {
    maubinh_icon_eff_->GetInTree<Label>()->text = name;
    return;
  }
  maubinh_title_eff_->SetActive(true);
  maubinh_title_text_->text = name;
  MBUtil::PlaySoundMaubinh(resultData_.naturalranking(), IsWoman());
}

void MBSeatController::HideMaubinh() {
  if (ResultHasNatural()) {
    maubinh_dragon_eff_->SetActive(false);
    maubinh_icon_eff_->SetActive(false);
    HideListCard(listCardOfSeat_, /*hasWon=*/resultData_.changeamount() > 0);
    bounderEffect_->EnablePadding(false);
  }
  if (IsMySeat() && maubinh_title_eff_) maubinh_title_eff_->SetActive(false);
}

// ---- the total ----------------------------------------------------------------------------------
void MBSeatController::ShowTotalRound(int64_t seedMoney, const std::string& reason) {
  MBEndGameEffect& effects = *MBEndGameEffect::Instance();
  const int64_t change = resultData_.changeamount();
  foul_eff_->SetActive(false);
  effects.ShowAceChi(*aceChiResult_, resultData_.acehand(), effectTime);
  const bool hasLostAllRows = resultData_.domination() == Common::LOSE;
  if (hasLostAllRows) effects.ShowCopy(effects.sap3chi_eff, *sap3chiResult_, effectTime);
  effects.ShowChiResult(*totalResult_, change, totalResultTime);
  effects.ShowMoneyResult(*totalMoney_, change, totalResultTime);
  effects.ShowWhyPaidLess(*whyLess_, reason, totalResultTime);
  if (change > 0) effects.ShowCopy(effects.winframe, *winPlace_, effectTime);
  if (IsMySeat()) {
    constexpr int bigWin = 10;  // stakes
    if (change > 0 && ResultHasNatural()) {
      effects.ShowEffectWinType3();
    } else if (change > 0 && change >= bigWin * seedMoney) {
      effects.ShowEffectWinType2();
    }
    if (change) SoundManager::PlaySound(change > 0 ? "e_win" : "e_Lose");
  }
  playerUI->SetGameMoney(resultData_.remainstack());
}

void MBSeatController::ShowChipAnimation(Vec2 target) {
  if (IsMySeat() || resultData_.changeamount() >= 0) return;
  Logger::Info("ShowChipAnimation -->" + std::to_string(IndexSeatUI));
  MBChipController::Instance()->ThrowChip(IndexSeatUI, target, -resultData_.changeamount());
}

void MBSeatController::ShowEndGamePannel(bool isShow) {
  cards_->ScaleTo(isShow ? openedScale_ : 1, 0.2s).With(OutQuad);
}

void MBSeatController::ClearCards() {
  // Revealed cards are not in their slots, so view->Clear() doesn't destroy them.
  for (auto& card : std::exchange(listCardOfSeat_, {})) {
    if (card) card->object.DestroyNow();
  }
  bounderEffect_->childs.clear();
  view->Clear();
  ShowEndGamePannel(false);
}

}  // namespace plazio

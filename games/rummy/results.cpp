#include "games/rummy/results.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"

namespace plazio {

COMPONENT(RummyGameResultItemUI)
COMPONENT(RummyGameResultController)
COMPONENT(RummyChipController)

// ---- ranking ------------------------------------------------------------------------------------
void RummyGameResultItemUI::SetInfo(const std::string& nickname, const Kimbo::RummyPlayerResult& result, int rank) {
  const RummyGameManager& game = *RummyGameManager::Instance();
  rankText_->text = std::to_string(rank);
  nickNameText_->text = PlayerText(nickname).EscapedForMarkup();
  pointText_->text = std::to_string(CountPoints({result.remaincard().begin(), result.remaincard().end()}));
  const Kimbo::RummyPlayerResultType type = result.resulttype();
  static const std::map<int, const char*> notes{{Kimbo::RUMMY, "@Rummy_PlayerResultType_Rummy"},
                                                {Kimbo::BURNED, "@Rummy_PlayerResultType_Burned"},
                                                {Kimbo::LEAVE_GAME, "@Rummy_PlayerResultType_LeaveGame"},
                                                {Kimbo::PERFECT_RUMMY, "@Rummy_PlayerResultType_PerfectRummy"}};
  noteText_->text = notes.contains(type) ? Translate(notes.at(type)) : "";
  multiText_->text = "x" + std::to_string(game.MissionMulti());
  const bool hasMission = game.MissionMulti() > 1 && result.playerid() == game.MissionPlayerId();
  missionObject_->object.SetActive(hasMission);  // a coin behind the multiplier
  // The multiplier is paler for players without the mission, because it does not always apply to their gold.
  multiText_->colour = hasMission ? Colour{43, 21, 18} : Colour{140, 114, 100};
  isUserObject_->object.SetActive(game.IsUser(result.playerid()));
}

void RummyGameResultController::OnActive() {
  ListenUntilInactive(close_->clicked, &RummyGameResultController::Dismiss);
  Dismiss();
}

void RummyGameResultController::InitGameResult(const std::vector<Kimbo::RummyPlayerResult>& results) {
  ShowPanel(true);
  for (size_t i = 0; i < playerResult_.size(); ++i) {
    playerResult_[i]->object.SetActive(i < results.size());
    if (i >= results.size()) continue;
    const Kimbo::RummyPlayerInfo* player = RummyTableController::Share()->GetPlayerInfo(results[i].playerid());
    playerResult_[i]->SetInfo(player ? player->nickname() : "", results[i], static_cast<int>(i) + 1);
  }
}

// ---- chips --------------------------------------------------------------------------------------
void RummyChipController::Dismis() {
  CancelCalls(&RummyChipController::ReplaceStacksWithPot);
  for (auto& chips : listChip_) {
    chips->StopObjectTweens();
    chips->Dismiss();
  }
  potItem_->StopObjectTweens();
  potItem_->Dismiss();
  potView_->Dismiss();
}

void RummyChipController::MoveChipFromSeatsToPot(const std::map<int, int64_t>& payments, Seconds duration) {
  Dismis();
  potItem_->object.SetWorldPosition(chipInPotTrans_->WorldPosition());
  int64_t total = 0;
  size_t usedStacks = 0;
  std::vector<std::string> sounds;
  for (auto& [seat, payment] : payments) {
    if (usedStacks == listChip_.size()) {
      listChip_.push_back(CopyTree(*sampleChipItem_.prototype, object).Get<XitoChipController>());
    }
    XitoChipController& chips = *listChip_[usedStacks];
    ++usedStacks;
    chips.object.SetActive(true);
    chips.object.SetWorldPosition(RummyTableController::Share()->GetSeatOnTable(seat).GetChipPosition());
    chips.UpdateChipInPot(payment, /*doAnimation=*/true);
    total += payment;
    // Each chip is worth a power of ten, so the sum of the digits is the number of chips.
    int chipCount = 0;
    for (int64_t digits = payment; digits; digits /= 10) chipCount += static_cast<int>(digits % 10);
    // There are four sounds, for up to two, four, six, and more chips.
    const int soundNumber = std::clamp((chipCount + 1) / 2, 1, 4);
    sounds.push_back("chip" + std::to_string(soundNumber));
    chips.MoveToWorld(chipInPotTrans_->WorldPosition(), duration / 2);
  }
  SoundManager::QueueSimultaneousSounds(sounds);
  if (total) CallLater(duration / 2, &RummyChipController::ReplaceStacksWithPot, total);
}

void RummyChipController::ReplaceStacksWithPot(int64_t total) {
  for (auto& chips : listChip_) chips->Dismiss();
  potItem_->UpdateChipInPot(total, /*doAnimation=*/true);
  potView_->Show(total);
}

void RummyChipController::MoveChipFromPotToSeat(int seat, Seconds duration) {
  potView_->Dismiss();
  potItem_->MoveToWorld(RummyTableController::Share()->GetSeatOnTable(seat).GetChipPosition(), duration).Then([this] {
    potItem_->Dismiss();
  });
}

}  // namespace plazio

#include "games/maubinh/auto_player_testing.h"
#include "protocol/card_text.h"

namespace plazio {

[[maybe_unused]] static const bool isRegistered = TableAutoPlayer::Register<MauBinhAutoPlayer>(GameType::Tuvo);

std::string MauBinhAutoPlayer::ClientSnapshot() const {
  std::string text;
  for (auto& seat : MBSeatManager::Instance()->listSeatController) {
    if (!seat->PlayerInfo) continue;
    CardList cards;
    for (auto& card : seat->view->GetCards()) cards.push_back(card->Model);
    text += seat->object.FindDescendant("nickname")->Get<Label>()->text + ", " +
            seat->object.FindDescendant("gold")->Get<Label>()->text;
    if (!cards.empty()) {
      text += ", " + (seat->IsMySeat() ? CardsToText(cards) : std::to_string(cards.size()) + " cards");
      if (seat->IsSubmit()) text += ", done";
    }
    text += '\n';
  }
  return text;
}

}  // namespace plazio

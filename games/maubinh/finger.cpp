#include "games/maubinh/finger_testing.h"
#include "protocol/card_in_short.h"

namespace plazio {

[[maybe_unused]] static const bool isKnown = TableFinger::Register<MauBinhFinger>(GameType::Tuvo);

std::string MauBinhFinger::Shown() const {
  std::string text;
  for (auto& seat : MBSeatManager::Instance()->listSeatController) {
    if (!seat->PlayerInfo) continue;
    CardList cards;
    for (auto& card : seat->view->GetCards()) cards.push_back(card->Model);
    text += seat->object.FindBelow("nickname")->Get<Label>()->text + ", " +
            seat->object.FindBelow("gold")->Get<Label>()->text + (cards.empty() ? "" : ", ");
    if (!cards.empty()) text += seat->IsMySeat() ? InShort(cards) : std::to_string(cards.size()) + " cards";
    text += !cards.empty() && seat->IsSubmit() ? ", done\n" : "\n";
  }
  return text;
}

}  // namespace plazio

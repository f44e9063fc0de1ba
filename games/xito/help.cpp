#include "games/xito/help.h"

#include "core/localizing.h"
#include "table/cards_from_text.h"
#include "table/hand_texts.h"
#include "table/small_card.h"

namespace plazio {

COMPONENT(PopupXitoHelp_Item)
COMPONENT(PopupXitoHelp)

void PopupXitoHelp_Item::SetData(JocboType jocbo) {
  // In the order of JocboType: the end of the text key, and an example.
  constexpr std::pair<const char*, const char*> hands[] = {{"Rotiple", "As Ks Qs Js 10s"},
                                                           {"Stiple", "5h 4h 3h 2h Ah"},
                                                           {"Fourcard", "7c 7h 7d 7s"},
                                                           {"Fullhouse", "5h 5d 3d 3c 3s"},
                                                           {"Flush", "5h 6h 9h Kh Qh"},
                                                           {"Mountain", "As Kh Qc Jd 10s"},
                                                           {"Straight", "7d 6c 5h 4c 3s"},
                                                           {"Triple", "10d 10c 10s"},
                                                           {"Twopair", "6d 6c 3h 3s"},
                                                           {"Onepair", "5d 5h"},
                                                           {"Top", "5h"}};
  constexpr float cardSpace = 46;
  const int depth = object.GetInSelfOrAncestors<Panel>()->depth + 1;
  const auto& [textKeyEnd, example] = hands[int(jocbo)];
  float x = 0;
  for (const CardData& data : Cards(example)) {
    SmallCard& card = CreateFromTemplate<SmallCard>(*cardList_);
    card.object.position.x = x;
    card.Show(data, depth);
    x -= cardSpace;  // the example's first card is on the right
  }
  const std::string explanation = Translate("@PopupXitoHelp_" + std::string(textKeyEnd));
  // "[edc721]" begins a golden text, and "[-]" ends it.
  lbExplain_->text = "[edc721][" + GetJocboString(jocbo) + "][-] " + explanation;
}

void PopupXitoHelp::OnFirstFrame() {
  for (int hand = int(JocboType::Rotiple); hand <= int(JocboType::Top); ++hand) {
    PopupXitoHelp_Item& row = CreateFromTemplate<PopupXitoHelp_Item>(*itemList_);
    row.SetData(JocboType(hand));
    row.object.position.y = -rowSpace_ * static_cast<float>(hand);
    if (hand == int(JocboType::Top)) row.HideUnderLine();
  }
}

}  // namespace plazio

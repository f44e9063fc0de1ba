// Announces strong poker combinations at a table, lists all combinations, and highlights the local player's.
#pragma once
#include "table/card_ui.h"

namespace plazio {

// Templates name these combinations. table/cards.h explains them.
BOOST_DESCRIBE_ENUM(JocboType, Rotiple, Stiple, Fourcard, Fullhouse, Flush, Mountain, Straight, Triple, Twopair,
                    Onepair, Top, None)

int HandEffectLevel(JocboType jocbo);  // strength of the effects: 3 for the best combinations, 0 for ordinary ones

// Announces a strong combination in the centre of the table.
class SpecialJocbo : public Component {
 public:
  // Returns how long the announcement takes, or 0 if this combination is not announced. `cardList` must begin with the
  // cards of the combination.
  Seconds Show(JocboType jocboType, const std::vector<CardData>& cardList);

 private:
  std::vector<JocboType> containJocbo_;  // the combinations that are announced
  Ref<Label> jocboText_;
  std::vector<Ref<CardUI>> cardList_;  // show the cards of the combination
  Ref<Animator> animator_;             // animates the text and its effects
  Ref<Animator> cardAnimator_;
  FIELDS(SpecialJocbo, Component, containJocbo_, jocboText_, cardList_, animator_, cardAnimator_)
};

// A row of JocboRankUI: the number and the name of a combination.
class JocboRankUI_child : public Component {
 public:
  Colour NonSelectColor{85, 85, 85}, SelectColor{255, 210, 0};

  void Set(int num, JocboType jocbo);  // `num` is the row's number, starting at 1
  void Select(bool isSelect, bool isShowAnimation);
  JocboType Jocbo() const { return jocbo_; }

 private:
  JocboType jocbo_ = JocboType::None;
  Ref<Label> jocboNum_, jocboText_;
  FIELDS(JocboRankUI_child, Component, NonSelectColor, SelectColor, jocboNum_, jocboText_)
};

// The list of combinations beside the game. Highlights the local player's combination.
class JocboRankUI : public Component {
 public:
  void SetJocboList(const std::vector<JocboType>& hands);  // the strongest first
  // Highlights this combination, or none if it is not in the list. Returns true if a new row is highlighted.
  bool SetJocbo(JocboType jocbo, bool isShowAnimation);
  void Reset() { SelectRow(nullptr, /*isShowAnimation=*/false); }  // removes the highlight
  void Show(bool isShow) { object.SetActive(isShow); }

 private:
  void SelectRow(JocboRankUI_child* row, bool isShowAnimation);
  Vec2 firstRow_{-125, 0};                         // position of the first row
  Vec2 rowSpace_{170, 30};                         // x is the distance between columns, y between rows
  std::vector<Ref<JocboRankUI_child>> jocboList_;  // the strongest combination first
  Ref<JocboRankUI_child> currPointJocbo_;          // the highlighted row, or null
  FIELDS(JocboRankUI, Component, firstRow_, rowSpace_)
};

}  // namespace plazio

// Shows poker hands at a table: the announcement of a strong hand, and a list of all hands that highlights the player's
// own.
#pragma once
#include "table/card_ui.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(JocboType, Rotiple, Stiple, Fourcard, Fullhouse, Flush, Mountain, Straight, Triple, Twopair,
                    Onepair, Top, None)

int HandEffectLevel(JocboType jocbo);  // strength of the effects: 3 for the best hands, 0 for ordinary ones

// Announces a strong hand in the middle of the table.
class SpecialJocbo : public Component {
 public:
  // Returns how long the announcement takes, or 0 if this hand is not announced. `cardList` must begin with the cards
  // of the combination.
  Seconds Show(JocboType jocboType, const std::vector<CardData>& cardList);

 private:
  std::vector<JocboType> containJocbo_;  // hands that are announced
  Ref<Label> jocboText_;
  std::vector<Ref<CardUI>> cardList_;
  Ref<Animator> animator_, cardAnimator_;  // of the text and its effects; of the cards
  FIELDS(SpecialJocbo, Component, containJocbo_, jocboText_, cardList_, animator_, cardAnimator_)
};

// A row of JocboRankUI: the number and the name of a hand.
class JocboRankUI_child : public Component {
 public:
  Colour NonSelectColor{85, 85, 85}, SelectColor{255, 210, 0};

  void Set(int num, JocboType jocbo);  // num: the row's number, from 1
  void Select(bool isSelect, bool isShowAnimation);
  JocboType Jocbo() const { return jocbo_; }

 private:
  JocboType jocbo_ = JocboType::None;
  Ref<Label> jocboNum_, jocboText_;
  FIELDS(JocboRankUI_child, Component, NonSelectColor, SelectColor, jocboNum_, jocboText_)
};

// The list of poker hands beside the game. It highlights the hand that the player has now.
class JocboRankUI : public Component {
 public:
  void SetJocboList(const std::vector<JocboType>& hands);  // the strongest first
  // Highlights this hand, or none if it is not in the list. Returns whether a different hand is highlighted now.
  bool SetJocbo(JocboType jocbo, bool isShowAnimation);
  void Reset() { SelectRow(nullptr, false); }  // highlights no hand
  void Show(bool isShow) { object.SetActive(isShow); }

 private:
  void SelectRow(JocboRankUI_child* row, bool isShowAnimation);
  // Position of the first row; distances between two columns (x) and between two rows of a column (y).
  Vec2 firstRow_{-125, 0}, rowSpace_{170, 30};
  std::vector<Ref<JocboRankUI_child>> jocboList_;  // the rows, the strongest hand first
  Ref<JocboRankUI_child> currPointJocbo_;          // the highlighted row, or null
  FIELDS(JocboRankUI, Component, firstRow_, rowSpace_)
};

}  // namespace plazio

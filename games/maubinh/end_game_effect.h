// What shows for a moment when the hands are opened: whose turn it is, who has won, and how much.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class MBEndGameEffect : public Singleton<MBEndGameEffect> {
 public:
  static constexpr int result = 3;
  Template winframe, levelup_eff, sap3chi_eff;  // of a seat: has won, a new level, all three hands lost

  void ShowRoundEffect(int round) { Start(ShowEffect(rounds_.at(static_cast<size_t>(round)))); }  // 0: the bottom hand

  void ShowChiResult(Object& parent, int64_t amount, Seconds time) const;            // won, lost or drawn
  void ShowMoneyResult(Object& parent, int64_t amount, Seconds time) const;          // how much
  void ShowWhyPaidLess(Object& parent, const std::string& why, Seconds time) const;  // see WhyPaidLess
  void ShowAceChi(Object& parent, int64_t amount, Seconds time) const;  // what aces have brought; 0: nothing

  void ShowEffectWinType2() { ShowCopy(win_result2_, object, 3s); }  // ten times the stake, or more
  void ShowEffectWinType3() { ShowCopy(win_result3_, object, 3s); }  // a natural

  static Object& ShowCopy(const Template& effect, Object& parent, Seconds time);  // in the middle of the parent

 private:
  Routine ShowEffect(Ref<Object> banner);
  std::vector<Ref<Object>> rounds_;  // three hands and the result
  Template ace_eff_, winchiResult_, losechiResult_, drawchiResult_, moneyResult_, whyLess_, win_result2_, win_result3_;
  FIELDS(MBEndGameEffect, Component, ace_eff_, winframe, levelup_eff, sap3chi_eff, rounds_, winchiResult_,
         losechiResult_, drawchiResult_, moneyResult_, whyLess_, win_result2_, win_result3_)
};

}  // namespace plazio

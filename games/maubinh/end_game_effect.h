// Short effects while the hands are revealed: which hand is compared, who has won, and how much. In the names,
// a chi is one of a player's three hands.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class MBEndGameEffect : public Singleton<MBEndGameEffect> {
 public:
  static constexpr int result = 3;                 // ShowBanner(result) announces the result of all hands
  TemplateRef winframe, levelup_eff, sap3chi_eff;  // effects at a seat: winner, new level, all three hands lost

  // Shows which hand is compared now. `hand`: an MBHandPosition, or `result`.
  void ShowBanner(int hand) { Start(ShowEffect(rounds_.at(static_cast<size_t>(hand)))); }

  // Shows whether a hand or the game is won, lost or drawn, by the sign of `amount`.
  void ShowChiResult(Object& parent, int64_t amount, Seconds time) const;
  // Shows the gold that was won, or lost if `amount` is negative.
  void ShowMoneyResult(Object& parent, int64_t amount, Seconds time) const;
  void ShowWhyPaidLess(Object& parent, const std::string& reason, Seconds time) const;  // see WhyPaidLess
  void ShowAceChi(Object& parent, int64_t amount, Seconds time) const;  // gold won or lost by aces; 0: shows nothing

  void ShowEffectWinType2() { ShowCopy(win_result2_, object, 3s); }  // a win of ten stakes or more
  void ShowEffectWinType3() { ShowCopy(win_result3_, object, 3s); }  // a win with a natural

  static Object& ShowCopy(const TemplateRef& effect, Object& parent, Seconds time);  // at the parent's centre

 private:
  Routine ShowEffect(Ref<Object> banner);                     // for two seconds
  std::vector<Ref<Object>> rounds_;                           // banners for the three hands and the result
  TemplateRef ace_eff_;                                       // gold won or lost by aces
  TemplateRef winchiResult_, losechiResult_, drawchiResult_;  // outcome of one hand or of all hands
  TemplateRef moneyResult_;                                   // gold won or lost
  TemplateRef whyLess_;                                       // the reason of a reduced payment
  TemplateRef win_result2_, win_result3_;                     // a win of ten stakes or more; a win with a natural
  FIELDS(MBEndGameEffect, Component, ace_eff_, winframe, levelup_eff, sap3chi_eff, rounds_, winchiResult_,
         losechiResult_, drawchiResult_, moneyResult_, whyLess_, win_result2_, win_result3_)
};

}  // namespace plazio

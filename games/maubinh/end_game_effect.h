#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Short effects while the cards are revealed. They show which row is compared, who wins, and how much. In the names, a
// chi is one of the three rows.
class MBEndGameEffect : public Singleton<MBEndGameEffect> {
 public:
  static constexpr int result = 3;  // ShowBanner(result) announces the result of the hand

  TemplateRef winframe;     // at the winner's seat
  TemplateRef levelup_eff;  // at the seat of a player with a new level
  TemplateRef sap3chi_eff;  // at the seat of a player who lost all three rows

  // Announces the row that is compared now. `row` is an MBHandPosition or `result`.
  void ShowBanner(int row) { Start(ShowEffect(rounds_.at(static_cast<size_t>(row)))); }

  // ---- effects at the centre of `parent`, which are removed after `time`
  // Shows "won", "lost" or "drawn" by the sign of `amount`, for a row or the whole hand.
  void ShowChiResult(Object& parent, int64_t amount, Seconds time) const;
  void ShowMoneyResult(Object& parent, int64_t amount, Seconds time) const;  // shows the amount, such as "+2K"
  // Shows why a player wins or loses less than the rows are worth, or nothing if `reason` is empty.
  void ShowWhyPaidLess(Object& parent, const std::string& reason, Seconds time) const;
  // Shows the gold won or lost for aces, or nothing if `amount` is 0.
  void ShowAceChi(Object& parent, int64_t amount, Seconds time) const;

  void ShowEffectWinType2() { ShowCopy(win_result2_, object, 3s); }  // a win of ten stakes or more
  void ShowEffectWinType3() { ShowCopy(win_result3_, object, 3s); }  // a win with a natural, such as six pairs

  static Object& ShowCopy(const TemplateRef& effect, Object& parent, Seconds time);  // at the parent's centre

 private:
  Routine ShowEffect(Ref<Object> banner);
  std::vector<Ref<Object>> rounds_;  // banners of the three rows and the result
  TemplateRef ace_eff_;
  TemplateRef winchiResult_, losechiResult_, drawchiResult_;
  TemplateRef moneyResult_;
  TemplateRef whyLess_;
  TemplateRef win_result2_, win_result3_;
  FIELDS(MBEndGameEffect, Component, ace_eff_, winframe, levelup_eff, sap3chi_eff, rounds_, winchiResult_,
         losechiResult_, drawchiResult_, moneyResult_, whyLess_, win_result2_, win_result3_)
};

}  // namespace plazio

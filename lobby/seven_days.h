// The login bonus: gold for each of seven days in a row on which the player signs in.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupSevenDayItem : public Component {  // one day
 public:
  void ShowInfo(int64_t money, int dayIndex);  // `dayIndex` is from 0 to 6
  void ShowAnimationCheck(bool isCheck);       // marks the day's gold as received, with an animation if `isCheck`
  Routine AnimationCheck();                    // marks the day as today, then its gold as received

 private:
  Routine AnimateStar(Ref<Sprite> star, Seconds delay);  // after `delay`, the star grows and shrinks

  Ref<Label> TxtMoneyBonus_;
  Ref<Label> txtDay_;  // "Day 3" or "Today"
  Ref<Sprite> RewardSprite_, CheckSprite_;
  Ref<Sprite> BorderSprite_;           // marks today
  Ref<Sprite> Star1Tran_, Star2Tran_;  // visible on days whose gold was received before, and during today's animation
  FIELDS(PopupSevenDayItem, Component, TxtMoneyBonus_, txtDay_, RewardSprite_, CheckSprite_, BorderSprite_, Star1Tran_,
         Star2Tran_)
};

class PopupSevenDayBonus : public PopupBase {
 public:
  void ShowInfo(const Common::EventLoginBonusNoti& noti);

 private:
  std::vector<Ref<PopupSevenDayItem>> ListItem_;
  Ref<Label> TxtTimeEnd_;  // when the bonus event ends
  FIELDS(PopupSevenDayBonus, PopupBase, ListItem_, TxtTimeEnd_)
};

// Opens the popup when the server sends the bonus, with or without a request. If the player is at a table, the popup
// opens when they return to the lobby.
class LobbySevenDayBonus : public SingletonDontDestroy<LobbySevenDayBonus> {
 public:
  void OnFirstFrame() override;  // begins to listen for the bonus; sends no request

 private:
  // Ignores messages without show_popup, and every message while the popup is open.
  void RcvEventLoginBonus(const Common::EventLoginBonusNoti& noti);
  void OnSceneLoaded(const std::string& scene);
  void ShowPendingBonus();  // does nothing outside the lobby
  std::optional<Common::EventLoginBonusNoti> pendingBonus_;
  FIELDS(LobbySevenDayBonus, Component)
};

}  // namespace plazio

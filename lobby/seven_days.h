// The login bonus: gold for each of seven days in a row on which the player logs in.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupSevenDayItem : public Component {  // one day
 public:
  void ShowInfo(int64_t money, int day);  // day: 0 to 6
  void ShowAnimationCheck(bool isCheck);  // shows the day's gold as received; isCheck: with an animation
  Routine AnimationCheck();               // marks the day as today, then its gold as received

 private:
  // Shows the turning star, lets it grow and shrink after `delay`, and hides it again.
  Routine AnimateStar(Ref<Sprite> star, Seconds delay);

  Ref<Label> TxtMoneyBonus_, txtDay_;  // the day's gold; "Day 3", or "Today"
  // BorderSprite_ marks today. The stars appear when the player receives the day's gold.
  Ref<Sprite> RewardSprite_, CheckSprite_, BorderSprite_, Star1Tran_, Star2Tran_;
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

// Opens the popup when the server sends the bonus, after a request or by itself. If the player is at a table, the popup
// opens when they are back in the lobby.
class LobbySevenDayBonus : public SingletonDontDestroy<LobbySevenDayBonus> {
 public:
  void OnFirstFrame() override;  // subscribes to the server's message and to changes of the scene

 private:
  // Opens the popup, now or in the lobby. Ignores messages without show_popup, and all while the popup is open.
  void RcvEventLoginBonus(const Common::EventLoginBonusNoti& noti);
  void OnSceneLoaded(const std::string& scene);  // opens a popup that waited for the lobby
  void ShowPendingBonusIfInLobby();
  std::optional<Common::EventLoginBonusNoti> pendingBonus_;  // its popup waits for the lobby
  FIELDS(LobbySevenDayBonus, Component)
};

}  // namespace plazio

// Gold for each day that the player comes, seven in a row.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class PopupSevenDayItem : public Component {  // a day
 public:
  void ShowInfo(int64_t money, int day);  // from 0
  void ShowAnimationCheck(bool isCheck);  // its gold is there: now, or it was already
  Routine AnimationCheck();

 private:
  Routine AnimateStar(Ref<Sprite> star, Seconds delay);
  Ref<Label> TxtMoneyBonus_, txtDay_;
  Ref<Sprite> RewardSprite_, CheckSprite_, BorderSprite_, Star1Tran_, Star2Tran_;
  FIELDS(PopupSevenDayItem, Component, TxtMoneyBonus_, txtDay_, RewardSprite_, CheckSprite_, BorderSprite_, Star1Tran_,
         Star2Tran_)
};

class PopupSevenDayBonus : public PopupBase {
 public:
  void ShowInfo(const Common::EventLoginBonusNoti& noti);

 private:
  std::vector<Ref<PopupSevenDayItem>> ListItem_;
  Ref<Label> TxtTimeEnd_;
  FIELDS(PopupSevenDayBonus, PopupBase, ListItem_, TxtTimeEnd_)
};

// Opens it when the portal says so, asked or not. What comes at a table waits for the lobby.
class LobbySevenDayBonus : public SingletonDontDestroy<LobbySevenDayBonus> {
 public:
  void OnFirstFrame() override;

 private:
  void RcvEventLoginBonus(const Common::EventLoginBonusNoti& noti);
  void OnSceneLoaded(const std::string& scene);
  void ShowPendingBonus();
  std::optional<Common::EventLoginBonusNoti> pendingBonus_;
  FIELDS(LobbySevenDayBonus, Component)
};

}  // namespace plazio

// Gold for watching videos. The popup shows how many the player has watched today and what each step pays, and starts
// the next video.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class LobbyRewardVideos : public Singleton<LobbyRewardVideos> {  // a child of the lobby's video button
 public:
  void ReqAdvertisementVideoReward();  // the reply opens the popup, in place of an open one
  void ReqAdvertisementAvailable();    // updates the mark on the button
  void OnActive() override;

 private:
  void RcvAdvertisementVideoReward(const Common::GetAdsRewardListReply& reply);
  void RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info);
  void RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply);
  FIELDS(LobbyRewardVideos, Component)
};

struct VideoState {                      // the fields that both replies have
  int currentView = 0, viewRequire = 0;  // videos for the next step: watched, needed
  int currentViewToday = 0, maxViewToday = 0;
  int waitTime = 0;  // seconds until the next video is available
  Common::GetAdsRewardListReply::eReasonLimitType reason = Common::GetAdsRewardListReply::NONE;
  template <class Reply> static VideoState Of(const Reply& reply) {
    return {reply.currentview(), reply.viewrequire(), reply.currentviewtoday(), reply.maxviewtoday(), reply.waittime()};
  }
  std::string Progress() const { return std::to_string(currentViewToday) + "/" + std::to_string(maxViewToday); }
  std::string StepProgress() const { return std::to_string(currentView) + "/" + std::to_string(viewRequire); }
};

class PopupAdvertisementReward : public PopupBase {
 public:
  void SetData(const VideoState& state, std::vector<int64_t> steps);  // no steps: the old ones stay
  void UpdateReward(int64_t gold);                                    // can be collected if the step is complete
  void OnBtnWatch();
  void OnBtnGetReward();
  void OnBtnClose();
  void OnInactive() override { StopCountdown(); }

 private:
  void VideoCompleted();
  Routine ReqConsumeGacha();
  void StopCountdown();
  void ShowVideoAvailable();
  void PositionStatusText();
  VideoState state_;
  int64_t goldReward_ = 0;
  double openedAt_ = GameTime();
  int countdown_ = -1;  // id of the countdown to the next video; -1: none
  Ref<Label> txtNextWatchRemain_, txtToday_;
  Ref<PopupButton> btnWatchButton_, btnClaimButton_;
  Ref<Gauge> today_;
  std::vector<Ref<Object>> adsRewardItemUIArray_;  // each has the labels "caption" and "gold"
  FIELDS(PopupAdvertisementReward, PopupBase, txtNextWatchRemain_, txtToday_, btnWatchButton_, btnClaimButton_, today_,
         adsRewardItemUIArray_, OnBtnWatch, OnBtnGetReward, OnBtnClose)
};

class PopupClaimVideoReward : public PopupBase {
 public:
  void SetData(int64_t gold, std::function<void()> onBtnHome, std::function<void()> onBtnBack);
  void OnBtnHome() { RunThenHide(onBtnHome_); }
  void OnBtnClose() { RunThenHide(onBtnBack_); }

 private:
  void RunThenHide(std::function<void()> act);
  std::function<void()> onBtnHome_, onBtnBack_;
  Ref<Label> txtMoney_;
  FIELDS(PopupClaimVideoReward, PopupBase, txtMoney_, OnBtnHome, OnBtnClose)
};

}  // namespace plazio

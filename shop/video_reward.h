// Gold for watched videos: how many today, what the next steps pay, and the way to the next one.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

class LobbyVideos : public Singleton<LobbyVideos> {  // below the lobby's button
 public:
  void ReqAdvertisementVideoReward();  // the popup opens with the answer; one that is open gives way
  void ReqAdvertisementAvailable();    // for the mark at the button
  void OnActive() override;

 private:
  void RcvAdvertisementVideoReward(const Common::GetAdsRewardListReply& reply);
  void RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info);
  void RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply);
  FIELDS(LobbyVideos, Component)
};

struct VideoState {                      // as both replies tell it
  int currentView = 0, viewRequire = 0;  // towards the next step
  int currentViewToday = 0, maxViewToday = 0;
  int waitTime = 0;  // seconds until the next one
  Common::GetAdsRewardListReply::eReasonLimitType reason = Common::GetAdsRewardListReply::NONE;
  template <class Reply> static VideoState Of(const Reply& reply) {
    return {reply.currentview(), reply.viewrequire(), reply.currentviewtoday(), reply.maxviewtoday(), reply.waittime()};
  }
  std::string Progress() const { return std::to_string(currentViewToday) + "/" + std::to_string(maxViewToday); }
  std::string StepProgress() const { return std::to_string(currentView) + "/" + std::to_string(viewRequire); }
};

class PopupAdvertisementReward : public PopupBase {
 public:
  void SetData(const VideoState& state, std::vector<int64_t> steps);  // without steps they stay as they are
  void UpdateReward(int64_t gold);                                    // of a step that is full: it can be collected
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
  int countdown_ = -1;  // to the next video; -1: none runs
  Ref<Label> txtNextWatchRemain_, txtToday_;
  Ref<PopupButton> btnWatchButton_, btnClaimButton_;
  Ref<Gauge> today_;
  std::vector<Ref<Object>> adsRewardItemUIArray_;  // each with a label "gold"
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

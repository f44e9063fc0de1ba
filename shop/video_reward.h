// Gold for watching videos. Several videos complete a step, for which the player gets a reward.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

// Updates the lobby's video button and opens the popup with the reward videos.
class LobbyRewardVideos : public Singleton<LobbyRewardVideos> {
 public:
  void ReqAdvertisementVideoReward();  // the reply opens the popup, or replaces the open popup
  void ReqAdvertisementAvailable();    // the reply updates the lobby's button
  void OnActive() override;            // also loads the first video

 private:
  void RcvAdvertisementVideoReward(const Common::GetAdsRewardListReply& reply);
  // Updates the lobby's button. The server sends this message without a request.
  void RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info);
  // Handles the reply to ReqAdvertisementAvailable. Updates the lobby's button. If a video is available, but
  // MyInfo::rewardAdsCount is 0, also sets the count to an assumed number.
  void RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply);
  FIELDS(LobbyRewardVideos, Component)
};

// The progress that a GetAdsRewardListReply or a ConsumeGachaReply contains.
struct VideoProgress {
  int currentView = 0;  // videos watched for the next step
  int viewRequire = 0;  // videos that the step needs
  int currentViewToday = 0;
  int maxViewToday = 0;  // the daily limit
  int waitTime = 0;      // seconds until the next video is available
  // Why the server allows no video now. Can be NONE although the player must wait or reached the daily limit.
  // ConsumeGachaReply has no such field.
  Common::GetAdsRewardListReply::eReasonLimitType reason = Common::GetAdsRewardListReply::NONE;
  // Copies all fields except `reason`.
  template <class Reply> static VideoProgress Of(const Reply& reply) {
    return {reply.currentview(), reply.viewrequire(), reply.currentviewtoday(), reply.maxviewtoday(), reply.waittime()};
  }
  std::string DailyProgressText() const {  // such as "5/12"
    return std::to_string(currentViewToday) + "/" + std::to_string(maxViewToday);
  }
  std::string StepProgressText() const {  // such as "2/3"
    return std::to_string(currentView) + "/" + std::to_string(viewRequire);
  }
};

class PopupAdvertisementReward : public PopupBase {  // shows the progress, and plays the videos
 public:
  // Shows the progress and hides the button for the reward. Also updates MyInfo::rewardAdsCount, the number of videos
  // left today. If `stepRewards` is empty, the old rewards stay.
  void SetData(const VideoProgress& state, std::vector<int64_t> stepRewards);
  // If the step is complete, shows the button for the reward and updates the gift box, which contains the gold.
  void UpdateReward(int64_t gold);
  void OnBtnWatch();      // plays the video, if one is loaded, and then reports it to the server
  void OnBtnGetReward();  // only shows the gold, which is already in the gift box
  void OnBtnClose();      // also reports to the usage statistics how long the popup was open
  void OnInactive() override { StopCountdown(); }

 private:
  Routine ReqConsumeGacha();  // reports a watched video to the server, then shows the new progress
  void StopCountdown();
  void ShowVideoAvailable();
  // Shows the text above the button. Without a button, the text takes the button's position. Call this after a button
  // appears or disappears.
  void UpdateStatusTextPosition();
  VideoProgress state_;     // as the server last sent it
  int64_t goldReward_ = 0;  // for the completed step
  double openedAt_ = GameTime();
  int countdown_ = -1;                             // id of the countdown to the next video, or -1
  Ref<Label> txtNextWatchRemain_;                  // time until the next video, or why there is none
  Ref<Label> txtToday_;                            // videos watched today and the daily limit
  Ref<PopupButton> btnWatchButton_;                // visible while a video is available and no reward is waiting
  Ref<PopupButton> btnClaimButton_;                // visible after a step is complete
  Ref<Gauge> today_;                               // how much of the daily limit is used
  std::vector<Ref<Object>> adsRewardItemUIArray_;  // one for each step, with the labels "caption" and "gold"
  FIELDS(PopupAdvertisementReward, PopupBase, txtNextWatchRemain_, txtToday_, btnWatchButton_, btnClaimButton_, today_,
         adsRewardItemUIArray_, OnBtnWatch, OnBtnGetReward, OnBtnClose)
};

class PopupClaimVideoReward : public PopupBase {  // says how much gold a step paid into the gift box
 public:
  void SetData(int64_t gold, std::function<void()> onBtnHome, std::function<void()> onBtnBack);
  void OnBtnHome() { CallThenHide(onBtnHome_); }   // returns to the lobby
  void OnBtnClose() { CallThenHide(onBtnBack_); }  // returns to the videos

 private:
  void CallThenHide(std::function<void()> callback);
  std::function<void()> onBtnHome_, onBtnBack_;
  Ref<Label> txtMoney_;
  FIELDS(PopupClaimVideoReward, PopupBase, txtMoney_, OnBtnHome, OnBtnClose)
};

}  // namespace plazio

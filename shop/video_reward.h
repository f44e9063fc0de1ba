// Gold for watching videos. After a number of videos the player has completed a step and gets its reward. The popup
// shows the progress and the rewards, and starts the next video.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

// Lives in the lobby. Keeps its video button up to date, and opens the popup with the reward videos.
class LobbyRewardVideos : public Singleton<LobbyRewardVideos> {
 public:
  void ReqAdvertisementVideoReward();  // the reply opens the popup; an open one closes first
  void ReqAdvertisementAvailable();    // the reply updates the lobby's button
  void OnActive() override;            // subscribes to the server's messages, and loads the first video

 private:
  void RcvAdvertisementVideoReward(const Common::GetAdsRewardListReply& reply);  // opens the popup
  // Updates the lobby's button. The server sends this message without a request.
  void RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info);
  // Updates the lobby's button. This is the reply to ReqAdvertisementAvailable.
  void RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply);
  FIELDS(LobbyRewardVideos, Component)
};

// The progress that a GetAdsRewardListReply or a ConsumeGachaReply contains.
struct VideoState {
  int currentView = 0, viewRequire = 0;        // watched and needed videos for the next step
  int currentViewToday = 0, maxViewToday = 0;  // videos watched today; the daily limit
  int waitTime = 0;                            // seconds until the next video is available
  // Why the server allows no video now. It can be NONE although the player has to wait, or has watched all of today's
  // videos. ConsumeGachaReply has no such field.
  Common::GetAdsRewardListReply::eReasonLimitType reason = Common::GetAdsRewardListReply::NONE;
  // Copies all fields except `reason`.
  template <class Reply> static VideoState Of(const Reply& reply) {
    return {reply.currentview(), reply.viewrequire(), reply.currentviewtoday(), reply.maxviewtoday(), reply.waittime()};
  }
  // These two return texts such as "5/12".
  std::string DailyProgressText() const {
    return std::to_string(currentViewToday) + "/" + std::to_string(maxViewToday);
  }
  std::string StepProgressText() const { return std::to_string(currentView) + "/" + std::to_string(viewRequire); }
};

class PopupAdvertisementReward : public PopupBase {  // shows the progress, and plays the videos
 public:
  // Shows the progress, and hides the button for the reward. Also updates MyInfo::rewardAdsCount, the number of videos
  // left today. If stepRewards is empty, the popup keeps the rewards that it shows.
  void SetData(const VideoState& state, std::vector<int64_t> stepRewards);
  // If the step is complete, shows the button for the reward, and requests the gift box again, which contains the gold.
  void UpdateReward(int64_t gold);
  void OnBtnWatch();      // plays the video, if one is loaded, and then reports it to the server
  void OnBtnGetReward();  // only shows the gold; the server has put it into the gift box
  void OnBtnClose();      // also reports how long the popup was open
  void OnInactive() override { StopCountdown(); }  // stops the countdown to the next video

 private:
  void OnVideoCompleted();
  Routine ReqConsumeGacha();  // tells the server that the player has watched a video
  void StopCountdown();
  void ShowVideoAvailable();
  void PositionStatusText();
  VideoState state_;        // as the server last sent it
  int64_t goldReward_ = 0;  // for the completed step
  double openedAt_ = GameTime();
  int countdown_ = -1;             // id of the countdown to the next video; -1: none
  Ref<Label> txtNextWatchRemain_;  // time until the next video, or why there is none
  Ref<Label> txtToday_;            // videos watched today, and the daily limit
  // These play the next video, and show the gold for a completed step. At most one of them is shown.
  Ref<PopupButton> btnWatchButton_, btnClaimButton_;
  Ref<Gauge> today_;
  std::vector<Ref<Object>> adsRewardItemUIArray_;  // one for each step, with the labels "caption" and "gold"
  FIELDS(PopupAdvertisementReward, PopupBase, txtNextWatchRemain_, txtToday_, btnWatchButton_, btnClaimButton_, today_,
         adsRewardItemUIArray_, OnBtnWatch, OnBtnGetReward, OnBtnClose)
};

class PopupClaimVideoReward : public PopupBase {  // says how much gold the gift box has received for a step
 public:
  // The callbacks belong to the buttons that return to the lobby and to the videos.
  void SetData(int64_t gold, std::function<void()> onBtnHome, std::function<void()> onBtnBack);
  void OnBtnHome() { RunThenHide(onBtnHome_); }   // the button to return to the lobby
  void OnBtnClose() { RunThenHide(onBtnBack_); }  // the button to watch more videos

 private:
  void RunThenHide(std::function<void()> callback);
  std::function<void()> onBtnHome_, onBtnBack_;  // return to the lobby; return to the videos
  Ref<Label> txtMoney_;
  FIELDS(PopupClaimVideoReward, PopupBase, txtMoney_, OnBtnHome, OnBtnClose)
};

}  // namespace plazio

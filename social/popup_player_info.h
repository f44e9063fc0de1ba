// A player's profile, with buttons to like, befriend, report or kick them, to send a message or gold, and at a table to
// throw something at their seat.
#pragma once
#include "social/mail_and_gift_requests.h"
#include "toolkit/popup_base.h"
#include "widgets/game_button.h"
#include "widgets/profile_photo.h"
#include "widgets/vip_badge.h"

namespace plazio {

class PopupPlayerInfo_Feel : public Component {  // on a button that throws something at the player's seat
 public:
  int feelIndex = 1;                              // 1 heart, 2 hammer, 3 clapping, 4 spray, 5 beer, 6 bucket
  static std::string GetFeelName(int feelIndex);  // name of the picture
  void OnActive() override;

 private:
  void OnBtnFeel();
  Ref<Sprite> feel_;  // picture of the thing to throw
  FIELDS(PopupPlayerInfo_Feel, Component, feelIndex, feel_)
};

// Sends the requests of the profile and handles the replies. It is on the same object as PopupPlayerInfo.
class PlayerInfoNetworkReceiver : public MailAndGiftRequests {
 public:
  void ReqUpdateFriendLikeState(const std::string& plazioId) { Start(SendLike(plazioId)); }  // likes the player

 private:
  Routine SendLike(std::string plazioId);
  FIELDS(PlayerInfoNetworkReceiver, MailAndGiftRequests)
};

class PopupPlayerInfo : public PopupBase {  // can also show the local player's profile
 public:
  // Requests a player's details. With `profile`, the popup opens immediately with this photo, and closes again if the
  // request fails. Without it, the popup opens after the details arrive. Also reloads the lobby's ranking of friends.
  static void RequestUserDetailInfo(const std::string& plazioID, ProfilePhotoComponent* profile);
  // Shows the details from the server. `isShowEmotion` is true if the local player is at the same table.
  void SetPopupInfo(const UserDetailInfo& info, bool isShowEmotion);
  // Shows the data that the table has of the player, until SetPopupInfo is called. Until then, the local player can
  // only throw things. Without `profilePhoto`, shows the avatar for `sex`.
  void SetRoomPlayerInfo(float level, const PlayerText& nickName, int64_t money, int sex,
                         ProfilePhotoComponent* profilePhoto, int serverIndex);
  void SetProfile(ProfilePhotoComponent& profile, bool isShowEmotion);  // shows the photo; SetPopupInfo adds the rest
  // Shows the local player's new message and, if given, photo. Call this only if the popup shows their profile.
  void Refresh(const Image& picture = {});
  void AddLikeCount();        // shows one more like, with an effect; call SetPopupInfo first
  void Throw(int feelIndex);  // throws a heart, hammer, … at the player's seat and closes the popup

  void OnBtnChangeInfo();      // opens PopupMyInfo, but only from the local player's profile and not at a table
  void OnBtnAddFriend();       // sends a friend request
  void OnBtnMessage();         // opens the form for a mail to the player
  void OnBtnGift();            // opens PopupSendGold
  void OnBtnGiftRequest();     // opens the form for a mail that asks for gold
  void OnBtnUpdateUserLike();  // likes the player, who need not be a friend
  void OnBtnReportPlayer();    // opens the list of reasons
  void ClosePopupReport() { reportPopup_->SetActive(false); }
  void OnBtnKickPlayer();  // without a confirmation; the server ignores players who do not own the room
  void OnActive() override;

  // Reports a player to the server. No result is shown.
  static void ReqReportUser(const std::string& targetReportId, Common::ReportUserRequest::report_type reportType);
  static void ReqKickOutUser(const std::string& targetId);  // asks the server to remove this player from the room

 private:
  using State = GameButton::State;
  void ShowTableActions(bool isShown);                // the buttons to kick the player or throw something
  void ShowLevelAndGold(float level, int64_t money);  // also shows the class, which depends on the gold
  // Sets the state of the buttons to add a friend, to send a message, and to give or ask for gold. Also hides the
  // buttons for gold if the local player's level is too low.
  void SetContactButtonStates(State state);
  void DisableAddFriendIfFriend();
  void DisableAddFriendIfNewFriend(const Common::NewMailAlarmToC& alarm);  // the sender may have accepted a request
  // Returns a callback for a yes/no request to the web API. The callback disables the button if the response is yes.
  WebAPIManager::Callback<std::string> DisableIfYes(GameButton& button);
  void SendReportMessage(const std::string& option);  // `option` is the name of the button for this reason
  void OpenMailForm(const char* hintKey);

  std::optional<UserDetailInfo> userInfo_;  // empty until the server sends the details
  int serverIndex_ = -1;                    // the player's seat at the server, or -1 if they are not at a table
  bool isCanShowReport_ = true;             // whether the list of reasons can open; false after a report
  Ref<Object> mainParent_;                  // the profile
  Ref<Object> emoticonParent_;              // the things to throw, beside the profile
  Ref<Object> reportPopup_;                 // the list of reasons for a report, which covers the profile

  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<GameButton> likeButton_, reportButton_, kickoutButton_, addFriendButton_, messageButton_, giftButton_,
      giftRequestButton_;
  Ref<Label> lbLikeCount_, lbLevel_, lbNickName_, lbWinCount_, lbLoseCount_, lbMoney_;
  Ref<Label> lbMessage_;  // what the player wrote about themselves
  Ref<Label> lbLocation_;
  Ref<Sprite> grade_;      // depends on the level
  Ref<Label> className_;   // depends on the gold
  Ref<Sprite> classIcon_;  // depends on the gold
  Ref<Sprite> frame_;      // depends on the VIP level
  Ref<VipBadge> vip_;
  Ref<Animator> likeEffect_;
  std::vector<Ref<Button>> reportOptions_;
  FIELDS(PopupPlayerInfo, PopupBase, mainParent_, emoticonParent_, reportPopup_, profilePhoto_, likeButton_,
         reportButton_, kickoutButton_, addFriendButton_, messageButton_, giftButton_, giftRequestButton_, lbLikeCount_,
         lbMessage_, lbLevel_, lbNickName_, lbWinCount_, lbLoseCount_, lbMoney_, lbLocation_, className_, grade_,
         classIcon_, frame_, vip_, likeEffect_, reportOptions_, OnBtnChangeInfo, OnBtnAddFriend, OnBtnMessage,
         OnBtnGift, OnBtnGiftRequest, OnBtnUpdateUserLike, OnBtnReportPlayer, ClosePopupReport, OnBtnKickPlayer)
};

}  // namespace plazio

#include "social/friend_popups.h"

#include "core/my_info.h"
#include "core/popup_util.h"
#include "session/web_api_call.h"
#include "social/popup_player_info.h"
#include "social/popup_send.h"
#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(PopupDetailMessage)
COMPONENT(PopupFindFriend)
COMPONENT(PopupBlockFriend)

static FriendNetworkReceiver* FindNetworkReceiver() { return PopupUtil::FindPopup<FriendNetworkReceiver>(); }

// ---- a message -------------------------------------------------------------------------------------
void PopupDetailMessage::SetPopupInfo(const MessageItemInfo& message, bool isSystemMessage,
                                      ProfilePhotoComponent& photoToCopy) {
  userInfo_.plazioId = message.plazioID;
  userInfo_.nickName = message.nickname;
  userInfo_.sex = message.photoInfo.avatarID;  // each sex has its own built-in photo
  userInfo_.photoUrl = message.photoInfo.photoURL;
  messageText_->text = message.Text();
  nicknameText_->text = isSystemMessage ? "Plazio" : message.nickname.EscapedForMarkup();
  plazioImage_->SetActive(isSystemMessage);
  profilePhoto_->object.SetActive(!isSystemMessage);
  if (isSystemMessage) {
    userInfo_.plazioId.clear();  // otherwise, SortButton would enable the friend button again
    replyButton_->SetState(PopupButton::State::Disable);
    for (auto& button : buttons_) button->SetState(GameButton::State::Disable);
  } else {
    profilePhoto_->CopyProfile(photoToCopy);
  }
  SortButton();
}

void PopupDetailMessage::SortButton() {
  const auto& giftButton = buttons_[0];
  const auto& giftRequestButton = buttons_[1];
  giftButton->SetVisible(MailAndGiftRequests::HasLevelToSendGold());
  giftRequestButton->SetVisible(MailAndGiftRequests::HasLevelToSendGold());
  if (userInfo_.plazioId.empty() || userInfo_.plazioId == MyInfo::Instance().PlazioID()) return;
  WebAPIManager::Instance()->CheckUserFriend(userInfo_.plazioId,
                                             [addFriendButton = buttons_[2]](const std::string* response) {
                                               // The response is null if the sender is not a friend.
                                               if (addFriendButton) addFriendButton->Enable(!response);
                                             });
}

void PopupDetailMessage::OnBtnGift() {
  if (auto* popup = PopupUtil::ShowPopup<PopupSendGold>()) popup->SetPopupInfo(userInfo_);
}

void PopupDetailMessage::OpenMailForm(const char* hintKey) {
  if (auto* popup = PopupUtil::ShowPopup<PopupSendMessage>()) {
    popup->SetPopupInfo(userInfo_, Translate(hintKey), *profilePhoto_);
  }
}

void PopupDetailMessage::OnBtnAddFriend() {
  MailAndGiftRequests::ReqSendMail(userInfo_, Common::MailInfo::FRIEND_REQUEST, /*message=*/"");
}

void PopupDetailMessage::OnBtnBlockFriend() {
  if (auto* network = FindNetworkReceiver())
    network->ReqUpdateFriendBlockState(userInfo_.plazioId, userInfo_.nickName, /*isBlock=*/true);
}

// ---- finding a player ------------------------------------------------------------------------------
void PopupFindFriend::OnActive() {
  PopupBase::OnActive();
  ListenUntilInactive(input_->changedByPlayer, &PopupFindFriend::TextChanged);
  TextChanged();
}

void PopupFindFriend::TextChanged() { findButton_->Enable(!input_->value.empty()); }

void PopupFindFriend::OnBtnFind() {
  if (!input_->value.empty()) Start(OpenProfile(input_->value));
}

Routine PopupFindFriend::OpenProfile(std::string nickname) {
  BusyIndicator busy;
  busy.Begin();
  const auto player = co_await WebApiCall<UserDetailInfo>([&nickname](auto callback) {
    // Finds any player, not only friends.
    WebAPIManager::Instance()->GetUserFriend(MyInfo::Instance().PlazioID(), nickname, callback);
  });
  if (!player) {
    PopupUtil::ShowAlert(Translate("@PopupFindFriend_FailFind"));
  } else if (auto* popup = PopupUtil::ShowPopup<PopupPlayerInfo>()) {
    constexpr bool isAtSameTable = false;
    popup->SetPopupInfo(*player, isAtSameTable);
  }
}

// ---- blocking --------------------------------------------------------------------------------------
void PopupBlockFriend::SetPopupInfo(const FriendListItemInfo& info, ProfilePhotoComponent& photoToCopy) {
  info_ = info;
  nicknameText_->text = info.nickname.EscapedForMarkup();
  profilePhoto_->CopyProfile(photoToCopy);
}

void PopupBlockFriend::OnBtnOK() {
  if (auto* network = FindNetworkReceiver())
    network->ReqUpdateFriendBlockState(info_.plazioID, info_.nickname, /*isBlock=*/true);
  Hide();
}

}  // namespace plazio

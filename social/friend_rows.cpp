// Rows of the lists in the friends popup.
#include <boost/algorithm/string/join.hpp>

#include "core/game_texts.h"
#include "core/popup_util.h"
#include "social/friend_popups.h"
#include "social/popup_friend.h"
#include "social/popup_player_info.h"

namespace plazio {

COMPONENT(PopupFriend_FriendListItem)
COMPONENT(PopupFriend_MessageItem)

namespace {

constexpr Colour brightText{0xf7, 0xec, 0xd6}, mutedText{0xd2, 0xbb, 0x9c}, goldText{0xf2, 0xcf, 0x8e};

FriendNetworkReceiver& NetworkReceiverOf(const Object& row) {
  return *row.GetInSelfOrAncestors<FriendNetworkReceiver>();
}

// "Tiến lên · Nghiệp dư · Phòng 128"; empty if the location is unknown.
std::string LocationText(const FriendListItemInfo& info) {
  std::vector<std::string> parts = LocationParts(info.sessionState, info.sessionData);
  const bool isInRoom = parts.size() == 3;  // the third part is the room's number
  if (isInRoom) parts[2] = Translate("@Xito_RoomNum") + parts[2];
  return boost::join(parts, " · ");
}

}  // namespace

void PopupFriend_FriendListItem::Set(const FriendListItemInfo& info) {
  info_ = info;
  profilePhoto_->SetInfo(info.photoInfo);
  nicknameText_->text = info.nickname.EscapedForMarkup();
  vipSprite_->SetLevel(info.vipType);
  LobbyVIP::SetPhotoFrame(*frame_, info.vipType);
  if (!locationText_) return;  // blocked players have no location

  constexpr float offsetBesideOnlineDot = 14, offsetWithoutDot = -6;
  const bool isOnline = info.IsOnline();
  const bool isInLobby = info.sessionState == inLobbyState;
  locationText_->text = isOnline ? LocationText(info) : Format(Translate("@Ui_LastSeen"), info.lastDate);
  locationText_->colour = isOnline && !isInLobby ? goldText : mutedText;
  locationText_->object.position.x = online_->object.position.x + (isOnline ? offsetBesideOnlineDot : offsetWithoutDot);
  nicknameText_->colour = isOnline ? brightText : mutedText;
  profilePhoto_->object.Get<Photo>()->alpha = isOnline ? 1 : 0.5f;
  online_->object.SetActive(isOnline);
  const std::string emblem = GameOf(FindGameType(info.sessionData)).emblemPicture;
  emblem_->object.SetActive(isOnline && !emblem.empty());
  if (!emblem.empty()) emblem_->picture = emblem;
}

void PopupFriend_FriendListItem::OnBtnPhoto() {
  const bool isBlocked = !locationText_;  // only rows of friends have a location
  // The profile of a blocked player opens only after the details arrive.
  PopupPlayerInfo::RequestUserDetailInfo(info_.plazioID, isBlocked ? nullptr : profilePhoto_.Get());
}

void PopupFriend_FriendListItem::OnBtnBlock() {
  if (auto* popup = PopupUtil::ShowPopup<PopupBlockFriend>()) popup->SetPopupInfo(info_, *profilePhoto_);
}

void PopupFriend_FriendListItem::OnBtnUnblock() {
  NetworkReceiverOf(object).ReqUpdateFriendBlockState(info_.plazioID, info_.nickname, /*isBlock=*/false);
}

// ---- messages --------------------------------------------------------------------------------------
std::string MessageItemInfo::Text() const {
  if (messageType == Common::MailInfo::FRIEND_REQUEST) return Translate("@Ui_WantsToBeFriend");
  if (messageType == Common::MailInfo::FRIEND_ACCEPT) return Translate("@Ui_IsFriendNow");
  return message.EscapedForMarkup();
}

bool MessageItemInfo::IsFromPlayer() const {
  using Common::MailInfo;
  return messageType == MailInfo::FRIEND_REQUEST || messageType == MailInfo::SEND_MESSAGE ||
         messageType == MailInfo::FRIEND_ACCEPT;
}

void PopupFriend_MessageItem::Set(const MessageItemInfo& info) {
  constexpr float widthBesideRequestButtons = 590, widthBesideDeleteButton = 920;
  info_ = info;
  const bool isRequest = info.messageType == Common::MailInfo::FRIEND_REQUEST;
  const bool isFromPlayer = info.IsFromPlayer();
  profilePhoto_->object.SetActive(isFromPlayer);
  if (isFromPlayer) profilePhoto_->SetInfo(info.photoInfo);
  plazioImage_->SetActive(!isFromPlayer);
  nicknameText_->text = isFromPlayer ? info.nickname.EscapedForMarkup() : "Plazio";
  vipSprite_->SetLevel(info.vipType);
  timeText_->text = FormatDateTime(info.receiveTime);
  messageText_->text = info.Text();
  messageText_->size.x = isRequest ? widthBesideRequestButtons : widthBesideDeleteButton;
  addFriend_->SetActive(isRequest);
  deleteButton_->SetActive(!isRequest);
  ShowReadState(info.isRead);
}

void PopupFriend_MessageItem::ShowReadState(bool isRead) {
  unreadMark_->SetActive(!isRead);
  nicknameText_->colour = isRead ? mutedText : brightText;
  messageText_->colour = nicknameText_->colour;
}

void PopupFriend_MessageItem::OnBtnPhoto() {
  if (!info_.plazioID.empty()) PopupPlayerInfo::RequestUserDetailInfo(info_.plazioID, profilePhoto_.Get());
}

void PopupFriend_MessageItem::OnBtnMessage() {
  if (auto* popup = PopupUtil::ShowPopup<PopupDetailMessage>()) {
    popup->SetPopupInfo(info_, /*isSystemMessage=*/!info_.IsFromPlayer(), *profilePhoto_);
  }
  object.GetInSelfOrAncestors<PopupFriend_MessageUI>()->ShowAsRead(info_.mailSid);
}

void PopupFriend_MessageItem::OnBtnDelete() {
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), Translate("@PopupFriend_DeleteMessage"), Translate("@Popup_Delete"),
      Translate("@Popup_Cancle"),
      [network = Ref(NetworkReceiverOf(object)), sid = info_.mailSid] {
        if (network) network->ReqDeleteMail(sid);
      },
      /*onCancle=*/nullptr);
}

void PopupFriend_MessageItem::OnBtnAccept() { NetworkReceiverOf(object).ReqAddGameFriend(info_.mailSid); }
void PopupFriend_MessageItem::OnBtnRefuse() { NetworkReceiverOf(object).ReqDeleteMail(info_.mailSid); }

}  // namespace plazio

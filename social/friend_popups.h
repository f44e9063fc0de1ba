// Popups that open from the friends popup.
#pragma once
#include "core/popup_button.h"
#include "social/popup_friend.h"

namespace plazio {

class PopupDetailMessage : public PopupBase {  // shows a whole message
 public:
  // A message from the system has no photo, and its buttons are disabled.
  void SetPopupInfo(const MessageItemInfo& message, bool isSystemMessage, ProfilePhotoComponent& photoToCopy);
  void OnBtnGift();                                                           // opens PopupSendGold
  void OnBtnGiftRequest() { OpenMailForm("@PopupSendMessage_RequestGold"); }  // lets the player ask the sender for gold
  void OnBtnReply() { OpenMailForm("@PopupSendMessage_InputMessage"); }
  void OnBtnAddFriend();
  void OnBtnBlockFriend();  // blocks the sender without asking for confirmation

 private:
  // Hides the buttons for gold if the local player's level is too low. Disables "add friend" if the sender is a friend.
  void SortButton();
  void OpenMailForm(const char* hintKey);
  UserDetailInfo userInfo_;  // the sender's id, name and photo; the other fields are empty
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Object> plazioImage_;  // replaces the photo in a message from the system
  Ref<Label> nicknameText_, messageText_;
  std::vector<Ref<GameButton>> buttons_;  // give gold, ask for gold, add as a friend, block
  Ref<PopupButton> replyButton_;
  FIELDS(PopupDetailMessage, PopupBase, profilePhoto_, plazioImage_, nicknameText_, messageText_, buttons_,
         replyButton_, OnBtnGift, OnBtnGiftRequest, OnBtnReply, OnBtnAddFriend, OnBtnBlockFriend)
};

class PopupFindFriend : public PopupBase {  // finds a player by nickname and opens their profile
 public:
  void OnBtnFind();
  void OnActive() override;
  void OnFirstFrame() override { input_->Focus(); }

 private:
  void TextChanged();                         // disables the button while the field is empty
  Routine OpenProfile(std::string nickname);  // shows an alert if no player has this name
  Ref<TextInput> input_;
  Ref<PopupButton> findButton_;
  FIELDS(PopupFindFriend, PopupBase, input_, findButton_, OnBtnFind)
};

class PopupBlockFriend : public PopupBase {  // asks whether a friend should be blocked
 public:
  void SetPopupInfo(const FriendListItemInfo& info, ProfilePhotoComponent& photoToCopy);
  void OnBtnOK();

 private:
  FriendListItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> nicknameText_;
  FIELDS(PopupBlockFriend, PopupBase, profilePhoto_, nicknameText_, OnBtnOK)
};

}  // namespace plazio

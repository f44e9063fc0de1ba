// Invites another player of the channel, or a friend, to the table. Only one player can be selected.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"
#include "toolkit/popup_base.h"
#include "widgets/infinite_list.h"

namespace plazio {

// A row of the list: a player who can be invited.
class PopupRoomInvite_Player : public InfiniteItem<Common::ChannelUserInfo> {
 public:
  void Set(const Common::ChannelUserInfo& user) override;
  void OnBtnItem();                 // selects or deselects this player
  void SetSelect(bool isSelected);  // only changes the row's look

 private:
  Ref<Object> check_;
  Ref<Label> nickName_, money_;
  Ref<class ProfilePhotoComponent> photo_;
  FIELDS(PopupRoomInvite_Player, InfiniteItemBehavior, OnBtnItem, check_, nickName_, money_, photo_)
};

class PopupRoomInvite : public PopupBase {
 public:
  // Requests the players of the channel and opens the popup with them. The all-in-one app shows friends instead:
  // those in the lobby or a channel of this game.
  static Routine Open();
  static void CloseIfOpen();                                          // called when the table becomes full
  void SetData(std::vector<Common::ChannelUserInfo> playerDataList);  // adds only players who may be invited
  void OnBtnItem(int row);                                            // selects or deselects the player of this row
  void OnBtnInvite();                                                 // also closes the popup
  bool IsSelected(int row) const { return row == selectedIndex_; }

 private:
  std::vector<Common::ChannelUserInfo> playerDataList_;  // the richest first
  int selectedIndex_ = InfiniteItemBehavior::noRow;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<PopupButton> btnInvite_;
  Ref<Object> empty_;  // a hint that replaces an empty list
  FIELDS(PopupRoomInvite, PopupBase, OnBtnInvite, infiniteList_, btnInvite_, empty_)
};

}  // namespace plazio

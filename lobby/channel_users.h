// The other players in the channel, and the channel's chat. Floating bubbles show up to six players. The client
// requests the list of players every two seconds and updates the bubbles.
#pragma once
#include "core/localizing.h"
#include "lobby/user_bubble.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "table/popup_chatting.h"
#include "toolkit/indicator.h"

namespace plazio {

// Returns the last messages of a chat, one per line. If there are none, returns the chat button's usual text.
// `getColourMarkup` returns the markup with which a message of this player begins.
std::string FormatLastMessages(const std::vector<ChattingInfo>& messages,
                               std::string (*getColourMarkup)(const PlayerText& nickname), size_t maxMessages = 2);

class LobbyChannelUserListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  // Shows the channel's players. If it is not the same channel as before, also clears the chat.
  void SetInfo(const Common::EnterChannelToC& channel);
  void StopRepeateLogic();  // stops the requests for the list of players
  void OnBtnInvite();       // turns invitations on or off
  void OnBtnAllUsers();     // opens the popup with all players of the channel
  void OnBtnChatting();     // opens the popup with the whole chat
  void OnBtnUIMauBinhHelp();
  void OnBtnOpen() { usersPanel_->SetActive(true); }
  void OnBtnClose() { usersPanel_->SetActive(false); }
  void LocalizeText() override { RefreshChatMessage(); }
  void OnActive() override;
  void OnInactive() override;            // also clears the players and the chat
  void OnPause(bool isPaused) override;  // stops the requests; the reconnect after the pause starts them again

 private:
  enum class State { None, RequestChannelUserList, RequestAllUserList };  // see state_
  BOOST_DESCRIBE_NESTED_ENUM(State, None, RequestChannelUserList, RequestAllUserList)
  static constexpr int MAX_BUBBLE = 6;
  static constexpr int MAX_SKIP_COUNT = 3;     // see ReserveRequest()
  static constexpr auto refreshInterval = 2s;  // time between a reply and the next request for the list of players
  using User = Common::ChannelUserInfo;

  // ---- bubbles
  void ResetAllBubble();                 // also stops waiting for the reply to the last request
  void Initailize();                     // shows the channel's players and schedules the next request
  void AddUserBubble(const User& info);  // only if a bubble is free
  void RemoveUserBubble(const std::string& plazioId);
  void AddUser(const User& user);     // also shows a bubble if there are fewer than MAX_BUBBLE
  void RemoveUser(const User& user);  // also hides the player's bubble
  // Replaces the list of players. Those who are still in the channel keep their bubbles.
  void RefreshUserList(const Common::ChannelUserListToC& reply);
  void FillFreeBubbles();  // shows random players of the channel
  void SortBubbleDepth();  // newer bubbles are in front of older ones

  // ---- requests, one at a time
  // Returns false if an earlier request has no reply yet. The caller then skips the new one. When more than
  // MAX_SKIP_COUNT requests were skipped, the missing reply counts as lost. `requestName` is for the log.
  bool ReserveRequest(State request, const char* requestName);
  void ScheduleUserListRequest();
  void ReqChannelUserList();                                         // up to ten players, for the bubbles
  void ReqChannelAllUserList();                                      // all players, for the popup
  void RcvChannelUserList(const Common::ChannelUserListToC& reply);  // the reply to either request

  // ---- invitations and chat
  void RcvChatMessage(const Common::ChannelChatMessageToC& chat);
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);
  void UpdateInvitationsToggle();
  void RefreshChatMessage();

  std::vector<Ref<LobbyUserBubble>> userBubbleList_;    // also the hidden ones
  std::vector<Ref<LobbyUserBubble>> activeBubbleList_;  // the ones that show a player, oldest first
  std::vector<ChattingInfo> chattingList_;              // oldest first
  std::vector<User> userInfoList_;                      // the channel's players in the last reply
  State state_ = State::None;                           // the request that has no reply yet
  std::pair<int, int> chatChannel_;                     // type and number of the channel whose chat is shown
  int skipCount_ = 0;                                   // requests skipped since the last one that was sent
  BusyIndicator loadingAllUsers_;                       // while the local player waits for the popup with all players
  Ref<Object> usersPanel_;                              // contains the bubbles and the chat
  Ref<Object> mauBinhHelpButton_;
  Ref<Sprite> inviteButton_;  // shows whether the local player accepts invitations
  Ref<Label> chatMessage_;    // the last messages, in the open panel
  Ref<Label> chatPreview_;    // the same text, on the button that opens the panel
  FIELDS(LobbyChannelUserListUI, Component, OnBtnInvite, OnBtnAllUsers, OnBtnChatting, OnBtnUIMauBinhHelp, OnBtnOpen,
         OnBtnClose, userBubbleList_, usersPanel_, mauBinhHelpButton_, inviteButton_, chatMessage_, chatPreview_)
};

// The chat without the players, for the all-in-one app.
class LobbyChatManager : public Component, public ILocalizeLanguageReceiver {
 public:
  void ClearChatMessage();  // called when the player enters a lobby
  void OnBtnChatting();     // opens the popup with the whole chat
  void LocalizeText() override { RefreshChatMessage(); }
  void OnActive() override;
  void OnInactive() override { chattingList_.clear(); }

 private:
  void RcvChatMessage(const Common::ChannelChatMessageToC& chat);
  void RefreshChatMessage();
  std::vector<ChattingInfo> chattingList_;  // oldest first
  Ref<Label> chatMessage_;                  // shows the last messages
  FIELDS(LobbyChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio

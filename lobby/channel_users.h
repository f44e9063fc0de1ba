// The other players in the channel, and the channel's chat. Up to six players are shown as floating bubbles. The list
// of players is requested every two seconds, and the bubbles follow it.
#pragma once
#include "core/localizing.h"
#include "lobby/user_bubble.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "table/popup_chatting.h"
#include "toolkit/indicator.h"

namespace plazio {

// Returns the last messages of a chat as one text, each in a line of its own. Without messages, returns the usual text
// of the chat button. `getColourMarkup` returns the markup that begins a message of this player.
std::string LastMessagesOrPlaceholder(const std::vector<ChattingInfo>& messages,
                                      std::string (*getColourMarkup)(const PlayerText& nickname),
                                      size_t maxMessages = 2);

// Shows the other players of the channel as bubbles, and the channel's chat.
class LobbyChannelUserListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  void SetInfo(const Common::EnterChannelToC& channel);  // called for the channel that was entered; shows its players
  void StopRepeateLogic();                               // stops the requests for the list of players
  void OnBtnInvite();                                    // switches invitations on or off, as the options popup can
  void OnBtnAllUsers();                                  // opens the popup with all players of the channel
  void OnBtnChatting();                                  // opens the popup with the whole chat
  void OnBtnUIMauBinhHelp();                             // opens the rules of Mau binh
  void OnBtnOpen() { usersPanel_->SetActive(true); }     // opens the panel with the players and the chat
  void OnBtnClose() { usersPanel_->SetActive(false); }
  void LocalizeText() override { RefreshChatMessage(); }
  void OnActive() override;              // subscribes to the server's messages, and shows the players
  void OnInactive() override;            // stops the requests; clears the players and the chat
  void OnPause(bool isPaused) override;  // stops the requests; the reconnect after the pause starts them again

 private:
  enum class State { None, RequestChannelUserList, RequestAllUserList };  // see state_
  BOOST_DESCRIBE_NESTED_ENUM(State, None, RequestChannelUserList, RequestAllUserList)
  static constexpr int MAX_BUBBLE = 6, MAX_SKIP_COUNT = 3;  // see SkipIfRequestPending()
  static constexpr auto refreshInterval = 2s;               // from a reply to the next request for the list of players
  using User = Common::ChannelUserInfo;

  // ---- bubbles
  void ResetAllBubble();                 // also stops waiting for the reply to the last request
  void Initailize();                     // shows bubbles for the channel's players, and schedules the next request
  void AddUserBubble(const User& info);  // does nothing if no bubble is free
  void RemoveUserBubble(const std::string& plazioId);
  void AddUser(const User& user);     // also shows a bubble if there are fewer than MAX_BUBBLE
  void RemoveUser(const User& user);  // also hides the player's bubble
  void RefreshUserList(const Common::ChannelUserListToC& page);  // the list then has exactly these players
  void FillFreeBubbles();                                        // with random players of the channel
  void SortBubbleDepth();                                        // newer bubbles are in front of older ones

  // ---- requests, one at a time
  // Returns true if the new request has to be skipped, because an earlier one has no reply yet. After MAX_SKIP_COUNT
  // skipped requests, the missing reply counts as lost.
  bool SkipIfRequestPending(const char* requestName);
  void ScheduleUserListRequest();
  void ReqChannelUserList();                                         // requests up to ten players, for the bubbles
  void ReqChannelAllUserList();                                      // requests all players, for the popup
  void RcvChannelUserList(const Common::ChannelUserListToC& reply);  // the reply to either request

  // ---- invitations and chat
  void RcvChatMessage(const Common::ChannelChatMessageToC& chat);
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);  // opens the popup with the invitation
  void UpdateInviteButton();
  void RefreshChatMessage();

  std::vector<Ref<LobbyUserBubble>> userBubbleList_, activeBubbleList_;  // all, and the visible ones, oldest first
  std::vector<ChattingInfo> chattingList_;                               // the messages of the chat, oldest first
  std::vector<User> userInfoList_;              // the channel's players in the last reply, with or without a bubble
  State state_ = State::None;                   // the request that has no reply yet
  std::pair<int, int> chatChannel_;             // type and number of the channel whose chat is shown
  int skipCount_ = 0;                           // requests skipped since the last one that was sent
  BusyIndicator loadingAllUsers_;               // while the player waits for the popup with all players
  Ref<Object> usersPanel_, mauBinhHelpButton_;  // the panel with the players and the chat; the button for the rules
  Ref<Sprite> inviteButton_;                    // shows whether the player accepts invitations; see OnBtnInvite()
  Ref<Label> chatMessage_, chatPreview_;  // both show the last messages: in the open panel, and on its closed button
  FIELDS(LobbyChannelUserListUI, Component, OnBtnInvite, OnBtnAllUsers, OnBtnChatting, OnBtnUIMauBinhHelp, OnBtnOpen,
         OnBtnClose, userBubbleList_, usersPanel_, mauBinhHelpButton_, inviteButton_, chatMessage_, chatPreview_)
};

// The chat without the players, for the app for all games.
class LobbyChatManager : public Component, public ILocalizeLanguageReceiver {
 public:
  void ClearChatMessage();  // deletes the messages on this device; called when the player enters a lobby
  void OnBtnChatting();     // opens the popup with the whole chat
  void LocalizeText() override { RefreshChatMessage(); }
  void OnActive() override;                              // subscribes to new messages
  void OnInactive() override { chattingList_.clear(); }  // deletes the messages

 private:
  void RcvChatMessage(const Common::ChannelChatMessageToC& chat);
  void RefreshChatMessage();
  std::vector<ChattingInfo> chattingList_;  // the messages of the chat, oldest first
  Ref<Label> chatMessage_;                  // shows the last messages
  FIELDS(LobbyChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio

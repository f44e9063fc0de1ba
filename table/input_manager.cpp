#include "table/input_manager.h"

#include "table/room_network_manager.h"
#include "table/touch_outside.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(InputManager)

void InputManager::OnActive() {
  ListenUntilInactive(gameStartBtn_->clicked, &InputManager::OnBtnGameStart);
  ListenUntilInactive(chat_->clicked, &InputManager::OnBtnSwitchChat);
  ListenUntilInactive(emote_->clicked, &InputManager::OnBtnShowEmoticonMain);
  ListenUntilInactive(send_->clicked, &InputManager::OnSubmitMessage);
  ListenUntilInactive(input_->submitted, &InputManager::OnSubmitMessage);
  for (int i = 0; i < static_cast<int>(btnEmoticon_.size()); ++i) {
    ListenUntilInactive(
        btnEmoticon_[i]->clicked.Add(WhileAlive([this, emoticon = i + 1] { OnBtnEmoticon(emoticon); })));
  }
  ShowGameStartButton(false);
  ShowInputMain(ShowType::None);
}

void InputManager::ShowGameStartButton(bool isShow) {
  Logger::Warning("-->ShowGameStartButton");
  gameStartBtn_->object.SetActive(isShow);
}

void InputManager::OnBtnGameStart() {
  ShowGameStartButton(false);
  RoomNetworkManager::Instance()->SendStartGame();
}

void InputManager::ShowInputMain(ShowType showType) {
  chatMain_->SetActive(showType == ShowType::Chat);
  emoticonMain_->SetActive(showType == ShowType::Emoticon);
}

bool InputManager::IsChatOrEmoticonPanelOpen() const { return chatMain_->IsActive() || emoticonMain_->IsActive(); }

void InputManager::CloseChatPanels() {
  // If the player is about to tap a panel's button to close it, that tap would now open the panel again.
  if (IsChatOrEmoticonPanelOpen()) RejectStaleTaps(object);
  ShowInputMain(ShowType::None);
}

void InputManager::OnFrame() {
  if (!IsChatOrEmoticonPanelOpen() || !HasNewTouchOutside(object)) return;
  AcceptTapsOnLastTapResult();  // the player may tap the cards behind the panel immediately
  ShowInputMain(ShowType::None);
}

void InputManager::OnBtnSwitchChat() {
  ShowInputMain(chatMain_->IsActiveSelf() ? ShowType::None : ShowType::Chat);
  if (chatMain_->IsActiveSelf()) input_->Focus();
}

void InputManager::OnBtnShowEmoticonMain() {
  ShowInputMain(emoticonMain_->IsActiveSelf() ? ShowType::None : ShowType::Emoticon);
}

void InputManager::OnBtnEmoticon(int emoticon) {
  ShowInputMain(ShowType::None);
  RoomNetworkManager::SendEmoticon(emoticon);
}

void InputManager::OnBtnExpressFeel(int targetServerIndex, int feelIndex) {
  RoomNetworkManager::SendExpressFeeling(targetServerIndex, feelIndex);
}

void InputManager::OnSubmitMessage() {
  if (input_->value.empty()) return;
  const std::string message = std::exchange(input_->value, {});
  RoomNetworkManager::SendChatMessage(message);
  ShowInputMain(ShowType::None);
}

}  // namespace plazio

// The mini chat of the dice game: the last lines in the popup, and all of them once it is tapped.
#pragma once
#include "engine/engine.h"
#include "games/taixiu/sides.h"

namespace plazio {

class TaiXiuChatManager : public Component {
 public:
  void AddMessageResult(int sum, int64_t gameId);
  void ClearChatMessage();
  void OnActive() override;
  void OnInactive() override { chattingList_.clear(); }

 private:
  void RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& said);
  void OnBtnChatting();
  void Redraw();
  struct Line {
    std::string nickname, message;
  };
  std::vector<Line> chattingList_;
  Ref<Label> chatMessage_;
  FIELDS(TaiXiuChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio

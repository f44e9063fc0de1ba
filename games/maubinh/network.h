// The Mau binh table's door to the server: who hears which message, and what the table says.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/message.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class MBNetWork : public Singleton<MBNetWork> {
 public:
  void RequestRoomInfo();
  void RequestStartGame();
  void RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement);  // blocks the back key until the
  void RequestSubmitCards(const Common::MBCardArrangement& arrangement);            // answer is there, as this does
  void RequestExitGame(bool isPause);
  void RequestChannelUserList();
  void RequestEmoticon(int emoticon);
  void RequestChat(const std::string& message);

  void OnActive() override;
  FIELDS(MBNetWork, Component)
};

}  // namespace plazio

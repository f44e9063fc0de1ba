// Chat in channels and at tables, and its rate limit. Messages also go back to their sender.
#include "portal/player_text.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/limits.h"

namespace plazio {

static constexpr int maxChatCharacters = 200;

bool Call::AllowChat() {
  auto& throttles = session().rateLimits;
  if (throttles.chat.busyUntil <= server.Now()) throttles.hasBeenWarned = false;
  if (throttles.chat.Allow(server.Now())) return true;
  if (!std::exchange(throttles.hasBeenWarned, true)) {
    Common::BroadcastNoticeToC word;
    word.set_message("Bạn gửi nhanh quá, chờ một chút nhé. · Too fast, please wait a moment.");
    server.Push(connection, word);
  }
  return false;
}

std::optional<std::string> Call::CheckChatLine(const std::string& typed) {
  const std::string line = NormalizeUnicode(typed);
  const int letters = CountCharacters(line);
  const bool isLine = letters && letters <= maxChatCharacters && !HasControlCharacter(line);
  return isLine && CallerAccount(*this).level > maxSilentLevel && AllowChat() ? std::optional(line) : std::nullopt;
}

namespace {

void SendChannelChat(Call& call, const Common::ChannelChatMessageToS& request) {
  const auto line = call.CheckChatLine(request.message());
  if (!line) return;
  Common::ChannelChatMessageToC all;
  all.set_nickname(CallerAccount(call).nickname);
  all.set_message(*line);
  const Location& here = call.session().location;
  for (auto& [account, session] : call.server.sessions) {
    if (session.location.channelId == here.channelId && !session.location.IsTable()) {
      call.server.Push(account, all);
    }
  }
}

// ---- at a table ----------------------------------------------------------------------------------
// Shortens the text to the size of a speech bubble, without half a character at the end.
std::string TruncateText(const std::string& said) {
  size_t end = std::min<size_t>(said.size(), 400);
  while (end < said.size() && (said[end] & 0xC0) == 0x80) --end;
  return said.substr(0, end);
}

bool FillChatMessage(const Common::ChatMessageToS& said, const Rooms::RoomSeat& player, Common::ChatMessageToC& all) {
  all.set_seat_index(player.seat);
  all.set_message(TruncateText(said.message()));
  return !said.message().empty() && !HasControlCharacter(said.message());
}

bool FillEmoticonMessage(const Common::EmoticonToS& said, const Rooms::RoomSeat& player, Common::EmoticonToC& all) {
  all.set_seat_index(player.seat);
  all.set_emoticon_type(said.emoticon_type());
  return said.emoticon_type() >= 1 && said.emoticon_type() <= 12;
}

bool FillFeelingMessage(const Common::ExpressFeelingToS& said, const Rooms::RoomSeat& player,
                        Common::ExpressFeelingToC& all) {
  all.set_from_seat_index(player.seat);
  all.set_to_seat_index(said.to_seat_index());
  all.set_feeling_type(said.feeling_type());
  const auto& seats = player.room->seats;
  const auto to = static_cast<size_t>(said.to_seat_index());
  return to < seats.size() && seats[to] && said.feeling_type() >= 1 && said.feeling_type() <= 6;
}

// `repeat` fills the message to everybody at the table, and returns whether it is valid.
template <class M, class Told>
void RegisterTableChat(Server& server, bool (*repeat)(const M& said, const Rooms::RoomSeat& player, Told& all)) {
  server.AddHandler<M>(Needs::Nickname, [repeat](Call& call, const M& said) {
    const Rooms::RoomSeat player = FindCallerSeat(call);
    Told all;
    if (player && repeat(said, player, all) && call.AllowChat()) call.server.rooms->TellAll(*player.room, all);
  });
}

const Service chatService([](Server& server) {
  server.AddHandler<Common::ChannelChatMessageToS>(Needs::Nickname, SendChannelChat);
  RegisterTableChat(server, FillChatMessage);
  RegisterTableChat(server, FillEmoticonMessage);
  RegisterTableChat(server, FillFeelingMessage);
});

}  // namespace

}  // namespace plazio

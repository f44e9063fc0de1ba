// Chat in channels and at tables, and its rate limit. The sender also receives the message.
#include "portal/player_text.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/limits.h"

namespace plazio {

static constexpr int maxPublicChatCharacters = 200;  // in a channel and in the dice game, not at a table

bool Call::AllowMessageToPlayers() {
  auto& limits = session().rateLimits;
  // After a warning, the next one comes only after a pause that allows a full burst of messages again.
  if (limits.messagesToPlayers.IsFullBurstAllowed(server.Now())) limits.hasBeenWarnedAboutSpeed = false;
  if (limits.messagesToPlayers.Allow(server.Now())) return true;
  if (!limits.hasBeenWarnedAboutSpeed) {
    limits.hasBeenWarnedAboutSpeed = true;
    Common::BroadcastNoticeToC notice;
    notice.set_message("Bạn gửi nhanh quá, chờ một chút nhé. · Too fast, please wait a moment.");
    server.Push(connection, notice);
  }
  return false;
}

std::optional<std::string> Call::AcceptChatLine(const std::string& input) {
  const std::string line = NormalizeUnicode(input);
  const int length = CountCharacters(line);
  if (length == 0 || length > maxPublicChatCharacters || HasControlCharacter(line)) return {};
  if (CallerAccount(*this).level <= maxLevelMutedInChannels || !AllowMessageToPlayers()) return {};
  return line;
}

namespace {

// Players at a table don't get the messages of their channel.
void SendChannelChat(Call& call, const Common::ChannelChatMessageToS& request) {
  const auto line = call.AcceptChatLine(request.message());
  if (!line) return;
  Common::ChannelChatMessageToC message;
  message.set_nickname(CallerAccount(call).nickname);
  message.set_message(*line);
  const std::string& channelId = call.session().location.channelId;
  for (auto& [account, session] : call.server.sessions) {
    if (session.location.channelId == channelId && !session.location.IsAtTable()) call.server.Push(account, message);
  }
}

// ---- at a table ----------------------------------------------------------------------------------
std::string TruncateForSpeechBubble(const std::string& text) {
  constexpr size_t maxBytes = 400;  // a speech bubble can't show more
  // Bytes 10xxxxxx continue a UTF-8 character, which must not be cut in half.
  const auto continuesCharacter = [&](size_t position) { return (text[position] & 0xC0) == 0x80; };
  size_t end = std::min(text.size(), maxBytes);
  while (end < text.size() && continuesCharacter(end)) --end;
  return text.substr(0, end);
}

// The Fill… functions fill the message that all players at the table receive. They return false if the request is
// invalid.
bool FillChatMessage(const Common::ChatMessageToS& request, const Rooms::RoomSeat& sender,
                     Common::ChatMessageToC& message) {
  message.set_seat_index(sender.seat);
  message.set_message(TruncateForSpeechBubble(request.message()));
  return !request.message().empty() && !HasControlCharacter(request.message());
}

bool FillBubbleEmoticonMessage(const Common::EmoticonToS& request, const Rooms::RoomSeat& sender,
                               Common::EmoticonToC& message) {
  message.set_seat_index(sender.seat);
  message.set_emoticon_type(request.emoticon_type());
  constexpr int emoticonCount = 12;  // in the client; numbered from 1
  return request.emoticon_type() >= 1 && request.emoticon_type() <= emoticonCount;
}

bool FillThrownEmoticonMessage(const Common::ExpressFeelingToS& request, const Rooms::RoomSeat& sender,
                               Common::ExpressFeelingToC& message) {
  message.set_from_seat_index(sender.seat);
  message.set_to_seat_index(request.to_seat_index());
  message.set_feeling_type(request.feeling_type());
  const auto& seats = sender.room->seats;
  const int target = request.to_seat_index();
  constexpr int feelingCount = 6;  // in the client; numbered from 1
  const bool isKnownFeeling = request.feeling_type() >= 1 && request.feeling_type() <= feelingCount;
  return isKnownFeeling && target >= 0 && target < std::ssize(seats) && seats[target];
}

template <class Request, class M>
void RegisterTableChat(Server& server, bool (*fill)(const Request&, const Rooms::RoomSeat& sender, M& message)) {
  server.AddHandler<Request>(Needs::Nickname, [fill](Call& call, const Request& request) {
    const Rooms::RoomSeat sender = FindCallerSeat(call);
    M message;
    if (sender && fill(request, sender, message) && call.AllowMessageToPlayers()) {
      call.server.rooms->TellAll(*sender.room, message);
    }
  });
}

const ServiceRegistration chatService([](Server& server) {
  server.AddHandler<Common::ChannelChatMessageToS>(Needs::Nickname, SendChannelChat);
  RegisterTableChat(server, FillChatMessage);
  RegisterTableChat(server, FillBubbleEmoticonMessage);
  RegisterTableChat(server, FillThrownEmoticonMessage);
});

}  // namespace

}  // namespace plazio

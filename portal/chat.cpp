// What players say in a channel or at a table: everybody there hears it, the speaker too. And how fast they may.
#include "portal/names.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/limits.h"

namespace plazio {

static constexpr int longestLine = 200;  // letters

bool Call::MayTalk() {
  auto& throttles = session().throttles;
  if (throttles.talk.until <= hall.Now()) throttles.isHushed = false;
  if (throttles.talk.Take(hall.Now())) return true;
  if (!std::exchange(throttles.isHushed, true)) {
    Common::BroadcastNoticeToC word;
    word.set_message("Bạn gửi nhanh quá, chờ một chút nhé. · Too fast, please wait a moment.");
    hall.Push(visit, word);
  }
  return false;
}

std::optional<std::string> Call::Spoken(const std::string& typed) {
  const std::string line = Compose(typed);
  const int letters = CountLetters(line);
  const bool isLine = letters && letters <= longestLine && !HasControl(line);
  return isLine && Who(*this).level > silentLevel && MayTalk() ? std::optional(line) : std::nullopt;
}

namespace {

void SayInChannel(Call& call, const Common::ChannelChatMessageToS& request) {
  const auto line = call.Spoken(request.message());
  if (!line) return;
  Common::ChannelChatMessageToC all;
  all.set_nickname(Who(call).nickname);
  all.set_message(*line);
  const Place& here = call.session().place;
  for (auto& [account, session] : call.hall.sessions) {
    if (session.place.channelId == here.channelId && !session.place.IsTable()) {
      call.hall.Push(account, all);
    }
  }
}

// ---- at a table ----------------------------------------------------------------------------------
std::string FirstLetters(const std::string& said) {  // what a bubble can hold, and no half letter at the end
  size_t end = std::min<size_t>(said.size(), 400);
  while (end < said.size() && (said[end] & 0xC0) == 0x80) --end;
  return said.substr(0, end);
}

bool Say(const Common::ChatMessageToS& said, const Rooms::Found& player, Common::ChatMessageToC& all) {
  all.set_seat_index(player.seat);
  all.set_message(FirstLetters(said.message()));
  return !said.message().empty() && !HasControl(said.message());
}

bool ShowEmoticon(const Common::EmoticonToS& said, const Rooms::Found& player, Common::EmoticonToC& all) {
  all.set_seat_index(player.seat);
  all.set_emoticon_type(said.emoticon_type());
  return said.emoticon_type() >= 1 && said.emoticon_type() <= 12;
}

bool ShowFeeling(const Common::ExpressFeelingToS& said, const Rooms::Found& player, Common::ExpressFeelingToC& all) {
  all.set_from_seat_index(player.seat);
  all.set_to_seat_index(said.to_seat_index());
  all.set_feeling_type(said.feeling_type());
  const auto& seats = player.room->seats;
  const auto to = static_cast<size_t>(said.to_seat_index());
  return to < seats.size() && seats[to] && said.feeling_type() >= 1 && said.feeling_type() <= 6;
}

// `repeat` writes what all are told, and says whether it is something that can be said.
template <class M, class Told>
void OfferAtTable(Hall& hall, bool (*repeat)(const M& said, const Rooms::Found& player, Told& all)) {
  hall.On<M>(Needs::Name, [repeat](Call& call, const M& said) {
    const Rooms::Found player = SeatOf(call);
    Told all;
    if (player && repeat(said, player, all) && call.MayTalk()) call.hall.rooms->Tell(*player.room, all);
  });
}

const Service chat([](Hall& hall) {
  hall.On<Common::ChannelChatMessageToS>(Needs::Name, SayInChannel);
  OfferAtTable(hall, Say);
  OfferAtTable(hall, ShowEmoticon);
  OfferAtTable(hall, ShowFeeling);
});

}  // namespace

}  // namespace plazio

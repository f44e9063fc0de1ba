// How fast players talk, wherever it is, and what they say in a channel: everybody there hears it, the speaker too.
#include "portal/hall.h"
#include "portal/names.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/limits.h"

namespace plazio {

static constexpr int longestLine = 200;  // letters

static bool KeepsPace(double& until, double now) {  // some at once, then one after each gap
  const double next = std::max(until, now) + talkGap;
  const bool isSlow = next <= now + talkAtOnce * talkGap;
  if (isSlow) until = next;
  return isSlow;
}

bool Call::MayAskForSeat() { return !hall.options.pace || KeepsPace(session().asksForSeats, hall.Now()); }

bool Call::MayTalk() {
  auto& [until, isHushed] = session().talk;
  if (until <= hall.Now()) isHushed = false;
  if (KeepsPace(until, hall.Now())) return true;
  if (!std::exchange(isHushed, true)) {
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

static void Say(Call& call, const Common::ChannelChatMessageToS& request) {
  const auto line = call.Spoken(request.message());
  if (!line) return;
  Common::ChannelChatMessageToC all;
  all.set_nickname(Who(call).nickname);
  all.set_message(*line);
  const Place& here = call.session().place;
  for (auto& [account, session] : call.hall.sessions) {
    if (session.place.channelId == here.channelId && session.place.state != Common::LocationInfo::LOCATION_GAME) {
      call.hall.Push(account, all);
    }
  }
}

static void OfferChat(Hall& hall) { hall.On<Common::ChannelChatMessageToS>(Needs::Name, Say); }
static const Service chat(OfferChat);

}  // namespace plazio

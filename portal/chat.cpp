// How fast players talk, wherever it is, and what they say in a channel: everybody there hears it, the speaker too.
#include "portal/hall.h"
#include "portal/names.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/limits.h"

namespace plazio {

static constexpr int silentLevel = 10;   // up to it a player only listens
static constexpr int longestLine = 200;  // letters

bool Call::MayTalk() {
  auto& [until, isHushed] = session().talk;
  const double now = hall.Now();
  if (until <= now) isHushed = false;
  if (std::max(until, now) + talkGap <= now + talkAtOnce * talkGap) {
    until = std::max(until, now) + talkGap;
    return true;
  }
  if (!std::exchange(isHushed, true)) {
    Common::BroadcastNoticeToC word;
    word.set_message("Bạn gửi nhanh quá, chờ một chút nhé. · Too fast, please wait a moment.");
    hall.Push(visit, word);
  }
  return false;
}

static void Say(Call& call, const Common::ChannelChatMessageToS& request) {
  const Account speaker = call.hall.accounts.Find(call.visit.account).value();
  const std::string line = Compose(request.message());
  const int letters = CountLetters(line);
  if (speaker.level <= silentLevel || !letters || letters > longestLine || HasControl(line)) return;
  if (!call.MayTalk()) return;
  Common::ChannelChatMessageToC all;
  all.set_nickname(speaker.nickname);
  all.set_message(line);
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

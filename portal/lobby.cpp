// Entering the app and a game's lobby, and the user record that both bring.
#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/gold.h"
#include "portal/names.h"
#include "portal/players.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

Common::UserInfoReply UserRecord(Hall& hall, int64_t id) {
  const Account account = hall.accounts.Find(id).value();
  Common::UserInfoReply reply;
  Common::UserInfo& info = *reply.mutable_user_info();
  info.set_user_id(std::to_string(id));
  info.set_plazio_id(account.plazioId);
  info.set_nickname(account.nickname);
  info.set_level(static_cast<float>(account.level));
  info.set_sex(account.sex);
  info.set_photo_path(PhotoOf(hall, account));
  const Fame fame = FameOf(hall, id);
  info.set_win_count(fame.wins);
  info.set_defeat_count(fame.losses);
  info.set_like_count(fame.likes);
  info.set_comment(account.comment);
  info.set_last_date(account.previousLogin);
  info.set_email_verified(EmailOf(hall, id).empty() ? "N" : "Y");
  info.set_phone_verified("N");  // nobody is asked for one
  info.set_safe_type(Common::SafeMoneyInfo::eUpgradePackType(SafeGradeOf(hall, id)));
  info.set_curent_vip_level(VipLevelOf(hall, id));
  *info.mutable_currency_info() = DescribePurses(account);
  return reply;
}

// What nobody asks for, but a lobby has to know.
void TellOfHim(Call& call) {
  const Account account = Who(call);
  Common::SettingInfoReply settings;
  settings.mutable_setting_info()->set_is_friend_request(account.takesFriends);
  settings.mutable_setting_info()->set_is_message_receive(account.takesMessages);
  settings.mutable_setting_info()->set_is_game_invite(account.takesInvitations);
  call.hall.Push(call.visit, settings);
  if (auto result = std::exchange(call.session().awayResult, std::nullopt)) {  // of a hand without him
    Common::DisconnectInfoReply notice;
    notice.set_change_money(*result);
    call.hall.Push(call.visit, notice);
  }
  for (auto& tell : call.hall.tellLobby) tell(call.visit.account);
}

void BringNews(Call& call) {
  for (auto& greet : call.hall.arrived) greet(call);
}

void Arrive(Call& call) {
  BringNews(call);
  call.hall.Push(call.visit, UserRecord(call.hall, call.visit.account));
  TellOfHim(call);
}

void EnterLobby(Call& call, const Common::EnterLobbyReq& request) {
  Common::EnterLobbyRes answer;
  const Game* game = FindGame(request.game_type());
  const bool isHome = request.game_type() == Common::NO_GAME && call.visit.service == serviceOfAllGames;
  if (!isHome && !(game && game->IsServedBy(call.visit.service))) {
    answer.set_result(Common::EnterLobbyRes::UNKNOWN_GAME_TYPE);
    return call.Reply(answer);
  }
  answer.set_lobby_id((isHome ? prefixOfAllGames : game->prefix) + ":LOBBY");
  Place& place = call.session().place;
  if (!place.IsTable()) place = {Common::LocationInfo::LOCATION_LOBBY, answer.lobby_id()};  // else he may come back
  call.Reply(answer);
  Arrive(call);
}

void ExitLobby(Call& call, const Common::ExitLobbyReq&) {
  Place& place = call.session().place;
  if (!place.IsTable()) place = {};
  call.Reply(Common::ExitLobbyRes());
}

void UpdateSettings(Call& call, const Common::SettingUpdateToS& request) {
  Common::SettingUpdateToC answer;
  answer.set_ret_code(!request.has_setting_info());
  if (request.has_setting_info()) {
    Account account = Who(call);
    account.takesFriends = request.setting_info().is_friend_request();
    account.takesMessages = request.setting_info().is_message_receive();
    account.takesInvitations = request.setting_info().is_game_invite();
    call.hall.accounts.Save(account);
  }
  call.Reply(answer);
}

void UpdateComment(Call& call, const Common::CommentUpdateToS& request) {
  const std::string comment = Compose(request.comment());
  const bool isRefused = CountLetters(comment) > 100 || HasForbiddenWord(comment);
  if (!isRefused) {
    Account account = Who(call);
    account.comment = comment;
    call.hall.accounts.Save(account);
  }
  Common::CommentUpdateToC answer;
  answer.set_ret_code(isRefused);
  call.Reply(answer);
}

// Whoever stays has the free gold, the videos and the missions of the new day, too.
void AwaitMidnight(Hall& hall) {
  constexpr double mostSeconds = 60;  // the machine may sleep past it
  const int today = Today(hall);
  const double left = static_cast<double>(BeginOf(today + 1) - WallClock(hall)) / 1000;
  hall.After(std::min(left, mostSeconds), [&hall, today] {
    AwaitMidnight(hall);
    if (Today(hall) == today) return;
    for (auto& [account, session] : hall.sessions) {
      if (!session.line || session.place.IsTable()) continue;
      for (auto& tell : hall.tellLobby) tell(account);
    }
  });
}

void OfferLobby(Hall& hall) {
  AwaitMidnight(hall);
  hall.On<Common::EnterAppReq>(Needs::Name, [](Call& call, const Common::EnterAppReq&) {
    call.Reply(Common::EnterAppRes());
    Arrive(call);
  });
  hall.On<Common::EnterLobbyReq>(Needs::Name, EnterLobby);
  hall.On<Common::ExitLobbyReq>(Needs::Name, ExitLobby);
  hall.On<Common::UserInfoRefreshRequest>(Needs::Name, [](Call& call, auto&) {  // the client asks for the money only
    Common::UserCurrencyInfoReply answer;
    *answer.mutable_user_currency_info() = DescribePurses(Who(call));
    call.Reply(answer);
  });
  hall.On<Common::UserInfoRequest>(Needs::Name, [](Call& call, const Common::UserInfoRequest&) {
    if (!call.session().place.IsTable()) BringNews(call);  // he may have slept there
    call.Reply(UserRecord(call.hall, call.visit.account));
    TellOfHim(call);
  });
  hall.On<Common::SettingUpdateToS>(Needs::Name, UpdateSettings);
  hall.On<Common::CommentUpdateToS>(Needs::Name, UpdateComment);
}

const Service lobbyService(OfferLobby);

}  // namespace

Common::UserCurrencyInfo DescribePurses(const Account& account) {
  Common::UserCurrencyInfo purses;
  purses.set_game_money(account.gold);
  purses.set_zirbel(account.zirbel);
  purses.set_safe_money(account.safeGold);
  purses.set_class_type(ClassOf(account.gold));
  return purses;
}

void Hall::TellOfReturn(int64_t account) {
  const Session* session = SessionOf(account);
  if (!session || session->service != serviceOfAllGames) return;
  Push(account, UserRecord(*this, account));
  for (auto& tell : tellLobby) tell(account);
}

void Hall::PushPurses(int64_t account) {
  Common::UserCurrencyInfoReply news;
  *news.mutable_user_currency_info() = DescribePurses(accounts.Find(account).value());
  Push(account, news);
}

}  // namespace plazio

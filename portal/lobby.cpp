// Entering the app or a game's lobby, and what players are sent there.
#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/gold.h"
#include "portal/player_text.h"
#include "portal/players.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

Common::UserInfoReply ToUserInfoReply(Server& server, int64_t id) {
  const Account account = server.accounts.Find(id).value();
  Common::UserInfoReply reply;
  Common::UserInfo& info = *reply.mutable_user_info();
  info.set_user_id(std::to_string(id));
  info.set_plazio_id(account.plazioId);
  info.set_nickname(account.nickname);
  info.set_level(static_cast<float>(account.level));
  info.set_sex(account.sex);
  info.set_photo_path(PhotoUrl(server, account));
  const PlayerStats fame = LoadPlayerStats(server, id);
  info.set_win_count(fame.wins);
  info.set_defeat_count(fame.losses);
  info.set_like_count(fame.likes);
  info.set_comment(account.comment);
  info.set_last_date(account.previousLoginTime);
  info.set_email_verified(EmailOf(server, id).empty() ? "N" : "Y");
  info.set_phone_verified("N");  // players are not asked for a phone number
  info.set_safe_type(Common::SafeMoneyInfo::eUpgradePackType(SafeTierOf(server, id)));
  info.set_curent_vip_level(VipLevelOf(server, id));
  *info.mutable_currency_info() = ToCurrencyInfo(account);
  return reply;
}

// Sends what a lobby shows and the client does not ask for.
void PushLobbyState(Call& call) {
  const Account account = CallerAccount(call);
  Common::SettingInfoReply settings;
  settings.mutable_setting_info()->set_is_friend_request(account.allowsFriendRequests);
  settings.mutable_setting_info()->set_is_message_receive(account.allowsMessages);
  settings.mutable_setting_info()->set_is_game_invite(account.allowsInvitations);
  call.server.Push(call.connection, settings);
  if (auto result = std::exchange(call.session().goldWonWhileDisconnected, std::nullopt)) {
    Common::DisconnectInfoReply notice;
    notice.set_change_money(*result);
    call.server.Push(call.connection, notice);
  }
  for (auto& tell : call.server.onLobbyRefresh) tell(call.connection.account);
}

void RunLobbyEnteredHandlers(Call& call) {
  for (auto& greet : call.server.onLobbyEntered) greet(call);
}

void HandleLobbyEntry(Call& call) {
  RunLobbyEnteredHandlers(call);
  call.server.Push(call.connection, ToUserInfoReply(call.server, call.connection.account));
  PushLobbyState(call);
}

void EnterLobby(Call& call, const Common::EnterLobbyReq& request) {
  Common::EnterLobbyRes answer;
  const Game* game = FindGame(request.game_type());
  const bool isHome = request.game_type() == Common::NO_GAME && call.connection.service == allGamesService;
  if (!isHome && !(game && game->IsServedBy(call.connection.service))) {
    answer.set_result(Common::EnterLobbyRes::UNKNOWN_GAME_TYPE);
    return call.Reply(answer);
  }
  answer.set_lobby_id((isHome ? allGamesPrefix : game->channelPrefix) + ":LOBBY");
  Location& place = call.session().location;
  // A player with a seat may return to the table.
  if (!place.IsTable()) place = {Common::LocationInfo::LOCATION_LOBBY, answer.lobby_id()};
  call.Reply(answer);
  HandleLobbyEntry(call);
}

void ExitLobby(Call& call, const Common::ExitLobbyReq&) {
  Location& place = call.session().location;
  if (!place.IsTable()) place = {};
  call.Reply(Common::ExitLobbyRes());
}

void UpdateSettings(Call& call, const Common::SettingUpdateToS& request) {
  Common::SettingUpdateToC answer;
  answer.set_ret_code(!request.has_setting_info());
  if (request.has_setting_info()) {
    Account account = CallerAccount(call);
    account.allowsFriendRequests = request.setting_info().is_friend_request();
    account.allowsMessages = request.setting_info().is_message_receive();
    account.allowsInvitations = request.setting_info().is_game_invite();
    call.server.accounts.Save(account);
  }
  call.Reply(answer);
}

void UpdateComment(Call& call, const Common::CommentUpdateToS& request) {
  const std::string comment = NormalizeUnicode(request.comment());
  const bool isRefused = CountCharacters(comment) > 100 || HasForbiddenWord(comment);
  if (!isRefused) {
    Account account = CallerAccount(call);
    account.comment = comment;
    call.server.accounts.Save(account);
  }
  Common::CommentUpdateToC answer;
  answer.set_ret_code(isRefused);
  call.Reply(answer);
}

// Players who stay in the lobby get the free gold, videos and missions of the new day, too.
void ScheduleMidnightUpdates(Server& server) {
  constexpr double mostSeconds = 60;  // checks often, because timers stop while the machine is suspended
  const int today = Today(server);
  const double left = static_cast<double>(StartOfDay(today + 1) - UnixMilliseconds(server)) / 1000;
  server.RunAfter(std::min(left, mostSeconds), [&server, today] {
    ScheduleMidnightUpdates(server);
    if (Today(server) == today) return;
    for (auto& [account, session] : server.sessions) {
      if (!session.connectionId || session.location.IsTable()) continue;
      for (auto& tell : server.onLobbyRefresh) tell(account);
    }
  });
}

void RegisterLobby(Server& server) {
  ScheduleMidnightUpdates(server);
  server.AddHandler<Common::EnterAppReq>(Needs::Nickname, [](Call& call, const Common::EnterAppReq&) {
    call.Reply(Common::EnterAppRes());
    HandleLobbyEntry(call);
  });
  server.AddHandler<Common::EnterLobbyReq>(Needs::Nickname, EnterLobby);
  server.AddHandler<Common::ExitLobbyReq>(Needs::Nickname, ExitLobby);
  server.AddHandler<Common::UserInfoRefreshRequest>(
      Needs::Nickname, [](Call& call, auto&) {  // the client needs only the balances
        Common::UserCurrencyInfoReply answer;
        *answer.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
        call.Reply(answer);
      });
  server.AddHandler<Common::UserInfoRequest>(Needs::Nickname, [](Call& call, const Common::UserInfoRequest&) {
    // An app that was paused at a table asks for this, too.
    if (!call.session().location.IsTable()) RunLobbyEnteredHandlers(call);
    call.Reply(ToUserInfoReply(call.server, call.connection.account));
    PushLobbyState(call);
  });
  server.AddHandler<Common::SettingUpdateToS>(Needs::Nickname, UpdateSettings);
  server.AddHandler<Common::CommentUpdateToS>(Needs::Nickname, UpdateComment);
}

const Service lobbyService(RegisterLobby);

}  // namespace

Common::UserCurrencyInfo ToCurrencyInfo(const Account& account) {
  Common::UserCurrencyInfo purses;
  purses.set_game_money(account.gold);
  purses.set_zirbel(account.zirbel);
  purses.set_safe_money(account.safeGold);
  purses.set_class_type(UserClassOf(account.gold));
  return purses;
}

void Server::PushLobbyAfterTable(int64_t account) {
  const Session* session = SessionOf(account);
  if (!session || session->service != allGamesService) return;
  Push(account, ToUserInfoReply(*this, account));
  for (auto& tell : onLobbyRefresh) tell(account);
}

void Server::PushBalances(int64_t account) {
  Common::UserCurrencyInfoReply news;
  *news.mutable_user_currency_info() = ToCurrencyInfo(accounts.Find(account).value());
  Push(account, news);
}

}  // namespace plazio

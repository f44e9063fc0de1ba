// Sends players the lobby's data when they enter the app or a lobby. Also stores their settings and profile comments.
#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/gold.h"
#include "portal/player_text.h"
#include "portal/players.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

Common::UserInfoReply ToOwnUserInfoReply(Server& server, int64_t id) {
  const Account account = server.accounts.Find(id).value();
  Common::UserInfoReply reply;
  Common::UserInfo& info = *reply.mutable_user_info();
  info.set_user_id(std::to_string(id));
  info.set_plazio_id(account.plazioId);
  info.set_nickname(account.nickname);
  info.set_level(static_cast<float>(account.level));
  info.set_sex(account.sex);
  info.set_photo_path(PhotoUrl(server, account));
  const PlayerStats stats = LoadPlayerStats(server, id);
  info.set_win_count(stats.wins);
  info.set_defeat_count(stats.losses);
  info.set_like_count(stats.likes);
  info.set_comment(account.selfDescription);
  info.set_last_date(account.previousLoginTime);
  info.set_email_verified(EmailOf(server, id).empty() ? "N" : "Y");
  info.set_phone_verified("N");  // players are not asked for a phone number
  info.set_safe_type(SafeTierOf(server, id));
  info.set_curent_vip_level(VipLevelOf(server, id));
  *info.mutable_currency_info() = ToCurrencyInfo(account);
  return reply;
}

// Sends the lobby's data that the client does not request. If a hand ended while the player was disconnected, also
// sends its result, once.
void PushLobbyData(Call& call) {
  const Account account = CallerAccount(call);
  Common::SettingInfoReply settings;
  settings.mutable_setting_info()->set_is_friend_request(account.allowsFriendRequests);
  settings.mutable_setting_info()->set_is_message_receive(account.allowsMessages);
  settings.mutable_setting_info()->set_is_game_invite(account.allowsInvitations);
  call.server.Push(call.connection, settings);
  const std::optional<int64_t> goldChange = std::exchange(call.session().unseenHandGoldChange, std::nullopt);
  if (goldChange) {
    Common::DisconnectInfoReply notice;
    notice.set_change_money(*goldChange);
    call.server.Push(call.connection, notice);
  }
  for (auto& sendLobbyData : call.server.lobbyDataSenders) sendLobbyData(call.connection.authenticatedAccount);
}

void RunLobbyEnteredHandlers(Call& call) {
  for (auto& handler : call.server.onAppOrLobbyEntered) handler(call);
}

void FinishLobbyEntry(Call& call) {
  RunLobbyEnteredHandlers(call);
  call.server.Push(call.connection, ToOwnUserInfoReply(call.server, call.connection.authenticatedAccount));
  PushLobbyData(call);
}

// A player with a seat keeps their location and may return to the table.
void EnterLobby(Call& call, const Common::EnterLobbyReq& request) {
  Common::EnterLobbyRes reply;
  const Game* game = FindGame(request.game_type());
  const bool isAllGamesLobby = request.game_type() == Common::NO_GAME && call.connection.appId == allInOneAppId;
  const bool isGameLobby = game && game->IsOfferedByApp(call.connection.appId);
  if (!isAllGamesLobby && !isGameLobby) {
    reply.set_result(Common::EnterLobbyRes::UNKNOWN_GAME_TYPE);
    return call.Reply(reply);
  }
  reply.set_lobby_id((isAllGamesLobby ? allInOneLobbyPrefix : game->channelPrefix) + ":LOBBY");
  Location& location = call.session().location;
  if (!location.IsAtTable()) location = {Common::LocationInfo::LOCATION_LOBBY, reply.lobby_id()};
  call.Reply(reply);
  FinishLobbyEntry(call);
}

void ExitLobby(Call& call, const Common::ExitLobbyReq&) {
  Location& location = call.session().location;
  if (!location.IsAtTable()) location = {};
  call.Reply(Common::ExitLobbyRes());
}

void UpdateContactSettings(Call& call, const Common::SettingUpdateToS& request) {
  Common::SettingUpdateToC reply;
  reply.set_ret_code(request.has_setting_info() ? 0 : 1);  // 0 is success
  if (request.has_setting_info()) {
    Account account = CallerAccount(call);
    account.allowsFriendRequests = request.setting_info().is_friend_request();
    account.allowsMessages = request.setting_info().is_message_receive();
    account.allowsInvitations = request.setting_info().is_game_invite();
    call.server.accounts.SaveExceptBalances(account);
  }
  call.Reply(reply);
}

void UpdateProfileComment(Call& call, const Common::CommentUpdateToS& request) {
  constexpr int maxCommentCharacters = 100;
  const std::string comment = NormalizeUnicode(request.comment());
  const bool isRefused = CountCharacters(comment) > maxCommentCharacters || HasForbiddenWord(comment);
  if (!isRefused) {
    Account account = CallerAccount(call);
    account.selfDescription = comment;
    call.server.accounts.SaveExceptBalances(account);
  }
  Common::CommentUpdateToC reply;
  reply.set_ret_code(isRefused ? 1 : 0);  // 0 is success
  call.Reply(reply);
}

// Free gold, missions and some limits start again each day. So at each midnight, the server sends the new values to all
// connected players who are not at a table.
void ScheduleMidnightLobbyRefresh(Server& server) {
  // Timers stop while the machine is suspended. So the date is checked at least once a minute.
  constexpr double maxSecondsBetweenChecks = 60;
  const int today = VietnamToday(server);
  const double secondsToMidnight =
      static_cast<double>(VietnamDayStartMilliseconds(today + 1) - UnixMilliseconds(server)) / 1000;
  server.RunAfter(std::min(secondsToMidnight, maxSecondsBetweenChecks), [&server, today] {
    ScheduleMidnightLobbyRefresh(server);
    if (VietnamToday(server) == today) return;
    for (auto& [account, session] : server.sessions) {
      if (!session.connectionId || session.location.IsAtTable()) continue;
      for (auto& sendLobbyData : server.lobbyDataSenders) sendLobbyData(account);
    }
  });
}

void RegisterLobby(Server& server) {
  ScheduleMidnightLobbyRefresh(server);
  server.AddHandler<Common::EnterAppReq>(Needs::Nickname, [](Call& call, const Common::EnterAppReq&) {
    call.Reply(Common::EnterAppRes());
    FinishLobbyEntry(call);
  });
  server.AddHandler<Common::EnterLobbyReq>(Needs::Nickname, EnterLobby);
  server.AddHandler<Common::ExitLobbyReq>(Needs::Nickname, ExitLobby);
  server.AddHandler<Common::UserInfoRefreshRequest>(
      Needs::Nickname, [](Call& call, auto&) {  // the client needs only the balances
        Common::UserCurrencyInfoReply reply;
        *reply.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
        call.Reply(reply);
      });
  server.AddHandler<Common::UserInfoRequest>(Needs::Nickname, [](Call& call, const Common::UserInfoRequest&) {
    // An app that was paused at a table also sends this request.
    if (!call.session().location.IsAtTable()) RunLobbyEnteredHandlers(call);
    call.Reply(ToOwnUserInfoReply(call.server, call.connection.authenticatedAccount));
    PushLobbyData(call);
  });
  server.AddHandler<Common::SettingUpdateToS>(Needs::Nickname, UpdateContactSettings);
  server.AddHandler<Common::CommentUpdateToS>(Needs::Nickname, UpdateProfileComment);
}

const ServiceRegistration lobbyService(RegisterLobby);

}  // namespace

Common::UserCurrencyInfo ToCurrencyInfo(const Account& account) {
  Common::UserCurrencyInfo info;
  info.set_game_money(account.gold);
  info.set_zirbel(account.zirbel);
  info.set_safe_money(account.safeGold);
  info.set_class_type(UserClassIdForGold(account.gold));
  return info;
}

void Server::PushLobbyAfterTable(int64_t account) {
  const Session* session = FindSession(account);
  if (!session || session->appId != allInOneAppId) return;
  Push(account, ToOwnUserInfoReply(*this, account));
  for (auto& sendLobbyData : lobbyDataSenders) sendLobbyData(account);
}

void Server::PushBalances(int64_t account) {
  Common::UserCurrencyInfoReply message;
  *message.mutable_user_currency_info() = ToCurrencyInfo(accounts.Find(account).value());
  Push(account, message);
}

}  // namespace plazio

// Authentication, login, and the nickname of a new account.
#include <ctime>

#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/player_text.h"
#include "portal/rooms.h"
#include "portal/sdk.h"
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

using Common::LoginResult;

std::string VietnamTimeText(const Server& server) {
  const std::time_t inVietnam = (UnixMilliseconds(server) + vietnamOffsetMilliseconds) / 1000;
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::gmtime(&inVietnam));
  return text;
}

// Reads the type from the device's JSON, which is a packet without a name.
std::string DeviceType(const Payload& payload) {
  const Packet* device = payload.GetPacket("");
  boost::system::error_code unreadable;
  const boost::json::value info = boost::json::parse(device ? device->buf : "", unreadable);
  const std::string type = info.is_object() ? StringField(info.as_object(), "deviceType") : "";
  return type.empty() ? "?" : type;
}

void Authenticate(Call& call, const Base::AuthenticationReq& request) {
  Base::AuthenticationRes answer;
  answer.set_account_id(request.account_id());
  if (auto fault = call.server.injectedFaults.Take("auth")) {
    answer.set_result_code(fault->variant == "error" ? Base::ERROR : Base::FALSE);
    return call.Reply(answer, Base::ErrorCode(fault->number));
  }
  const auto owner = call.server.accounts.AuthenticateToken(request.password(), Accounts::TokenKind::Login);
  Session* before = call.server.SessionOf(call.connection.account);
  if (before && before->connectionId == call.connection.id) call.server.DetachConnection(*before);
  if (owner && std::to_string(*owner) == request.account_id()) {
    call.connection.account = *owner;
    call.connection.clientRunId = request.device_id();
    call.connection.deviceType = DeviceType(ToPayload(request.payload()));
    call.connection.tokenDigest = Blake2bDigest(request.password());
  } else {
    call.connection.account = 0;  // the client may try again on this connection
    answer.set_result_code(Base::FALSE);
  }
  call.Reply(answer);
}

// Checks that the request's ids, service and game belong together, and that the connection's token is still valid.
Base::ResultCodeLogin CheckLoginRequest(const Call& call, const Base::LoginReq& request,
                                        const std::optional<Common::UserLoginInfo>& info) {
  const std::string& service = call.header.service();
  const bool isKnown = std::ranges::any_of(Games(), [&](auto& game) { return game.IsServedBy(service); });
  if (!isKnown) return Base::LOGIN_FAIL_INVALID_SERVICEID;
  const Game* game = info ? FindGame(info->game_type()) : nullptr;
  const std::string prefix = PrefixOf(request.channel_id());  // the app for all games sends its last channel
  const bool isItsChannel = service == allGamesService
                                ? prefix == allGamesPrefix || std::ranges::count(Games(), prefix, &Game::channelPrefix)
                                : game && game->channelPrefix == prefix;
  const bool fits = game && game->IsServedBy(service) && isItsChannel && request.id() == call.header.subid() &&
                    request.id() == call.connection.clientRunId &&
                    call.server.accounts.IsTokenDigestValid(call.connection.tokenDigest);
  return fits ? Base::LOGIN_SUCCESS : Base::LOGIN_FAIL_CONTENT;
}

void ForceLogout(Server& server, Session& old, const std::string& reason) {
  LoginResult why;
  why.set_ret_code(LoginResult::RET_DUPLICATED);
  why.set_reason(reason);
  Base::ForceLogoutNoti notice;
  *notice.add_payload() = ToPayloadEntry(Packet(why));
  if (Connection* visit = server.FindConnection(old.connectionId)) server.Push(*visit, notice);
  server.DetachConnection(old);  // the player keeps the seat for the new login
}

Common::LocationInfo ToLocationInfo(const Session& session) {
  Common::LocationInfo location;
  location.set_state(session.location.state);
  location.set_channel_id(session.location.channelId);
  if (const Channel* channel = FindChannel(session.location.channelId)) {
    location.set_channel_type(channel->type);
    location.set_channel_no(channel->index);
  }
  location.set_roomno(session.location.roomNo);
  return location;
}

// Whether the player may be using another device now. A connection does not count if it has missed a ping, or if its
// token is invalid because the app has been restarted. Otherwise players could not return to their seat until that
// connection times out.
bool IsActiveOnOtherDevice(const Call& call, const Session& old, const std::string& id) {
  return old.connectionId && old.connectionId != call.connection.id && old.clientRunId != id &&
         call.server.accounts.IsTokenDigestValid(old.tokenDigest) && !call.server.HasMissedPing(old.connectionId);
}

Session NewSession(const Call& call, const std::string& run, Common::GameType game) {
  Session session;
  session.account = call.connection.account;
  session.clientRunId = run;
  session.tokenDigest = call.connection.tokenDigest;
  session.service = call.header.service();
  session.game = game;
  session.connectionId = call.connection.id;
  return session;
}

// Decides about a login. If it is not refused, the session uses the caller's connection.
LoginResult StartSession(Call& call, const Base::LoginReq& request, const Common::UserLoginInfo& info,
                         const Account& account) {
  Server& server = call.server;
  LoginResult result;
  if (!account.banReason.empty()) {
    result.set_ret_code(LoginResult::RET_BANNED);
    result.set_reason(account.banReason);
    return result;
  }
  Session* old = server.SessionOf(account.id);
  if (old && IsActiveOnOtherDevice(call, *old, request.id())) {
    const bool isInHand = server.rooms->IsInHand(account.id);  // a running hand can't be taken over by another device
    if (isInHand || !info.kick_out_duplicate()) {
      result.set_ret_code(isInHand ? LoginResult::RET_PLAYING_GAME : LoginResult::RET_DUPLICATED);
      result.set_reason(server.FindConnection(old->connectionId)->deviceType);
      return result;
    }
    ForceLogout(server, *old, call.connection.deviceType);
  }
  const bool isSameRun = old && old->clientRunId == request.id() && old->tokenDigest == call.connection.tokenDigest;
  const bool isSeated = old && old->location.IsTable();
  const bool goesOn = !account.nickname.empty() && (isSameRun || isSeated);
  if (old && old->connectionId && old->connectionId != call.connection.id) {
    server.CloseConnection(old->connectionId);
    server.DetachConnection(*old);
  }
  if (account.nickname.empty()) {
    result.set_ret_code(LoginResult::RET_CREATE);
  } else if (goesOn) {
    const bool isInSpace = old->location.state == Common::LocationInfo::LOCATION_SPACE;
    const auto elsewhere = isInSpace ? LoginResult::RET_RELOGIN_SPACE : LoginResult::RET_RELOGIN_LOBBY;
    result.set_ret_code(isSeated ? LoginResult::RET_RELOGIN_ROOM : elsewhere);
    *result.mutable_location_info() = ToLocationInfo(*old);
  }
  Session session = NewSession(call, request.id(), info.game_type());
  if (goesOn) session.location = old->location;
  if (old) {
    session.goldWonWhileDisconnected = old->goldWonWhileDisconnected;
    session.rateLimits = old->rateLimits;
  }
  server.sessions[account.id] = session;
  return result;
}

bool IsRefusal(const LoginResult& result) {
  return result.ret_code() == LoginResult::RET_FAIL || result.ret_code() >= LoginResult::RET_UNDER_AGE;
}

void Login(Call& call, const Base::LoginReq& request) {
  const auto info = ToPayload(request.payload()).Read<Common::UserLoginInfo>();
  Base::LoginRes answer;
  answer.set_id(request.id());
  answer.set_channel_id(request.channel_id());
  answer.set_service_id(call.header.service());
  answer.set_login_code(CheckLoginRequest(call, request, info));
  auto fault = call.server.injectedFaults.Take("login");
  if (fault && fault->variant == "code") answer.set_login_code(Base::ResultCodeLogin(fault->number));
  if (fault && fault->variant == "error") {
    answer.set_result_code(Base::ERROR);
    return call.Reply(answer, Base::ErrorCode(fault->number));
  }
  if (answer.login_code() != Base::LOGIN_SUCCESS) {
    answer.set_result_code(Base::FALSE);
    return call.Reply(answer);
  }

  Account account = CallerAccount(call);
  LoginResult result;
  if (fault && fault->variant == "ret") {
    result.set_ret_code(LoginResult::eRetCode(fault->number));
    result.set_reason(fault->text);
  } else {
    result = StartSession(call, request, *info, account);
  }
  if (IsRefusal(result)) {
    answer.set_result_code(Base::FALSE);
  } else {
    call.connection.service = call.header.service();
    call.connection.subId = call.header.subid();
    answer.set_is_relogined(result.has_location_info());
    if (result.ret_code() == LoginResult::RET_RELOGIN_ROOM) {
      answer.set_rejoined_roomid(result.location_info().channel_id() + '#' +
                                 std::to_string(result.location_info().roomno()));
    }
    account.previousLoginTime = account.lastLoginTime;
    account.lastLoginTime = VietnamTimeText(call.server);
    call.server.accounts.Save(account);
  }
  if (!fault || fault->variant != "nothing") *answer.add_payload() = ToPayloadEntry(Packet(result));
  call.Reply(answer);
}

Common::UpdateUserInfoToC::eRetCode CheckNickname(const Accounts& accounts, const Account& account,
                                                  const std::string& name, int sex) {
  using Result = Common::UpdateUserInfoToC;
  if (!account.nickname.empty() || sex < 1 || sex > 2) return Result::RET_FAIL;
  const int letters = CountCharacters(name);
  if (letters < 2 || letters > 12 || name.find_first_of("[]#") != name.npos || HasInvisibleCharacter(name) ||
      HasUnsupportedCharacter(name) || HasForbiddenWord(name)) {
    return Result::RET_INVALID_NICKNAME;
  }
  if (FoldCase(name) == FoldCase(account.plazioId)) return Result::RET_SAME_ID_NICKNAME;
  return accounts.IsNicknameTaken(name) ? Result::RET_ALREADY_NICKNAME : Result::RET_OK;
}

void SetNickname(Call& call, const Common::UpdateUserInfoToS& request) {
  Account account = CallerAccount(call);
  const std::string name = TidyName(request.nickname());
  Common::UpdateUserInfoToC answer;
  if (auto fault = call.server.injectedFaults.Take("name")) {
    answer.set_ret_code(Common::UpdateUserInfoToC::eRetCode(fault->number));
  } else {
    answer.set_ret_code(CheckNickname(call.server.accounts, account, name, request.sex()));
  }
  if (answer.ret_code() == Common::UpdateUserInfoToC::RET_OK) {
    account.nickname = name;
    account.sex = request.sex();
    call.server.accounts.Save(account);
  }
  call.Reply(answer);
}

void RegisterLogin(Server& server) {
  server.AddHandler<Base::Ping>(Needs::Nothing, [](Call& call, const Base::Ping&) { call.Reply(Base::Pong()); });
  server.AddHandler<Base::AuthenticationReq>(Needs::Nothing, Authenticate);
  server.AddHandler<Base::LoginReq>(Needs::Authentication, Login);
  server.AddHandler<Common::UpdateUserInfoToS>(Needs::Login, SetNickname);
}

const Service loginService(RegisterLogin);

}  // namespace
}  // namespace plazio

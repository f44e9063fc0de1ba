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

std::string CurrentVietnamTimeText(const Server& server) {
  const std::time_t inVietnam = (UnixMilliseconds(server) + vietnamOffsetMilliseconds) / 1000;
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::gmtime(&inVietnam));
  return text;
}

// Returns the client's device type, or "?" if it sent none. The payload's unnamed packet contains it as JSON.
std::string ReadDeviceType(const Payload& payload) {
  const Packet* device = payload.GetPacket("");
  boost::system::error_code unreadable;
  const boost::json::value info = boost::json::parse(device ? device->buf : "", unreadable);
  const std::string type = info.is_object() ? StringField(info.as_object(), "deviceType") : "";
  return type.empty() ? "?" : type;
}

// Assigns the connection to the account that the login token belongs to. The player's session begins with Login.
void AuthenticateByLoginToken(Call& call, const Base::AuthenticationReq& request) {
  Base::AuthenticationRes reply;
  reply.set_account_id(request.account_id());
  if (call.server.simulatedFaults.refusedAuthentications.Take()) {
    reply.set_result_code(Base::FALSE);
    return call.Reply(reply);
  }
  if (auto errorCode = call.server.simulatedFaults.failedAuthentications.Take()) {
    reply.set_result_code(Base::ERROR);
    return call.Reply(reply, Base::ErrorCode(*errorCode));
  }
  const auto owner = call.server.accounts.Authenticate(request.password(), Accounts::TokenKind::Login);
  Session* previous = call.server.FindSession(call.connection.authenticatedAccount);
  // A client that is already logged in on this connection has to log in again.
  if (previous && previous->connectionId == call.connection.id) call.server.MarkSessionDisconnected(*previous);
  if (owner && std::to_string(*owner) == request.account_id()) {
    call.connection.authenticatedAccount = *owner;
    call.connection.clientRunId = request.device_id();
    call.connection.deviceType = ReadDeviceType(ToPayload(request.payload()));
    call.connection.tokenDigest = Blake2bHexDigest(request.password());
  } else {
    call.connection.authenticatedAccount = 0;  // the client may try again on this connection
    reply.set_result_code(Base::FALSE);
  }
  call.Reply(reply);
}

// Checks that the request's ids, service and game belong together, and that the connection's token is still valid.
Base::ResultCodeLogin CheckLoginRequest(const Call& call, const Base::LoginReq& request,
                                        const std::optional<Common::UserLoginInfo>& info) {
  const std::string& service = call.header.service();
  const bool isKnown = std::ranges::any_of(Games(), [&](auto& game) { return game.IsOfferedByApp(service); });
  if (!isKnown) return Base::LOGIN_FAIL_INVALID_SERVICEID;
  const Game* game = info ? FindGame(info->game_type()) : nullptr;
  const std::string prefix = ChannelPrefixOf(request.channel_id());
  bool isChannelOfService = game && game->channelPrefix == prefix;
  if (service == allInOneAppId) {  // this app sends the channel that it entered last, which can be of any game
    isChannelOfService = prefix == allInOneLobbyPrefix || std::ranges::count(Games(), prefix, &Game::channelPrefix);
  }
  const bool isValid = game && game->IsOfferedByApp(service) && isChannelOfService &&
                       request.id() == call.header.subid() && request.id() == call.connection.clientRunId &&
                       call.server.accounts.IsTokenDigestValid(call.connection.tokenDigest);
  return isValid ? Base::LOGIN_SUCCESS : Base::LOGIN_FAIL_CONTENT;
}

// Signs the player out on the device of the old session. `newDeviceType` tells them where they signed in instead.
// The session keeps the player's seat for the new login. The old device's connection stays open.
void SignOutOldDevice(Server& server, Session& old, const std::string& newDeviceType) {
  LoginResult result;
  result.set_ret_code(LoginResult::RET_DUPLICATED);
  result.set_reason(newDeviceType);
  Base::ForceLogoutNoti notice;
  *notice.add_payload() = ToPayloadEntry(Packet(result));
  if (Connection* connection = server.FindConnection(old.connectionId)) server.Push(*connection, notice);
  server.MarkSessionDisconnected(old);
}

Common::LocationInfo ToLocationInfo(const Session& session) {
  Common::LocationInfo location;
  location.set_state(session.location.state);
  location.set_channel_id(session.location.channelId);
  if (const Channel* channel = FindChannel(session.location.channelId)) {
    location.set_channel_type(channel->type);
    location.set_channel_no(channel->indexWithinType);
  }
  location.set_roomno(session.location.roomNo);
  return location;
}

// Returns whether the player may be using another device now. The old connection does not count if it belongs to the
// same run of the app, missed a ping, or has an invalid token because the app was restarted. Otherwise players could
// not return to their seat until that connection times out.
bool IsActiveOnOtherDevice(const Call& call, const Session& old, const std::string& clientRunId) {
  return old.connectionId && old.connectionId != call.connection.id && old.clientRunId != clientRunId &&
         call.server.accounts.IsTokenDigestValid(old.tokenDigest) && !call.server.HasMissedPing(old.connectionId);
}

Session NewSession(const Call& call, const std::string& clientRunId) {
  Session session;
  session.account = call.connection.authenticatedAccount;
  session.clientRunId = clientRunId;
  session.tokenDigest = call.connection.tokenDigest;
  session.appId = call.header.service();
  session.connectionId = call.connection.id;
  return session;
}

// Returns the result for a player whose login is accepted. `continuedSession` is the old session if the player keeps
// their location, otherwise null.
LoginResult ToAcceptedLoginResult(const Account& account, const Session* continuedSession) {
  LoginResult result;
  if (account.nickname.empty()) {
    result.set_ret_code(LoginResult::RET_CREATE);
  } else if (continuedSession) {
    const Location& location = continuedSession->location;
    const bool isInSpace = location.state == Common::LocationInfo::LOCATION_SPACE;  // in the app, but in no lobby
    const auto codeWithoutSeat = isInSpace ? LoginResult::RET_RELOGIN_SPACE : LoginResult::RET_RELOGIN_LOBBY;
    result.set_ret_code(location.IsAtTable() ? LoginResult::RET_RELOGIN_ROOM : codeWithoutSeat);
    *result.mutable_location_info() = ToLocationInfo(*continuedSession);
  }
  return result;
}

// Decides whether to accept the login. If so, starts a session on the caller's connection. Refuses banned players.
// Also refuses players who are active on another device, unless they ask to sign out that device and are in no hand.
// The session takes over the player's location if the player has a seat at a table, or if the same run of the app has
// only lost its connection.
LoginResult TryStartSession(Call& call, const Base::LoginReq& request, const Common::UserLoginInfo& info,
                            const Account& account) {
  Server& server = call.server;
  LoginResult result;
  if (!account.banReason.empty()) {
    result.set_ret_code(LoginResult::RET_BANNED);
    result.set_reason(account.banReason);
    return result;
  }
  Session* old = server.FindSession(account.id);
  if (old && IsActiveOnOtherDevice(call, *old, request.id())) {
    const bool isInHand = server.rooms->IsInHand(account.id);  // another device can't take over a hand in progress
    if (isInHand || !info.kick_out_duplicate()) {
      result.set_ret_code(isInHand ? LoginResult::RET_PLAYING_GAME : LoginResult::RET_DUPLICATED);
      // The connection exists, because IsActiveOnOtherDevice has checked it.
      result.set_reason(server.FindConnection(old->connectionId)->deviceType);
      return result;
    }
    SignOutOldDevice(server, *old, call.connection.deviceType);
  }
  const bool isSameRun = old && old->clientRunId == request.id() && old->tokenDigest == call.connection.tokenDigest;
  const bool isSeated = old && old->location.IsAtTable();
  const bool keepsLocation = !account.nickname.empty() && (isSameRun || isSeated);
  // False after SignOutOldDevice, which has already disconnected the session.
  const bool hasOtherConnection = old && old->connectionId && old->connectionId != call.connection.id;
  if (hasOtherConnection) {
    server.CloseAfterSending(old->connectionId);
    server.MarkSessionDisconnected(*old);
  }
  result = ToAcceptedLoginResult(account, keepsLocation ? old : nullptr);
  Session session = NewSession(call, request.id());
  if (keepsLocation) session.location = old->location;
  if (old) {
    session.unseenHandGoldChange = old->unseenHandGoldChange;
    session.rateLimits = old->rateLimits;
  }
  server.sessions[account.id] = session;
  return result;
}

bool IsRefusal(const LoginResult& result) {  // RET_UNDER_AGE and all codes after it are refusals
  return result.ret_code() == LoginResult::RET_FAIL || result.ret_code() >= LoginResult::RET_UNDER_AGE;
}

// The reply has two results: login_code says whether the request is valid, the LoginResult in the payload whether the
// portal accepts the player.
void Login(Call& call, const Base::LoginReq& request) {
  const auto info = ToPayload(request.payload()).Read<Common::UserLoginInfo>();
  Base::LoginRes reply;
  reply.set_id(request.id());
  reply.set_channel_id(request.channel_id());
  reply.set_service_id(call.header.service());
  reply.set_login_code(CheckLoginRequest(call, request, info));
  SimulatedFaults& faults = call.server.simulatedFaults;
  if (auto loginCode = faults.loginCodes.Take()) reply.set_login_code(Base::ResultCodeLogin(*loginCode));
  if (auto errorCode = faults.failedLogins.Take()) {
    reply.set_result_code(Base::ERROR);
    return call.Reply(reply, Base::ErrorCode(*errorCode));
  }
  if (reply.login_code() != Base::LOGIN_SUCCESS) {
    reply.set_result_code(Base::FALSE);
    return call.Reply(reply);
  }

  Account account = CallerAccount(call);
  LoginResult result;
  if (auto refusal = faults.refusedLogins.Take()) {
    result.set_ret_code(LoginResult::eRetCode(refusal->code));
    result.set_reason(refusal->text);
  } else {
    result = TryStartSession(call, request, *info, account);
  }
  if (IsRefusal(result)) {
    reply.set_result_code(Base::FALSE);
  } else {
    call.connection.appId = call.header.service();
    call.connection.subIdForPushes = call.header.subid();
    reply.set_is_relogined(result.has_location_info());
    if (result.ret_code() == LoginResult::RET_RELOGIN_ROOM) {
      reply.set_rejoined_roomid(result.location_info().channel_id() + '#' +
                                std::to_string(result.location_info().roomno()));
    }
    account.previousLoginTime = account.lastLoginTime;
    account.lastLoginTime = CurrentVietnamTimeText(call.server);
    call.server.accounts.SaveExceptBalances(account);
  }
  if (!faults.missingLoginResults.Take()) *reply.add_payload() = ToPayloadEntry(Packet(result));
  call.Reply(reply);
}

Common::UpdateUserInfoToC::eRetCode CheckInitialProfile(const Accounts& accounts, const Account& account,
                                                        const std::string& name, int sex) {
  using Result = Common::UpdateUserInfoToC;
  constexpr int man = 1, woman = 2;  // the values of the protocol
  constexpr int minNicknameCharacters = 2, maxNicknameCharacters = 12;
  if (!account.nickname.empty() || (sex != man && sex != woman)) return Result::RET_FAIL;
  const int length = CountCharacters(name);
  const bool isLengthValid = length >= minNicknameCharacters && length <= maxNicknameCharacters;
  // "[ff0000]" would change the colour of texts, and the chat would take "RESULT#" for a result of the dice game.
  const bool hasReservedCharacter = name.find_first_of("[]#") != name.npos;
  if (!isLengthValid || hasReservedCharacter || HasInvisibleCharacter(name) || HasUnsupportedCharacter(name) ||
      HasForbiddenWord(name)) {
    return Result::RET_INVALID_NICKNAME;
  }
  if (FoldCase(name) == FoldCase(account.plazioId)) return Result::RET_SAME_ID_NICKNAME;
  return accounts.IsNicknameTaken(name) ? Result::RET_ALREADY_NICKNAME : Result::RET_OK;
}

void SetInitialProfile(Call& call, const Common::UpdateUserInfoToS& request) {
  Account account = CallerAccount(call);
  const std::string name = NormalizeNickname(request.nickname());
  Common::UpdateUserInfoToC reply;
  if (auto retCode = call.server.simulatedFaults.refusedNicknames.Take()) {
    reply.set_ret_code(Common::UpdateUserInfoToC::eRetCode(*retCode));
  } else {
    reply.set_ret_code(CheckInitialProfile(call.server.accounts, account, name, request.sex()));
  }
  if (reply.ret_code() == Common::UpdateUserInfoToC::RET_OK) {
    account.nickname = name;
    account.sex = request.sex();
    call.server.accounts.SaveExceptBalances(account);
  }
  call.Reply(reply);
}

void RegisterLogin(Server& server) {
  server.AddHandler<Base::Ping>(Needs::Nothing, [](Call& call, const Base::Ping&) { call.Reply(Base::Pong()); });
  server.AddHandler<Base::AuthenticationReq>(Needs::Nothing, AuthenticateByLoginToken);
  server.AddHandler<Base::LoginReq>(Needs::Authentication, Login);
  server.AddHandler<Common::UpdateUserInfoToS>(Needs::Login, SetInitialProfile);
}

const ServiceRegistration loginService(RegisterLogin);

}  // namespace
}  // namespace plazio

#include "portal/portal.h"

#include <google/protobuf/descriptor.h>

#include <boost/json.hpp>

namespace plazio {

namespace {

// Returns `name`, or throws if no message has this name. An empty name is allowed, and stands for any message.
std::string RequireMessageName(const std::string& name) {
  const auto isInPackage = [&](const std::string& package) {
    return google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(package + '.' + name);
  };
  const std::string prefix = "com.korvex.plazio.protocol.";
  const bool exists = isInPackage("Base") || isInPackage(prefix + "common") || isInPackage(prefix + "aiocommon") ||
                      isInPackage(prefix + "tienlen") || isInPackage(prefix + "xito") ||
                      isInPackage(prefix + "kimbo") || isInPackage(prefix + "overunder");
  if (name.empty() || exists) return name;
  throw std::invalid_argument("There is no message " + name + ". Use a name from protocol/*.proto.");
}

HttpResponse RefuseFaultRequest(const std::string& reason) {
  HttpResponse response = JsonResponse({{"status", "fail"}, {"errorMessage", reason}});
  response.status = 400;
  return response;
}

}  // namespace

int64_t Portal::MakeAccount(const std::string& nickname) {
  Account account = server.accounts.FindOrCreate("guest", MakeRandomToken());
  account.nickname = nickname;
  account.sex = nickname.empty() ? 0 : 1;  // players choose nickname and sex together
  server.accounts.SaveExceptBalances(account);
  return account.id;
}

void Portal::SetGoldSilently(int64_t account, int64_t gold) {
  const int64_t difference = gold - server.accounts.Find(account)->gold;
  server.accounts.TransferFundsOrThrow("set by hand", {{account, difference}, {houseAccount, -difference}});
}

void Portal::MakeTopUpCard(const std::string& kind, const std::string& serial, const std::string& code,
                           int64_t zirbel) {
  server.database.Run("INSERT INTO cards(kind, serial, code, zirbel) VALUES(?, ?, ?, ?)", kind, serial,
                      Blake2bHexDigest(serial + code), zirbel);
}

void Portal::Ban(int64_t account, const std::string& reason) {
  Account banned = server.accounts.Find(account).value();
  banned.banReason = reason;
  server.accounts.SaveExceptBalances(banned);
}

void Portal::Disconnect(int64_t account) {
  if (Session* session = server.FindSession(account)) server.CloseAfterSending(session->connectionId);
}

void Portal::DisconnectAllPlayers() {
  for (auto& [account, session] : server.sessions) server.CloseAfterSending(session.connectionId);
}

void Portal::RefuseConnections(Seconds duration) {
  server.testState.refuseConnectionsUntil = server.Now() + duration.count();
}

void Portal::StopResponding(Seconds duration) { server.testState.unresponsiveUntil = server.Now() + duration.count(); }

void Portal::DropConnection(DropMoment moment, const std::string& message) {
  Faults().connectionDrops.Add(moment, RequireMessageName(message));
}

void Portal::DelayNextMessage(const std::string& message, Seconds delay) {
  Faults().messageDelays.Add(delay.count(), RequireMessageName(message));
}

void Portal::CompressNextMessage(const std::string& message) {
  Faults().compressedMessages.Add({}, RequireMessageName(message));
}

void Portal::BatchNextReply(const std::string& request) {
  Faults().repliesJoinedWithPushes.Add({}, RequireMessageName(request));
}

void Portal::ReplyToNextWithoutHandling(const std::string& request, std::shared_ptr<const Message> reply) {
  Faults().repliesWithoutHandling.Add(std::move(reply), RequireMessageName(request));
}

void Portal::FailNextSdkCall(const std::string& call, int errorCode, const std::string& text) {
  if (!call.empty() && !server.HasHttpHandler("POST", "/sdk/" + call)) {
    throw std::invalid_argument("The SDK has no call " + call + ". See the uses of RegisterSdkCall.");
  }
  Faults().failedSdkCalls.Add({errorCode, text}, call);
}

HttpResponse Portal::CauseRequestedFault(const HttpRequest& request) {
  std::string kind, variant, name, text;
  int number = 0, count = 1;
  Seconds duration{0};
  const boost::json::object fields = boost::json::parse(request.body).as_object();
  for (const auto& [field, value] : fields) {
    if (field == "switch") {
      kind = value.as_string();
    } else if (field == "when" || field == "how") {  // "when" for the fault "drop", "how" for all others
      variant += ' ' + std::string(value.as_string());
    } else if (field == "name") {  // names the message or the SDK call
      name = value.as_string();
    } else if (field == "text") {
      text = value.as_string();
    } else if (field == "number") {
      number = value.to_number<int>();
    } else if (field == "seconds") {
      duration = Seconds(value.to_number<double>());
    } else if (field == "count") {
      count = value.to_number<int>();
    } else {
      return RefuseFaultRequest("unknown field " + std::string(field));
    }
  }
  const std::map<std::string, std::function<void()>> faults{
      {"drop", [&] { DropConnectionBeforeSending(name); }},
      {"drop before", [&] { DropConnectionBeforeSending(name); }},
      {"drop mid", [&] { DropConnection(DropMoment::WhileSending, name); }},
      {"drop after", [&] { DropConnectionAfterSending(name); }},
      {"unnoticed", [&] { MissNextDisconnect(); }},
      {"refuse", [&] { RefuseConnections(duration); }},
      {"silent", [&] { StopResponding(duration); }},
      {"late", [&] { DelayNextMessage(name, duration); }},
      {"split", [&] { SplitNextMessage(number); }},
      {"batch", [&] { BatchNextReply(name); }},
      {"lz4", [&] { CompressNextMessage(name); }},
      {"config slow", [&] { DelayNextConfiguration(duration); }},
      {"config status", [&] { FailNextConfiguration(number); }},
      {"config empty", [&] { BreakNextConfiguration(BadConfiguration::Empty); }},
      {"config garbage", [&] { BreakNextConfiguration(BadConfiguration::WebPage); }},
      {"config no servers", [&] { BreakNextConfiguration(BadConfiguration::NoServers); }},
      {"config bad server", [&] { BreakNextConfiguration(BadConfiguration::UnreadableServer); }},
      {"config no channels", [&] { BreakNextConfiguration(BadConfiguration::EmptyChannelListResponse); }},
      {"bundle slow", [&] { DelayNextDownload(duration); }},
      {"bundle cut", [&] { CutNextDownloadAfter(number); }},
      {"bundle other bytes", [&] { DamageNextDownload(); }},
      {"bundle gone", [&] { FailNextDownload(); }},
      {"launching", [&] { SetNextLaunchStatus(number, text); }},
      {"sdk", [&] { FailNextSdkCall(name, number, text); }},
      {"identity capital", [&] { SendUnusualGuestResponse(UnusualGuestResponse::CapitalisedStatus); }},
      {"identity html", [&] { SendUnusualGuestResponse(UnusualGuestResponse::WebPage); }},
      {"identity number", [&] { SendUnusualGuestResponse(UnusualGuestResponse::NumberAsId); }},
      {"auth false", [&] { RefuseNextAuthentication(); }},
      {"auth error", [&] { FailNextAuthentication(number); }},
      {"login code", [&] { SetNextLoginCode(number); }},
      {"login error", [&] { FailNextLogin(number); }},
      {"login ret", [&] { RefuseNextLogin(number, text); }},
      {"login nothing", [&] { OmitResultFromNextLogin(); }},
      {"name", [&] { RefuseNextNickname(number); }},
  };
  const auto found = faults.find(kind + variant);
  if (found == faults.end()) return RefuseFaultRequest("unknown fault; portal.cpp lists all: " + kind + variant);
  if (kind.starts_with("drop") && name.empty()) {  // immediately, not at the next message
    DisconnectAllPlayers();
    return JsonResponse({{"status", "success"}});
  }
  try {
    for (int i = 0; i < std::max(count, 1); ++i) found->second();
  } catch (const std::invalid_argument& error) {  // an unknown name
    return RefuseFaultRequest(error.what());
  }
  return JsonResponse({{"status", "success"}});
}

}  // namespace plazio

#include "portal/portal.h"

#include <boost/json.hpp>

namespace plazio {

int64_t Portal::MakeAccount(const std::string& nickname) {
  Account account = server.accounts.FindOrCreate("guest", MakeRandomToken());
  account.nickname = nickname;
  account.sex = nickname.empty() ? 0 : 1;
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

void Portal::BanFromNextLogin(int64_t account, const std::string& reason) {
  Account banned = server.accounts.Find(account).value();
  banned.banReason = reason;
  server.accounts.SaveExceptBalances(banned);
}

void Portal::Disconnect(int64_t account) {
  if (Session* session = server.FindSession(account)) server.CloseConnection(session->connectionId);
}

void Portal::InjectFault(InjectedFault fault) {
  if (fault.kind == "refuse") {
    server.testState.refuseConnectionsUntil = server.Now() + fault.seconds;
  } else if (fault.kind == "silent") {
    server.testState.silentUntil = server.Now() + fault.seconds;
  } else if (fault.kind == "drop" && fault.messageOrCall.empty()) {
    for (auto& [account, session] : server.sessions) server.CloseConnection(session.connectionId);
  } else {
    server.injectedFaults.Add(std::move(fault));
  }
}

HttpResponse Portal::InjectRequestedFault(const HttpRequest& request) {
  const auto fields = boost::json::parse(request.body).as_object();
  InjectedFault fault;
  for (const auto& [name, value] : fields) {
    if (name == "switch") {
      fault.kind = value.as_string();
    } else if (name == "name") {
      fault.messageOrCall = value.as_string();
    } else if (name == "when" || name == "how") {  // "when" for the fault "drop", "how" for all others
      fault.variant = value.as_string();
    } else if (name == "text") {
      fault.text = value.as_string();
    } else if (name == "number") {
      fault.number = value.to_number<int>();
    } else if (name == "seconds") {
      fault.seconds = value.to_number<double>();
    } else if (name == "count") {
      fault.times = value.to_number<int>();
    } else {
      return {400, R"({"status":"fail","errorMessage":"unknown field"})"};
    }
  }
  if (!std::ranges::count(faultKindsSettableByHttp, fault.kind)) {
    return {400, R"({"status":"fail","errorMessage":"unknown switch"})"};
  }
  InjectFault(fault);
  return {200, R"({"status":"success"})"};
}

}  // namespace plazio

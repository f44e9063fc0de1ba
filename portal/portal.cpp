#include "portal/portal.h"

#include <boost/json.hpp>

namespace plazio {

int64_t Portal::MakeAccount(const std::string& nickname) {
  Account account = hall.accounts.Of("guest", MakeToken());
  account.nickname = nickname;
  account.sex = nickname.empty() ? 0 : 1;
  hall.accounts.Save(account);
  return account.id;
}

void Portal::SetGold(int64_t id, int64_t gold) {
  const int64_t more = gold - hall.accounts.Find(id)->gold;
  hall.accounts.MustMove("set by hand", {{id, more}, {house, -more}});
}

void Portal::MakeCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel) {
  hall.database.Run("INSERT INTO cards(kind, serial, code, zirbel) VALUES(?, ?, ?, ?)", kind, serial,
                    DigestOf(serial + code), zirbel);
}

void Portal::Ban(int64_t id, const std::string& reason) {
  Account account = hall.accounts.Find(id).value();
  account.banReason = reason;
  hall.accounts.Save(account);
}

void Portal::DropLine(int64_t account) {
  if (Session* session = hall.SessionOf(account)) hall.Drop(session->line);
}

void Portal::Fail(Fault fault) {
  if (fault.what == "refuse") {
    hall.staged.refusedUntil = hall.Now() + fault.seconds;
  } else if (fault.what == "silent") {
    hall.staged.silentUntil = hall.Now() + fault.seconds;
  } else if (fault.what == "drop" && fault.name.empty()) {
    for (auto& [account, session] : hall.sessions) hall.Drop(session.line);
  } else {
    hall.faults.Add(std::move(fault));
  }
}

HttpAnswer Portal::Control(const HttpRequest& request) {
  const auto wish = boost::json::parse(request.body).as_object();
  Fault fault;
  for (const auto& [name, value] : wish) {
    if (name == "switch") {
      fault.what = value.as_string();
    } else if (name == "name") {
      fault.name = value.as_string();
    } else if (name == "when" || name == "how") {  // of a drop; of the others
      fault.how = value.as_string();
    } else if (name == "text") {
      fault.text = value.as_string();
    } else if (name == "number") {
      fault.number = value.to_number<int>();
    } else if (name == "seconds") {
      fault.seconds = value.to_number<double>();
    } else if (name == "count") {
      fault.count = value.to_number<int>();
    } else {
      return {400, R"({"status":"fail","errorMessage":"unknown field"})"};
    }
  }
  if (!std::ranges::count(faultKinds, fault.what)) {
    return {400, R"({"status":"fail","errorMessage":"unknown switch"})"};
  }
  Fail(fault);
  return {200, R"({"status":"success"})"};
}

}  // namespace plazio

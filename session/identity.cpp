#include "session/identity.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "core/remote_config.h"
#include "engine/services/device.h"
#include "engine/services/web.h"
#include "toolkit/digests.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

namespace json = boost::json;
constexpr auto patience = 5s;
constexpr const char* clientId = "korvex";

// Members of an answer that says success; nothing for any other.
json::object Read(const WebReply& reply) {
  json::error_code error;
  json::value answer = json::parse(reply.body, error);
  if (!reply.error.empty() || error || !answer.is_object()) return {};
  const json::value* status = answer.as_object().if_contains("Status");
  return status && *status == "success" ? answer.as_object() : json::object();
}

std::string Text(const json::object& from, const char* name) {  // numbers too, as they are signed
  const json::value* value = from.if_contains(name);
  if (!value) return "";
  return value->is_string() ? std::string(value->as_string()) : serialize(*value);
}

// The fields of a request, signed over their values. (A function, because g++ 12 takes no lists inside a routine.)
Web::Fields Sign(Web::Fields fields) {
  std::string values;
  for (auto& [name, value] : fields) values += value;
  fields.push_back({"Signature", CreateMD5(CreateMD5(PlazioIdentity::secret) + values)});
  return fields;
}
Web::Fields FirstStep() {
  return Sign({{"ClientId", clientId},
               {"PlatformInfo", boost::to_lower_copy(Device::Platform())},
               {"VersionCode", Device::package},
               {"SerialNumber", Device::Id()}});
}
Web::Fields SecondStep(const json::object& begun) {
  return Sign({{"ClientId", clientId}, {"InitId", Text(begun, "InitId")}, {"Guid", Text(begun, "Guid")}});
}

}  // namespace

std::string PlazioIdentity::Address(const std::string& path) {
  return QuenvarConfigData::Instance().GetClientText("wepApiURL_VN") + "/server/api/v3/user/" + path;
}

Routine PlazioIdentity::GuestLogin(TavenrixManager::LoginDone callback) {
  const json::object begun = Read(co_await Web::PostForm(Address("SignupAppInit"), FirstStep(), patience));
  json::object confirmed;
  if (!begun.empty()) {
    confirmed = Read(co_await Web::PostForm(Address("SignupAppConfirm"), SecondStep(begun), patience));
  }
  if (confirmed.empty()) {
    Logger::Warning(begun.empty() ? "PlazioGuestLogin failed at SignupAppInit" : "PlazioGuestLogin failed at the end");
    callback({}, {TavenrixError::TokenLoginFailed});
    co_return;
  }
  TavenrixManager::PlazioLoginWithGuestTokenID(Text(confirmed, "AccessToken"), Text(confirmed, "TokenId"), callback);
}

}  // namespace plazio

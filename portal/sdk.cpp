#include "portal/sdk.h"

namespace plazio {

namespace json = boost::json;

void OfferSdk(Hall& hall, const std::string& call, SdkCall answer) {
  hall.OnHttp("POST", "/sdk/" + call, [&hall, call, answer = std::move(answer)](const HttpRequest& request) {
    if (auto fault = hall.faults.Take("sdk", call)) return SdkError(fault->number, fault->text);
    return answer(json::parse(request.body).as_object(), request.address);
  });
}

HttpAnswer SdkReply(json::object reply) {
  reply.emplace("error", nullptr);  // unless it tells of one
  return Json(reply);
}

HttpAnswer SdkError(int code, std::string_view message) {
  return SdkReply({{"error", {{"code", code}, {"message", message}}}});
}

std::string TextIn(const json::object& from, std::string_view name) {
  const json::value* value = from.if_contains(name);
  return value && value->is_string() ? std::string(value->as_string()) : "";
}

std::optional<int64_t> OwnerOf(const Hall& hall, const json::object& request) {
  return hall.accounts.Owner(TextIn(request, "accessToken"), Accounts::Token::Platform);
}

}  // namespace plazio

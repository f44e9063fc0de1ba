#include "portal/sdk.h"

namespace plazio {

namespace json = boost::json;

void RegisterSdkCall(Server& server, const std::string& call, SdkHandler handler) {
  server.AddHttpHandler("POST", "/sdk/" + call,
                        [&server, call, handler = std::move(handler)](const HttpRequest& request) {
                          if (auto fault = server.simulatedFaults.failedSdkCalls.Take(call))
                            return SdkErrorResponse(fault->code, fault->text);
                          return handler(json::parse(request.body).as_object(), request.clientAddress);
                        });
}

HttpResponse SdkResponse(json::object body) {
  body.emplace("error", nullptr);  // keeps an error that the body already has
  return JsonResponse(body);
}

HttpResponse SdkErrorResponse(int code, std::string_view message) {
  return SdkResponse({{"error", {{"code", code}, {"message", message}}}});
}

std::string StringField(const json::object& object, std::string_view name) {
  const json::value* value = object.if_contains(name);
  return value && value->is_string() ? std::string(value->as_string()) : "";
}

std::optional<int64_t> AuthenticateAccessToken(Server& server, const json::object& request) {
  return server.accounts.Authenticate(StringField(request, "accessToken"), Accounts::TokenKind::Login);
}

}  // namespace plazio

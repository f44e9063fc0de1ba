// HTTP calls of the platform's SDK. Request and response are JSON objects. "error" in the response is null on success.
#pragma once
#include <boost/json.hpp>

#include "portal/server.h"

namespace plazio {

// The client has its own names for these codes in platform/tavenrix.h.
struct SdkErrorCode {
  enum {
    UnknownProvider = 3000,
    InvalidCredentials = 3002,  // also if a new user name is taken
    LoginEnded = 3101,
    ItemNotAvailable = 4001,
    NotEnoughZirbel = 4004
  };
};

using SdkHandler = std::function<HttpResponse(const boost::json::object& request, const std::string& clientIp)>;
// Sets the function that handles POST requests to "/sdk/" + `call`. The function also has to authenticate the player.
void RegisterSdkCall(Server& server, const std::string& call, SdkHandler handler);
HttpResponse SdkResponse(boost::json::object body);  // reports success unless `body` has an "error"
HttpResponse SdkErrorResponse(int code, std::string_view message);

std::string StringField(const boost::json::object& object, std::string_view name);  // empty if there is no such string
// Returns the account that the request's accessToken belongs to, or nothing if that login ended. The first use of a new
// token also ends the login that it replaces.
std::optional<int64_t> AuthenticateAccessToken(Server& server, const boost::json::object& request);

}  // namespace plazio

// HTTP calls of the platform's SDK. Request and response are JSON objects; "error" in the response is null on success.
#pragma once
#include <boost/json.hpp>

#include "portal/server.h"

namespace plazio {

constexpr int loginEndedError = 3101;  // an error code of the SDK

// `address` is the client's IP address.
using SdkHandler = std::function<HttpResponse(const boost::json::object& request, const std::string& address)>;
void RegisterSdkCall(Server& server, const std::string& call, SdkHandler handler);
HttpResponse SdkResponse(boost::json::object body);
HttpResponse SdkErrorResponse(int code, std::string_view message);

std::string StringField(const boost::json::object& object, std::string_view name);  // empty if it has no such string
// Returns the account that the request's accessToken belongs to, or nothing if that login has ended.
std::optional<int64_t> AccessTokenAccount(const Server& server, const boost::json::object& request);

}  // namespace plazio

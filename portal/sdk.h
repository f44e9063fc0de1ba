// The calls of the platform's SDK: a JSON object comes in, and one goes out that tells its error, or null.
#pragma once
#include <boost/json.hpp>

#include "portal/server.h"

namespace plazio {

constexpr int loginEndedError = 3101;  // as the SDK knows it

using SdkHandler = std::function<HttpResponse(const boost::json::object& request, const std::string& address)>;
void RegisterSdkCall(Server& server, const std::string& call, SdkHandler answer);
HttpResponse SdkReply(boost::json::object reply);
HttpResponse SdkError(int code, std::string_view message);

std::string TextIn(const boost::json::object& from, std::string_view name);  // empty when there is none
std::optional<int64_t> AccessTokenAccount(const Server& server,
                                          const boost::json::object& request);  // of its access token

}  // namespace plazio

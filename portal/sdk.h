// The calls of the platform's SDK: a JSON object comes in, and one goes out that tells its error, or null.
#pragma once
#include <boost/json.hpp>

#include "portal/hall.h"

namespace plazio {

constexpr int endedLogin = 3101;  // as the SDK knows it

using SdkCall = std::function<HttpAnswer(const boost::json::object& request, const std::string& address)>;
void OfferSdk(Hall& hall, const std::string& call, SdkCall answer);
HttpAnswer SdkReply(boost::json::object reply);
HttpAnswer SdkError(int code, std::string_view message);

std::string TextIn(const boost::json::object& from, std::string_view name);            // empty when there is none
std::optional<int64_t> OwnerOf(const Hall& hall, const boost::json::object& request);  // of its access token

}  // namespace plazio

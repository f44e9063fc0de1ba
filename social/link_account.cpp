#include "social/link_account.h"

#include <boost/json.hpp>

#include "session/identity.h"

namespace plazio {

static constexpr int accountExists = 409;

static const char* PlazioErrorTextKey(int error) {
  switch (error) {
    case accountExists: return "@PopupGuest_UserNameAlreadyExist";
    case 430: return "@PopupGuest_UserNameNull";
    case 431: return "@PopupGuest_UserNameLenght";
    case 432: return "@PopupGuest_UserNameFormat";
    case 433: return "@PopupGuest_UserNameInvalid";
    case 434: return "@PopupGuest_UserNameUpdated";
    case 435: return "@PopupGuest_PasswordNull";
    case 436: return "@PopupGuest_PasswordLenght";
    default: return "@PopupGuest_SyncFail";
  }
}

static const char* FacebookErrorTextKey(int error) {
  switch (error) {
    case accountExists: return "@PopupGuest_FacebookIDAlreadyExist";
    case 400:
    case 404:
    case 461:
    case 462:
    case 500:
    case 501: return "@PopupGuest_FailToConnect";
    default: return "@PopupGuest_SyncFail";
  }
}

WebRequest RequestLink(LinkTarget kind, const std::string& user, const std::string& password) {
  constexpr auto patience = 5s;
  const bool isPlazio = kind == LinkTarget::Plazio;
  const auto form =
      isPlazio ? Web::FormFields{{"UserName", user}, {"Password", password}} : Web::FormFields{{"access_token", user}};
  return Web::PostForm(PlazioIdentity::GetURL(isPlazio ? URL_SyncAccountPlazio : URL_SyncAccountFacebook), form,
                       patience)
      .Header("Authorization", "Bearer " + TavenrixManager::GetAuthProviderAccessToken());
}

LinkResult ParseLinkResponse(LinkTarget kind, const WebResponse& reply) {
  boost::json::error_code unreadable;
  const boost::json::value answer = boost::json::parse(reply.body, unreadable);
  if (!reply.error.empty() || unreadable || !answer.is_object()) return {};
  const auto* status = answer.as_object().if_contains("Status");
  if (status && *status == "success") return {.textKey = "@PopupGuest_LinkSuccess", .isLinked = true};
  const auto* code = answer.as_object().if_contains("ErrorCode");
  const int error = code && code->is_int64() ? static_cast<int>(code->as_int64()) : 0;
  return {.textKey = kind == LinkTarget::Plazio ? PlazioErrorTextKey(error) : FacebookErrorTextKey(error),
          .isAccountTaken = error == accountExists};
}

}  // namespace plazio

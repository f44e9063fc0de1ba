#include "social/link_account.h"

#include <boost/json.hpp>

#include "session/identity.h"

namespace plazio {

static constexpr int accountExistsErrorCode = 409;

static const char* PlazioErrorTextKey(int errorCode) {
  switch (errorCode) {
    case accountExistsErrorCode: return "@PopupGuest_UserNameAlreadyExist";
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

static const char* FacebookErrorTextKey(int errorCode) {
  switch (errorCode) {
    case accountExistsErrorCode: return "@PopupGuest_FacebookIDAlreadyExist";
    case 400:
    case 404:
    case 461:
    case 462:
    case 500:
    case 501: return "@PopupGuest_FailToConnect";
    default: return "@PopupGuest_SyncFail";
  }
}

WebRequest MakeLinkRequest(LinkTarget target, const std::string& userNameOrToken, const std::string& password) {
  constexpr auto timeout = 5s;
  auto page = URL_SyncAccountFacebook;
  Web::FormFields form{{"access_token", userNameOrToken}};
  if (target == LinkTarget::Plazio) {
    page = URL_SyncAccountPlazio;
    form = {{"UserName", userNameOrToken}, {"Password", password}};
  }
  return Web::PostForm(IdentityService::GetURL(page), form, timeout)
      .Header("Authorization", "Bearer " + TavenrixManager::GetAuthProviderAccessToken());
}

LinkResult ParseLinkResponse(LinkTarget target, const WebResponse& response) {
  boost::json::error_code parseError;
  const boost::json::value body = boost::json::parse(response.body, parseError);
  if (!response.transferError.empty() || parseError || !body.is_object()) return {};
  const auto* status = body.as_object().if_contains("Status");
  if (status && *status == "success") return {.textKey = "@PopupGuest_LinkSuccess", .isLinked = true};
  const auto* code = body.as_object().if_contains("ErrorCode");
  const int errorCode = code && code->is_int64() ? static_cast<int>(code->as_int64()) : 0;
  return {.textKey = target == LinkTarget::Plazio ? PlazioErrorTextKey(errorCode) : FacebookErrorTextKey(errorCode),
          .isAccountTaken = errorCode == accountExistsErrorCode};
}

}  // namespace plazio

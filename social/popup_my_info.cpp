#include "social/popup_my_info.h"

#include <fstream>

#include "core/grades.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "lobby/user_info.h"
#include "platform/android.h"
#include "platform/photos.h"
#include "protocol/limits.h"
#include "session/account_popups.h"
#include "session/identity.h"
#include "social/popup_player_info.h"
#include "toolkit/digests.h"
#include "toolkit/indicator.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(PopupMyInfo)
COMPONENT(PopupChangePhoto)

static constexpr int pickSize = 300;  // width and height of a new photo, in pixels
static_assert(pickSize <= maxPhotoSidePixels &&
              pickSize * pickSize * 4 < maxPhotoBytes);  // the PNG may be uncompressed

void PopupMyInfo::OnActive() {
  PopupBase::OnActive();
  auto lobby = LobbyUserInfoUI::Instance();
  SetPopupInfo(lobby ? lobby->profilePhoto.Get() : nullptr, MyInfo::Instance().Comment().raw);
}

void PopupMyInfo::SetPopupInfo(ProfilePhotoComponent* profile, const std::string& message) {
  const MyInfo& me = MyInfo::Instance();
  if (profile) profilePhoto_->CopyProfile(*profile);
  comment_ = message;
  messageInput_->value = message;
  vip_->SetLevel(me.GetCurrentVIP());
  LobbyVIP::SetPhotoFrame(*frame_, me.GetCurrentVIP());
  nickname_->text = me.NIckname().EscapedForMarkup();
  const float level = me.Level(), progress = level - std::floor(level);
  grade_->picture = GetLevelIcon(level);
  level_->text = Format("LV. {0}", WholeLevel(level));
  levelGauge_->value = progress;
  constexpr long maxPercent = 99;  // at 100, the next level begins
  progress_->text = std::to_string(std::min(std::lround(progress * 100), maxPercent)) + "%";
  gold_->text = ToMoneyString(me.GameMoney());
  const auto* record = MyInfo::Instance().GetUserInfo();
  wins_->text = ToCommaString(record ? record->win_count() : 0);
  losses_->text = ToCommaString(record ? record->defeat_count() : 0);
  likes_->text = ToCommaString(record ? record->like_count() : 0);
}

void PopupMyInfo::OnBtnChangePhoto() {
  static const std::vector<std::string> permissions{"android.permission.READ_EXTERNAL_STORAGE",
                                                    "android.permission.WRITE_EXTERNAL_STORAGE",
                                                    "android.permission.CAMERA"};
  if (!Android::current) return OpenChangePhotoPopup();
  Android::current->RequestPermissions(permissions, WhileAlive([this](const std::vector<bool>& isGranted) {
                                         for (size_t i = 0; i < isGranted.size(); ++i)
                                           Logger::Info(permissions[i] + " : " + ToString(isGranted[i]));
                                         // The popup opens in any case. If a permission is missing, the phone refuses
                                         // to open the camera or the library.
                                         OpenChangePhotoPopup();
                                       }));
}

void PopupMyInfo::OpenChangePhotoPopup() {
  if (auto* popup = PopupUtil::ShowPopup<PopupChangePhoto>()) {
    popup->RegisterCallback(WhileAlive([this](const Image& photo) { ChangePhoto(photo); }));
  }
}

// Returns the central square of the photo in the size for the server. Without the crop, faces would look squeezed.
static Image CropAndScale(const Image& photo) {
  const int width = photo.Width(), height = photo.Height(), side = std::min(width, height);
  return photo.Crop((width - side) / 2, (height - side) / 2, side, side).Scaled(pickSize, pickSize);
}

void PopupMyInfo::ChangePhoto(const Image& photo) {
  if (!photo) return;
  changePhoto_ = CropAndScale(photo);
  profilePhoto_->SetTexturePhoto(changePhoto_);
}

void PopupMyInfo::OnBtnUpdateProfile() { OpenAccountEditWebPage(); }

void PopupMyInfo::OnBtnSave() {
  auto lobby = LobbySceneManager::Instance();
  if (lobby && messageInput_->value != comment_) lobby->ReqCommentUpdate(messageInput_->value);
  // PopupPlayerInfo may be open below this popup, and still shows the old message.
  if (auto* profile = PopupUtil::FindPopup<PopupPlayerInfo>()) profile->Refresh();
  if (changePhoto_) {
    Start(UploadPhotoThenHide());
  } else {
    Hide();
  }
}

// ---- the new photo ---------------------------------------------------------------------------------
static std::vector<FormPart> UploadForm(const Image& photo) {
  const std::string playerId = MyInfo::Instance().PlazioID(), clientId = "korvex";
  return {
      {"UserID", playerId},
      {"TokenID", TavenrixManager::GetAuthProviderAccessToken()},
      {"ClientID", clientId},
      {"Signature", CreateSHA1String(clientId + *IdentityService::requestSigningSecret + playerId)},
      {.name = "PhotoAvatar", .value = photo.EncodePng(), .fileName = playerId + ".png", .contentType = "image/png"}};
}

struct ChangePhotoResultJson {  // response to the upload
  std::string Status;           // "success", or something else after an error
  int ErrorCode = 0;            // only logged
  std::string ErrorMessage;
  std::string PhotoUploadUrl;  // address of the uploaded photo
};
BOOST_DESCRIBE_STRUCT(ChangePhotoResultJson, (), (Status, ErrorCode, ErrorMessage, PhotoUploadUrl))

static ChangePhotoResultJson ParseUploadResponse(const WebResponse& response) {
  auto failure = [](const std::string& message) {
    return ChangePhotoResultJson{.Status = "", .ErrorCode = -1, .ErrorMessage = message, .PhotoUploadUrl = ""};
  };
  if (!response.transferError.empty()) return failure(response.transferError);
  try {
    ChangePhotoResultJson result;
    ReadJson(boost::json::parse(response.body), result);
    return result;
  } catch (const std::exception&) {  // not logged: the response may contain the player's token
    return failure("unreadable");
  }
}

Routine PopupMyInfo::UploadPhotoThenHide() {
  constexpr auto timeout = 60s;
  BusyIndicator busy;
  busy.Begin();
  const WebResponse response =
      co_await Web::PostMultipartForm(IdentityService::GetURL(URL_ChangeAvatar), UploadForm(changePhoto_), timeout)
          .Header("Authorization", "Bearer " + TavenrixManager::GetAuthProviderAccessToken());
  const ChangePhotoResultJson result = ParseUploadResponse(response);
  const bool isUploaded = result.Status == "success";
  if (!isUploaded) {
    Logger::Error(Format("UploadPhoto Fail / Status = {0} / ErrorCode = {1} / ErrorMessage = {2}", result.Status,
                         result.ErrorCode, result.ErrorMessage));
  } else {
    Stage::current->ForEach<ProfilePhotoComponent>(
        [this](ProfilePhotoComponent& photo) {
          if (photo.IsSignedInPlayer()) photo.SetTexturePhoto(changePhoto_);
        },
        /*includeInactive=*/true);
    if (const std::string& url = result.PhotoUploadUrl; !url.empty()) {  // for photos that are shown later
      WebImageLoader::Instance()->AddToMemoryCache(url, changePhoto_, /*shownBy=*/nullptr);
      MyInfo::Instance().SetPhotoUrlLocally(url);
    }
    if (auto* profile = PopupUtil::FindPopup<PopupPlayerInfo>()) profile->Refresh(changePhoto_);
  }
  PopupUtil::ShowAlert(Translate(isUploaded ? "@PopupChangePhoto_UploadSuccess" : "@PopupChangePhoto_UploadFail"));
  Hide();
}

// ---- camera and library ----------------------------------------------------------------------------
// Returns an empty image if the file is missing, is not an image, or is larger than 10 MB.
static Image LoadImageFile(const std::string& path) {
  constexpr std::streamsize maxBytes = 10 << 20;
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file || file.tellg() > maxBytes) return {};
  std::string bytes(static_cast<size_t>(file.tellg()), '\0');
  file.seekg(0);
  file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  return Image::Decode(bytes);
}

void PopupChangePhoto::OnBtnCamera() {
  if (!Photos::current) return;
  auto onPictureTaken = WhileAlive([this](const std::string& path) {
    if (!path.empty()) NativeFileCallback(path);
  });
  Photos::current->TakePicture(pickSize, onPictureTaken);
}

void PopupChangePhoto::OnBtnPhotoLibrary() {
  if (!Photos::current) return;
  Photos::current->PickImage("Select a PNG image", "image/png", pickSize,
                             WhileAlive([this](const std::string& path) { NativeFileCallback(path); }));
}

void PopupChangePhoto::NativeFileCallback(const std::string& path) {
  if (!path.empty()) {
    const Image picked = LoadImageFile(path);
    if (!picked) return PopupUtil::ShowAlert(Translate("@PopupChangePhoto_UploadFail"));
    imageUpload_ = CropAndScale(picked);
  }
  if (photoCallback_) photoCallback_(imageUpload_);  // without a new choice, the last photo again
}

void PopupChangePhoto::OnPhotoComplete(const std::string& filePath) {
  const Image photo = LoadImageFile(filePath);
  if (photo && photoCallback_) photoCallback_(photo);
  Hide();
}

}  // namespace plazio

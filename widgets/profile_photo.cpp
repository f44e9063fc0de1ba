#include "widgets/profile_photo.h"

#include <boost/algorithm/string/replace.hpp>

#include "toolkit/downloads.h"
#include "toolkit/logger.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(ProfilePhotoComponent)

// Returns the position of the first double slash after that of "http://" or "https://".
static size_t FindExtraDoubleSlash(std::string_view url) {
  constexpr size_t lengthOfHttp = 7;  // also skips the double slash of "https://", which begins at position 6
  return url.find("//", lengthOfHttp);
}

std::string RepairPhotoUrl(std::string url) {
  const size_t doubleSlash = FindExtraDoubleSlash(url);
  if (doubleSlash == url.npos) return url;  // only servers that send a double slash need https
  url.erase(doubleSlash, 1);
  boost::replace_all(url, "http://", "https://");
  return url;
}

bool IsVaildURL(std::string_view url) {
  return (url.starts_with("http://") || url.starts_with("https://")) && FindExtraDoubleSlash(url) == url.npos;
}

// For an invalid avatarID, logs an error and returns the picture of a man.
static std::string AvatarPicture(int avatarID) {
  if (avatarID < 0 || avatarID > 2) Logger::Error("AvatarID Error / AvatarID = " + std::to_string(avatarID));
  if (avatarID == 0) return "avatar-unknown";
  return avatarID == 2 ? "avatar-woman" : "avatar-man";
}

void ProfilePhotoComponent::SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo) {
  const bool wasSignedInPlayer = std::exchange(isSignedInPlayer_, photoInfo && photoInfo->isSignedInPlayer);
  if (!photoInfo) return ShowUnknownImage();
  // isSignedInPlayer has to be compared separately, because ProfilePhotoInfo's operator== ignores it.
  if (photoInfo == info_ && isSignedInPlayer_ == wasSignedInPlayer) return;
  info_ = photoInfo;
  object.SetActive(true);
  Refresh();
}

void ProfilePhotoComponent::Refresh() {
  if (!info_) return;
  if (!MyInfo::Instance().IsDownloadPhoto() || info_->photoURL.empty())
    return ReplacePictureAndIgnoreDownload({}, AvatarPicture(info_->avatarID));
  const std::string url = RepairPhotoUrl(info_->photoURL);
  // Shows the photo from memory, if there is one, until the new download replaces it.
  if (const Image* cached = WebImageLoader::Instance()->FindImage(url)) {
    ReplacePictureAndIgnoreDownload(*cached, "");
  } else {
    ReplacePictureAndIgnoreDownload({}, "avatar-unknown");
  }
  if (!IsVaildURL(url)) return Logger::Error("Invalid image url = " + url);
  pendingPhotoUrl_ = url;
  const int stopCount = Downloads::stopCount;
  constexpr bool alwaysRefresh = true, saveFile = false;
  ImageLoader::Instance()->LoadImage(url, alwaysRefresh, saveFile, *this, [this, url, stopCount](const Image& image) {
    if (image) WebImageLoader::Instance()->AddToMemoryCache(url, image, /*shownBy=*/object.Get<Photo>());
    if (url != pendingPhotoUrl_) return;  // this photo is no longer needed
    // Other code, such as a list that shows its next page, cancelled all downloads. So this download has to start
    // again.
    if (!image && stopCount != Downloads::stopCount) return Refresh();
    DownloadComplete(image);
  });
}

void ProfilePhotoComponent::DownloadComplete(const Image& image) {
  if (!image) {
    pendingPhotoUrl_.clear();
    return Reset();  // keeps the visible picture, but lets the next SetInfo try the download again
  }
  ReplacePictureAndIgnoreDownload(image, "");
  if (downloadCallback_) downloadCallback_(image);
}

void ProfilePhotoComponent::CopyProfile(ProfilePhotoComponent& profile) {
  info_ = profile.info_;
  isSignedInPlayer_ = profile.isSignedInPlayer_;
  const Photo& from = *profile.object.Get<Photo>();
  ReplacePictureAndIgnoreDownload(from.image, from.picture);
  if (!profile.pendingPhotoUrl_.empty()) Refresh();  // shares the running download
}

void ProfilePhotoComponent::SetAvatarImage(int avatarID) {
  object.SetActive(true);
  ReplacePictureAndIgnoreDownload({}, AvatarPicture(avatarID));
}

void ProfilePhotoComponent::SetTexturePhoto(const Image& image) { ReplacePictureAndIgnoreDownload(image, ""); }

void ProfilePhotoComponent::ReplacePictureAndIgnoreDownload(const Image& image, const std::string& pictureIfNoImage) {
  pendingPhotoUrl_.clear();
  Photo& photo = *object.Get<Photo>();
  photo.image = image;
  photo.picture = pictureIfNoImage;
}

}  // namespace plazio

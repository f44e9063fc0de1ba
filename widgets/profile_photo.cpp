#include "widgets/profile_photo.h"

#include <boost/algorithm/string/replace.hpp>

#include "toolkit/downloads.h"
#include "toolkit/logger.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(ProfilePhotoComponent)

static constexpr size_t schemeLength = 7;  // length of "http://"

std::string FixUrl(std::string url) {
  const size_t doubled = url.find("//", schemeLength);
  if (doubled == url.npos) return url;
  url.erase(doubled, 1);
  boost::replace_all(url, "http://", "https://");
  return url;
}

bool IsVaildURL(std::string_view url) {
  return (url.starts_with("http://") || url.starts_with("https://")) && url.find("//", schemeLength) == url.npos;
}

static std::string AvatarPicture(int avatarID) {
  if (avatarID < 0 || avatarID > 2) Logger::Error("AvatarID Error / AvatarID = " + std::to_string(avatarID));
  return avatarID == 0 ? "avatar-unknown" : avatarID == 2 ? "avatar-woman" : "avatar-man";
}

void ProfilePhotoComponent::SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo) {
  const bool wasOwn = std::exchange(isSignedInPlayer_, photoInfo && photoInfo->isSignedInPlayer);
  if (!photoInfo) return ShowUnknownImage();
  if (photoInfo == info_ && isSignedInPlayer_ == wasOwn) return;
  info_ = photoInfo;
  object.SetActive(true);
  Refresh();
}

void ProfilePhotoComponent::Refresh() {
  if (!info_) return;
  if (!MyInfo::Instance().IsDownloadPhoto() || info_->photoURL.empty())
    return ShowImage({}, AvatarPicture(info_->avatarID));
  const std::string url = FixUrl(info_->photoURL);
  const Image* kept = WebImageLoader::Instance()->FindImage(url);  // shown at once, until the new download replaces it
  kept ? ShowImage(Image(*kept), "") : ShowImage({}, AvatarPicture(0));
  if (!IsVaildURL(url)) return Logger::Error("Invalid image url = " + url);
  loadingUrl_ = url;
  const int stops = Downloads::stopCount;
  ImageLoader::Instance()->LoadImage(url, true, false, *this, [this, url, stops](const Image& image) {
    if (image) WebImageLoader::Instance()->AddToCache(url, image, object.Get<Photo>());
    if (url != loadingUrl_) return;  // another player is shown now
    // A list has cancelled all downloads to show its next page.
    if (!image && stops != Downloads::stopCount) return Refresh();
    DownloadComplete(image);
  });
}

void ProfilePhotoComponent::DownloadComplete(const Image& image) {
  if (!image) {  // a photo from memory stays visible; the next SetInfo tries again
    loadingUrl_.clear();
    return Reset();
  }
  ShowImage(image, "");
  if (downloadCallback_) downloadCallback_(image);
}

void ProfilePhotoComponent::CopyProfile(ProfilePhotoComponent& profile) {
  info_ = profile.info_;
  isSignedInPlayer_ = profile.isSignedInPlayer_;
  const Photo& from = *profile.object.Get<Photo>();
  ShowImage(from.image, from.picture);
  if (!profile.loadingUrl_.empty()) Refresh();  // shares the running download
}

void ProfilePhotoComponent::ShowUnknownImage() { SetAvatarImage(0); }

void ProfilePhotoComponent::SetAvatarImage(int avatarID) {
  object.SetActive(true);
  ShowImage({}, AvatarPicture(avatarID));
}

void ProfilePhotoComponent::SetTexturePhoto(const Image& image) { ShowImage(image, ""); }

void ProfilePhotoComponent::ShowImage(const Image& image, const std::string& picture) {
  loadingUrl_.clear();
  Photo& photo = *object.Get<Photo>();
  photo.image = image;
  photo.picture = picture;
}

}  // namespace plazio

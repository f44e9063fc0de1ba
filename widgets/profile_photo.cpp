#include "widgets/profile_photo.h"

#include <boost/algorithm/string/replace.hpp>

#include "toolkit/downloads.h"
#include "toolkit/logger.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(ProfilePhotoComponent)

static constexpr size_t behindScheme = 7;  // of "http://"

std::string FixUrl(std::string url) {
  const size_t doubled = url.find("//", behindScheme);
  if (doubled == url.npos) return url;
  url.erase(doubled, 1);
  boost::replace_all(url, "http://", "https://");
  return url;
}

bool IsVaildURL(std::string_view url) {
  return (url.starts_with("http://") || url.starts_with("https://")) && url.find("//", behindScheme) == url.npos;
}

static std::string AvatarPicture(int avatarID) {
  if (avatarID < 0 || avatarID > 2) Logger::Error("AvatarID Error / AvatarID = " + std::to_string(avatarID));
  return avatarID == 0 ? "avatar-unknown" : avatarID == 2 ? "avatar-woman" : "avatar-man";
}

void ProfilePhotoComponent::SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo) {
  const bool wasOwn = std::exchange(isOwn_, photoInfo && photoInfo->isOwn);
  if (!photoInfo) return ShowUnknownImage();
  if (photoInfo == info_ && isOwn_ == wasOwn) return;
  info_ = photoInfo;
  object.SetActive(true);
  Refresh();
}

void ProfilePhotoComponent::Refresh() {
  if (!info_) return;
  if (!MyInfo::Instance().IsDownloadPhoto() || info_->photoURL.empty()) return Draw({}, AvatarPicture(info_->avatarID));
  const std::string url = FixUrl(info_->photoURL);
  const Image* kept = WebImageLoader::Instance()->Find(url);  // it shows at once, and a fresh one replaces it
  kept ? Draw(Image(*kept), "") : Draw({}, AvatarPicture(0));
  if (!IsVaildURL(url)) return Logger::Error("Invalid image url = " + url);
  loading_ = url;
  const int stops = Downloads::stops;
  ImageLoader::Instance()->LoadImage(url, true, false, *this, [this, url, stops](const Image& image) {
    if (image) WebImageLoader::Instance()->Keep(url, image, object.Get<Photo>());
    if (url != loading_) return;                                // another player is shown by now
    if (!image && stops != Downloads::stops) return Refresh();  // a list elsewhere has turned its page
    DownloadComplete(image);
  });
}

void ProfilePhotoComponent::DownloadComplete(const Image& image) {
  if (!image) {  // one that was kept stays; it is tried again the next time
    loading_.clear();
    return Reset();
  }
  Draw(image, "");
  if (downloadCallback_) downloadCallback_(image);
}

void ProfilePhotoComponent::CopyProfile(ProfilePhotoComponent& profile) {
  info_ = profile.info_;
  isOwn_ = profile.isOwn_;
  const Photo& from = *profile.object.Get<Photo>();
  Draw(from.image, from.picture);
  if (!profile.loading_.empty()) Refresh();  // joins that download
}

void ProfilePhotoComponent::ShowUnknownImage() { SetAvatarImage(0); }

void ProfilePhotoComponent::SetAvatarImage(int avatarID) {
  object.SetActive(true);
  Draw({}, AvatarPicture(avatarID));
}

void ProfilePhotoComponent::SetTexturePhoto(const Image& image) { Draw(image, ""); }

void ProfilePhotoComponent::Draw(const Image& image, const std::string& picture) {
  loading_.clear();
  Photo& photo = *object.Get<Photo>();
  photo.image = image;
  photo.picture = picture;
}

}  // namespace plazio

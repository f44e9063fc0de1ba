// A player's picture: the photo if photos are downloaded, otherwise the built-in man or woman.
//
//   <UIRoundTexture.ProfilePhotoComponent name="photo" size="60 60" round="30"/>
#pragma once
#include "core/my_info.h"
#include "engine/engine.h"

namespace plazio {

class ProfilePhotoComponent : public Component {  // for the object of a Photo
 public:
  using Callback = std::function<void(const Image&)>;

  // Shows this player's picture, or the unknown player without photoInfo. Activates the object. Does nothing if
  // photoInfo equals GetInfo().
  void SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo);
  void Refresh();                  // downloads the photo again
  void Reset() { info_.reset(); }  // keeps the picture, but the next SetInfo always updates it
  const std::optional<ProfilePhotoInfo>& GetInfo() const { return info_; }
  // Returns whether this is the picture of the signed-in player, whether or not the photo could be downloaded.
  bool IsSignedInPlayer() const { return isSignedInPlayer_; }
  void CopyProfile(ProfilePhotoComponent& profile);  // also shows a photo that `profile` is still waiting for
  // Called with each photo that has been downloaded.
  void RegisterCallback(Callback callback) { downloadCallback_ = std::move(callback); }
  void ShowUnknownImage();
  void SetAvatarImage(int avatarID);         // 0: unknown player, 1: man, 2: woman
  void SetTexturePhoto(const Image& image);  // shows this image, and ignores a photo that is still being downloaded

 private:
  void DownloadComplete(const Image& image);  // the image is empty if the download has failed
  // Also ignores a photo that is still being downloaded.
  void ShowImage(const Image& image, const std::string& pictureIfNoImage);
  std::optional<ProfilePhotoInfo> info_;
  bool isSignedInPlayer_ = false;
  std::string loadingUrl_;     // URL of the photo that is being downloaded
  Callback downloadCallback_;  // called after each successful download
  FIELDS(ProfilePhotoComponent, Component)
};

// Corrects URLs of some photo servers. Replaces a double slash after the host by a single one. Only then, also replaces
// http by https.
std::string CorrectPhotoUrl(std::string url);
// Returns whether the URL begins with http:// or https:// and has no other double slash.
bool IsVaildURL(std::string_view url);

}  // namespace plazio

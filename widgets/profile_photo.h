// Shows a player's photo. If the player has none, or MyInfo::IsDownloadPhoto returns false, shows a built-in picture of
// a man or a woman instead.
//
//   <UIRoundTexture.ProfilePhotoComponent name="photo" size="60 60" round="30"/>
#pragma once
#include "core/my_info.h"
#include "engine/engine.h"

namespace plazio {

class ProfilePhotoComponent : public Component {  // for the object of a Photo
 public:
  using Callback = std::function<void(const Image&)>;

  // Shows the picture of the player with this photoInfo, and activates the object. Does nothing if photoInfo equals
  // GetInfo(). If photoInfo is empty, shows the picture of an unknown player.
  void SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo);
  void Refresh();                  // downloads the photo again; does nothing if GetInfo() is empty
  void Reset() { info_.reset(); }  // keeps the picture, but the next SetInfo always updates it
  // Empty after Reset or a failed download. SetInfo without photoInfo does not change it.
  const std::optional<ProfilePhotoInfo>& GetInfo() const { return info_; }
  // Returns whether this is the picture of the signed-in player. A failed download does not change that.
  bool IsSignedInPlayer() const { return isSignedInPlayer_; }
  // Shows the same player and picture as `profile`. Also shows the photo that `profile` is still waiting for.
  void CopyProfile(ProfilePhotoComponent& profile);
  // `callback` gets each photo that this component downloads. It replaces the previous callback.
  void RegisterCallback(Callback callback) { downloadCallback_ = std::move(callback); }
  // Shows a built-in picture and activates the object. Ignores a photo that is still being downloaded.
  void SetAvatarImage(int avatarID);  // 0: unknown player, 1: man, 2: woman
  void ShowUnknownImage() { SetAvatarImage(0); }

  void SetTexturePhoto(const Image& image);  // shows this image, and ignores a photo that is still being downloaded

 private:
  void DownloadComplete(const Image& image);  // the image is empty if the download has failed
  // Does not activate the object.
  void ShowAndIgnoreDownload(const Image& image, const std::string& pictureIfNoImage);

  std::optional<ProfilePhotoInfo> info_;  // see GetInfo
  bool isSignedInPlayer_ = false;
  std::string loadingUrl_;     // URL of the photo that will be shown when it is downloaded; empty if there is none
  Callback downloadCallback_;  // called after each successful download
  FIELDS(ProfilePhotoComponent, Component)
};

// Corrects the URLs of some photo servers. If there is a double slash after the host, removes one of the two slashes
// and replaces http by https. Returns any other URL unchanged.
std::string FixUrlWithDoubleSlash(std::string url);
// Returns whether the URL begins with http:// or https:// and has no other double slash.
bool IsVaildURL(std::string_view url);

}  // namespace plazio

// Shows a player's photo. If the player has none, or MyInfo::IsDownloadPhoto returns false, shows a built-in picture of
// a man or a woman instead.
//
//   <UIRoundTexture.ProfilePhotoComponent name="photo" size="60 60" round="30"/>
#pragma once
#include "core/my_info.h"
#include "engine/engine.h"

namespace plazio {

class ProfilePhotoComponent : public Component {  // needs a Photo on the same object
 public:
  using Callback = std::function<void(const Image&)>;

  // Activates the object and shows the photo. If photoInfo is empty, shows the picture of an unknown player. Does
  // nothing if photoInfo equals GetInfo(), even if another picture is visible now. In this case, call Reset first.
  void SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo);
  void Refresh();                  // downloads the photo again; does nothing if GetInfo() is empty
  void Reset() { info_.reset(); }  // keeps the picture, but the next SetInfo always updates it
  // Empty after Reset or a failed download. SetInfo without photoInfo does not change it.
  const std::optional<ProfilePhotoInfo>& GetInfo() const { return info_; }
  // Returns whether this is the picture of the signed-in player, also after a failed download.
  bool IsSignedInPlayer() const { return isSignedInPlayer_; }
  // Shows the same player and picture as `profile`. Also shows the photo that `profile` is still waiting for.
  void CopyProfile(ProfilePhotoComponent& profile);
  // Unused. `callback` replaces the previous one, and gets each photo that this component downloads.
  void RegisterCallback(Callback callback) { downloadCallback_ = std::move(callback); }
  // Shows a built-in picture and activates the object. Ignores a photo that is still being downloaded. `avatarID` is 1
  // for a man, 2 for a woman, and 0 for an unknown player.
  void SetAvatarImage(int avatarID);
  void ShowUnknownImage() { SetAvatarImage(0); }  // for an unknown player, not for one without a photo

  void SetTexturePhoto(const Image& image);  // shows the image; a photo that is still being downloaded is ignored

 private:
  void DownloadComplete(const Image& image);  // the image is empty if the download failed
  // Ignores a photo that is still being downloaded. Does not activate the object.
  void ReplacePictureAndIgnoreDownload(const Image& image, const std::string& pictureIfNoImage);

  std::optional<ProfilePhotoInfo> info_;
  bool isSignedInPlayer_ = false;
  std::string pendingPhotoUrl_;  // URL of the photo that will appear after its download; empty if there is none
  Callback downloadCallback_;    // not called if the download failed
  FIELDS(ProfilePhotoComponent, Component)
};

// Some photo servers send URLs with a double slash after the host. Removes one slash and replaces http by https.
// Returns any other URL unchanged.
std::string RepairPhotoUrl(std::string url);
// Returns whether the URL begins with http:// or https:// and has no other double slash.
bool IsVaildURL(std::string_view url);

}  // namespace plazio

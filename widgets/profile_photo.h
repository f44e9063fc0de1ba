// A player's picture: his photo where players' photos are loaded, or the built-in man or woman.
//
//   <UIRoundTexture.ProfilePhotoComponent name="photo" size="60 60" round="30"/>
#pragma once
#include "core/my_info.h"
#include "engine/engine.h"

namespace plazio {

class ProfilePhotoComponent : public Component {  // stands beside a Photo
 public:
  using Callback = std::function<void(const Image&)>;

  void SetInfo(const std::optional<ProfilePhotoInfo>& photoInfo);  // the same one again changes nothing
  void Refresh();                                                  // loads the photo again
  void Reset() { info_.reset(); }                                  // the next SetInfo holds, whatever it brings
  const std::optional<ProfilePhotoInfo>& GetInfo() const { return info_; }
  bool IsOwn() const { return isOwn_; }              // the signed-in player's, also if his photo could not be loaded
  void CopyProfile(ProfilePhotoComponent& profile);  // also the photo that is still on its way there
  void RegisterCallback(Callback callback) { downloadCallback_ = std::move(callback); }  // for each photo that arrives
  void ShowUnknownImage();
  void SetAvatarImage(int avatarID);
  void SetTexturePhoto(const Image& image);  // this one, in place of a photo that may be on its way

 private:
  void DownloadComplete(const Image& image);
  void ShowImage(const Image& image, const std::string& picture);  // nothing is awaited any more
  std::optional<ProfilePhotoInfo> info_;
  bool isOwn_ = false;
  std::string loadingUrl_;  // the address of the photo that is awaited
  Callback downloadCallback_;
  FIELDS(ProfilePhotoComponent, Component)
};

// What some photo servers get wrong: a doubled slash behind the host becomes one, and such an address goes to https.
std::string FixUrl(std::string url);
bool IsVaildURL(std::string_view url);

}  // namespace plazio

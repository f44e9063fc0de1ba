// A player's picture at their seat. A tap opens the player's info. Needs a ProfilePhotoComponent and a Button on the
// same object.
#pragma once
#include "session/web_api.h"
#include "widgets/profile_photo.h"

namespace plazio {

class PlayerCanvasUI;

class RoomAvatar : public Component {
 public:
  using DetailsHandler = std::function<void(const UserDetailInfo&)>;
  // Opens the popup with a player's info. When the player's details arrive, the caller passes them to the returned
  // function, which adds them to the popup. The popup's module sets this hook.
  static inline Hook<DetailsHandler(PlayerCanvasUI& player)> openPlayerInfo;

  void SetAvatarInfo(int sex, const std::string& photoPath);
  void SetAlpha(float alpha) { object.Get<Photo>()->alpha = alpha; }
  void OnBtn();  // opens the player's info, and requests their details
  void OnActive() override;

 private:
  bool isRequesting_ = false;
  FIELDS(RoomAvatar, Component)
};

}  // namespace plazio

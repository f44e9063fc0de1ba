// A seat's picture. A tap on it tells about the player.
#pragma once
#include "session/web_api.h"
#include "widgets/profile_photo.h"

namespace plazio {

class PlayerCanvasUI;

class RoomAvatar : public Component {  // stands beside a ProfilePhotoComponent and a Button
 public:
  // Filled by the popup about players: opens it, and returns what shows the details once they are known.
  using ShowDetails = std::function<void(const UserDetailInfo&)>;
  static inline Hook<ShowDetails(PlayerCanvasUI& player)> showPlayerInfo;

  void SetAvatarInfo(int sex, const std::string& photoPath);
  void SetAlpha(float alpha) { object.Get<Photo>()->alpha = alpha; }
  void OnBtn();
  void OnActive() override;

 private:
  bool isRequesting_ = false;
  FIELDS(RoomAvatar, Component)
};

}  // namespace plazio

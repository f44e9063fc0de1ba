#include "table/room_avatar.h"

#include "table/player_canvas_ui.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RoomAvatar)

void RoomAvatar::OnActive() { ListenUntilInactive(object.Get<Button>()->clicked, &RoomAvatar::OnBtn); }

void RoomAvatar::SetAvatarInfo(int sex, const std::string& photoPath) {
  object.Get<ProfilePhotoComponent>()->SetInfo(ProfilePhotoInfo{sex, photoPath});
}

void RoomAvatar::OnBtn() {
  if (isRequesting_ || !openPlayerInfo) return;
  isRequesting_ = true;
  PlayerCanvasUI& seat = *object.GetInSelfOrAncestors<PlayerCanvasUI>();
  DetailsHandler showDetails = openPlayerInfo(seat);
  WebAPIManager::Instance()->GetUserDetailInfo(seat.player.plazioId, seat.player.nickname.raw,
                                               WhileAlive([this, showDetails](const UserDetailInfo* details) {
                                                 isRequesting_ = false;
                                                 if (details) return showDetails(*details);
                                                 Logger::Error("RoomAvatar -> RcvUserDetailInfo Failed");
                                               }));
}

}  // namespace plazio

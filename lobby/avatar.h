// A player's picture, cut to a disc.
#pragma once
#include "core/my_info.h"
#include "engine/engine.h"

namespace plazio {

class LobbyAvatar : public Photo {
 public:
  void SetInfo(const ProfilePhotoInfo& info);  // the built-in picture for the player's sex

 protected:
  void Fill(std::vector<Corner>& corners, Colour colour) override;
  FIELDS(LobbyAvatar, Photo)
};

}  // namespace plazio

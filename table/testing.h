// For tests: a player, and a seat that shows all of him.
#pragma once
#include "table/player_ui.h"

namespace plazio {

inline PlayerUI::Data ThuHa(int seat) {
  PlayerUI::Data player;
  player.seatIndex = seat;
  player.nickname = "Thu Hà";
  player.state = PlayerState::WAITER;
  return player;
}

inline void AddTestSeat(Templates& templates) {
  templates.Add("TestSeat", R"(
    <PlayerUI>
      <cardSpaceList/>
      <Object name="group">
        <UIRoundTexture.ProfilePhotoComponent.RoomAvatar name="avatar" size="88 88"/>
        <Sprite name="timerGauge" picture="turn-arc" fill="Round"/>
        <Sprite name="bossMark" picture="badge-first"/> <Sprite name="hostMark" picture="badge-host"/>
        <Sprite name="exitReserve" picture="i-clock"/> <Sprite name="waiting" picture="badge-pass"/>
        <Label name="nickname" at="0 -60"/> <Label name="gold" at="0 -80"/>
      </Object>
    </PlayerUI>)");
}

}  // namespace plazio

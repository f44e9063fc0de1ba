// A seat: who sits there, what he owns, how long he may still think, and what a hand has brought him.
#pragma once
#include "core/game_ids.h"
#include "table/cards.h"
#include "table/talk.h"
#include "widgets/profile_photo.h"

namespace plazio {

class PlayerUI : public Component {
 public:
  struct Data {
    int seatIndex = -1;
    std::string userId, plazioId, nickname, photoPath;
    float level = 0;
    PlayerState state = PlayerState::NONE;
    int64_t gameMoney = 0;
    int sex = 0;
    bool isExitReserve = false, isDisconnect = false;
    std::vector<CardData> handCards;
  };

  int clientIndex = 0;   // where it is on the screen: 0 is the player's own, the others follow against the clock
  int serverIndex = -1;  // -1: free
  Data player;

  bool IsUser() const { return clientIndex == 0; }
  bool IsPlaying() const { return player.state == PlayerState::PLAYER; }
  virtual void SitDown(const Data& data);
  virtual void Reset();  // it is free
  void SetGameMoney(int64_t money);
  void ShowDisconnect(bool isShow);
  void ShowExitReserve(bool isShow) { exitReserve_->object.SetActive(isShow); }
  void ShowHost(bool isShow) { hostMark_->object.SetActive(isShow); }
  void ShowWait(bool isShow) { waiting_->object.SetActive(isShow); }
  void ShowMoney(int64_t change);  // won or lost; its figures hop one after the other
  void HideMoney();
  SeatTalk& Talk() const { return *talk_; }

  // The gauge runs empty; the last five seconds tick. flowTime: seconds that are gone already.
  void StartTimer(float maxTime, float flowTime, std::function<void()> endCallback = {});
  void StopTimer();

  void OnCreated() override;

 private:
  Routine RunTimer(float maxTime, float flowTime, std::function<void()> endCallback);
  Running timer_;
  Ref<Object> group_, money_;  // all that shows a player; where his figures stand
  Ref<Label> nickname_, gold_;
  Ref<SeatTalk> talk_;
  Ref<ProfilePhotoComponent> photo_;
  Ref<Sprite> timerGauge_, hostMark_;
  Ref<Widget> exitReserve_, waiting_;
  FIELDS(PlayerUI, Component, clientIndex, talk_, group_, money_, nickname_, gold_, photo_, timerGauge_, hostMark_,
         exitReserve_, waiting_)
};

}  // namespace plazio

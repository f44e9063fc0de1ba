// Parts of the Tien len table: its top, the start button, and bombs.
#pragma once
#include "engine/widgets/particles.h"
#include "table/input_manager.h"
#include "table/table_ui_manager.h"
#include "widgets/picture_animations.h"

namespace plazio {

// The top of the table: the room's name, the stake, and buttons.
class TienlenTableUIManager : public TableUIManager {
 public:
  void SetSeedMoney(int64_t money) override;
  FIELDS(TienlenTableUIManager, TableUIManager)
};

// The start button, and the buttons and panels for chat and emoticons.
class TienlenInputManager : public InputManager {
 public:
  void OnBtnGameStart() override;
  virtual void ShowStartButtonEffect(bool isShow);  // particles and a sound, after the button was pressed
  // Plays no sound if this function was called in the last 3 seconds. So a player who presses the start button doesn't
  // hear the sound again when the leader pick begins.
  void PlayStartSound();

 private:
  double startSoundMutedUntil_ = 0;  // in GameTime()
  Ref<Particles> gameStartBtnEffect_;
  FIELDS(TienlenInputManager, InputManager, gameStartBtnEffect_)
};

// A bomb with its price, `multiple`, in stakes.
class TienlenBomb : public UIAnimationSprite {
 public:
  void Show(int multiple);                                                // without the animation
  void ShowAnimation(int multiple, std::function<void()> callback = {});  // calls `callback` when the animation ends
  void Hide() override;

 private:
  Ref<Label> lbMultiple_;
  FIELDS(TienlenBomb, UIAnimationSprite, lbMultiple_)
};

// An animated face at the seat of a player who played a bomb.
class TienlenBombSender : public Component {
 public:
  void ShowAnimation();  // the face disappears by itself after 5 seconds
  void Hide();

 private:
  Routine Play();
  // Names of the pictures.
  std::vector<std::string> indexList_{"ani_smile_01", "ani_smile_02", "ani_smile_01", "ani_smile_02",
                                      "ani_smile_01", "ani_smile_02", "ani_smile_01", "ani_smile_02"};
  Ref<Sprite> sprite_;
  FIELDS(TienlenBombSender, Component, indexList_, sprite_)
};

}  // namespace plazio

#include "table/feelings.h"

#include "core/sound_manager.h"
#include "core/times.h"

namespace plazio {

namespace {
// How an emoticon is animated after its flight.
struct FeelData {
  const char* loopStartSound;
  int frames;
  Seconds frameTime;
  int loops = 1;
  Vec2 offset = {};  // from the centre of the target's avatar
};
// Begins with emoticon 1.
constexpr FeelData feelDataList[] = {
    {.loopStartSound = "emo_Heart", .frames = 7, .frameTime = 0.07s},
    {.loopStartSound = "emo_hammer", .frames = 4, .frameTime = 0.05s, .loops = 4, .offset = {20, 0}},
    {.loopStartSound = "emo_clap", .frames = 4, .frameTime = 0.07s, .loops = 4},
    {.loopStartSound = "emo_spray", .frames = 10, .frameTime = 0.1s, .offset = {25, -30}},
    {.loopStartSound = "emo_beer", .frames = 9, .frameTime = 0.11s},
    {.loopStartSound = "emo_bucket", .frames = 9, .frameTime = 0.07s, .offset = {20, 0}}};

// Both numbers begin at 1.
std::string FeelingPictureName(int feeling, int frame) {
  return "ani_mo" + TwoDigits(feeling) + "_" + TwoDigits(frame);
}

Routine FlyAndAnimate(Ref<Sprite> sprite, Vec2 to, int feeling) {
  const FeelData& data = feelDataList[feeling - 1];
  SoundManager::PlaySound("emo_move");
  sprite->alpha = 0;
  sprite->FadeTo(1, 0.5s);
  co_await sprite->MoveTo(to + data.offset, 0.5s);
  for (int loop = 0; loop < data.loops; ++loop) {
    SoundManager::PlaySound(data.loopStartSound);
    for (int frame = 1; frame <= data.frames; ++frame) {
      sprite->picture = FeelingPictureName(feeling, frame);
      co_await data.frameTime;
    }
  }
  co_await sprite->FadeTo(0, 0.5s);
  sprite->object.DestroyAtFrameEnd();
}
}  // namespace

void ThrowFeeling(Component& parent, Vec2 localFrom, Vec2 localTo, int feeling) {
  if (feeling < 1 || feeling > static_cast<int>(std::size(feelDataList))) return;
  Sprite& sprite = NewObject(parent.object).Add<Sprite>();
  sprite.object.position = localFrom;
  sprite.picture = FeelingPictureName(feeling, /*frame=*/1);
  parent.Start(FlyAndAnimate(sprite, localTo, feeling));
}

}  // namespace plazio

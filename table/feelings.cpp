#include "table/feelings.h"

#include "core/sound_manager.h"
#include "core/times.h"

namespace plazio {

namespace {
// How an emoticon is animated after its flight.
struct FeelData {
  int frames, loops;
  Seconds frameTime;
  const char* loopSound;
  Vec2 offset;  // position relative to the avatar at which it was thrown
};
// Begins with emoticon 1.
constexpr FeelData feelDataList[] = {{7, 1, 0.07s, "emo_Heart", {0, 0}}, {4, 4, 0.05s, "emo_hammer", {20, 0}},
                                     {4, 4, 0.07s, "emo_clap", {0, 0}},  {10, 1, 0.1s, "emo_spray", {25, -30}},
                                     {9, 1, 0.11s, "emo_beer", {0, 0}},  {9, 1, 0.07s, "emo_bucket", {20, 0}}};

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
    SoundManager::PlaySound(data.loopSound);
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
  sprite.picture = FeelingPictureName(feeling, 1);
  parent.Start(FlyAndAnimate(sprite, localTo, feeling));
}

}  // namespace plazio

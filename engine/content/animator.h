// Plays clips on the object that it stands on, and on those below.
#pragma once
#include "engine/content/clips.h"
#include "engine/stage/component.h"

namespace engine {

struct Field;

class Animator : public Component {
 public:
  // Files write these when something plays as soon as it is shown. `time` may be set at any moment; what lies between
  // is left out.
  std::string clip;
  bool playing = false;
  float time = 0;  // seconds

  Event<const std::string&> callReached;  // a name on the way, for example the middle of a card's turn

  class Run : public Wait {  // co_await animator.Play("CardFlip")
   public:
    Ref<Animator> animator;
    uint32_t number;
    bool IsOver() override;
  };
  Run Play() { return Play(std::string(clip)); }  // again
  Run Play(std::string_view name);  // from its start, which is shown at once; an empty name stops what plays
  void Stop() { playing = false; }  // where it is
  void Rewind();                    // to its start
  static Seconds ClipDuration(std::string_view name);  // 0 when there is no such clip

  void OnActive() override;
  void OnFrame() override;

 private:
  struct Value {  // of a key whose field slides
    float numbers[4];
    Ease ease;
  };
  struct BoundTrack {  // a track and what it moves
    const Clip::Track* track;
    Object* object;
    Component* component;  // none: a field of the object itself
    Ref<Entity> owner;     // the one or the other; once it is gone, the track is left out
    const Field* field;
    std::span<float> numbers;   // what slides
    std::vector<Value> values;  // one for each key
    size_t shownKey;            // the key of what jumps: written once, so that others may write too
  };
  bool BindClip();
  BoundTrack BindTrack(const Clip::Track& track);
  void Show();
  void ApplyKey(BoundTrack& bound, size_t key);

  std::shared_ptr<const Clip> boundClip_;
  std::vector<BoundTrack> tracks_;
  uint32_t playNumber_ = 0;
  double lastStepAt_ = 0;   // game time of the last step
  float calledUntil_ = -1;  // what stands up to here has been called
  FIELDS(Animator, Component, clip, playing, time)
};

}  // namespace engine

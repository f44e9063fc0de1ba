// Plays clips, one at a time. A clip animates fields of the animator's object and of its descendants.
#pragma once
#include <optional>

#include "engine/content/clips.h"
#include "engine/stage/component.h"

namespace engine {

struct Field;

class Animator : public Component {
 public:
  // If a template sets `clip` and `playing`, the clip starts when the object appears. Code calls Play instead.
  std::string clip;      // name of the current or last clip
  bool playing = false;  // becomes false at the end of a clip that does not loop
  float time = 0;        // seconds. Code can change it; each <Call> before the new time is skipped.

  Event<const std::string&> callReached;  // raised with the name of each <Call> that the clip passes

  // Waits until the clip ends, is stopped, or another one begins: co_await animator.Play("CardFlip")
  class PlayingClip : public Wait {
   public:
    Ref<Animator> animator;
    uint32_t playNumber;
    bool IsOver() override;
  };
  PlayingClip Play() { return Play(clip); }  // plays `clip` from its start
  // Plays a clip from its start and applies its first values immediately. An empty name stops the current clip.
  PlayingClip Play(std::string_view name);
  void Stop() { playing = false; }  // all fields keep their current values
  // Returns to the clip's start and applies its first values. A clip that has ended does not play again.
  void Rewind();
  static Seconds ClipDuration(std::string_view name);  // 0 if there is no such clip

  void OnActive() override;  // starts the clip of the template, or continues the one that was playing
  void OnFrame() override;

 private:
  struct NumberKey {  // a key of a field that changes gradually
    float numbers[4];
    Ease ease;  // how the value changes from the previous key to this one
  };
  struct BoundTrack {  // a track with the field that it changes
    const Clip::Track* track;
    Object* object;
    Component* component;               // null if `field` is null
    Ref<Entity> fieldOwner;             // the component or object; once it is destroyed, the track is skipped
    const Field* field;                 // null for at, turn, scale and active, which belong to the object itself
    std::span<float> fieldNumbers;      // the field's own numbers, if it changes gradually
    std::vector<NumberKey> numberKeys;  // the track's keys, read as numbers
    // The last applied key of a field that does not change gradually. Each key is applied only once, so that code can
    // also change the field.
    std::optional<size_t> appliedKeyIndex;
  };
  bool BindClip();  // finds the fields that `clip` changes; returns false if there is no such clip
  BoundTrack BindTrack(const Clip::Track& track);
  void ReadKeysAsNumbers(BoundTrack& bound);
  void ApplyTracks();
  void ApplySteppedKey(BoundTrack& bound, size_t keyIndex);  // for fields that do not change gradually

  std::shared_ptr<const Clip> boundClip_;
  std::vector<BoundTrack> tracks_;
  uint32_t playNumber_ = 0;  // counts the calls of Play; a PlayingClip with an earlier number is over
  double lastStepGameTime_ = 0;
  float callsRaisedUntil_ = -1;  // `time` up to which each <Call> was raised; -1 at the start, as one may be at 0
  FIELDS(Animator, Component, clip, playing, time)
};

}  // namespace engine

// Plays clips, which animate fields of its object and of the object's descendants.
#pragma once
#include "engine/content/clips.h"
#include "engine/stage/component.h"

namespace engine {

struct Field;

class Animator : public Component {  // plays one clip at a time
 public:
  // A template sets `clip` and `playing` for a clip that plays as soon as it is shown. Code calls Play instead.
  std::string clip;      // name of the clip that plays or was played last
  bool playing = false;  // false again after the end of a clip that does not loop
  float time = 0;        // seconds. Code can change it; calls before the new time are skipped.

  Event<const std::string&> callReached;  // raised for each <Call> that the clip passes, with its name

  class PlayingClip : public Wait {  // ends with the clip: co_await animator.Play("CardFlip")
   public:
    Ref<Animator> animator;
    uint32_t playNumber;
    bool IsOver() override;
  };
  PlayingClip Play() { return Play(std::string(clip)); }  // plays `clip` from its start
  // Plays a clip from its start, which is shown at once. An empty name stops the present clip.
  PlayingClip Play(std::string_view name);
  void Stop() { playing = false; }                     // all fields keep their present values
  void Rewind();                                       // goes to the start of the clip, and shows it
  static Seconds ClipDuration(std::string_view name);  // 0 if there is no such clip

  void OnActive() override;  // starts the clip of the template, or continues the one that was playing
  void OnFrame() override;   // advances the clip and raises callReached

 private:
  struct NumberKey {  // a key of a field that changes gradually
    float numbers[4];
    Ease easeFromPreviousKey;
  };
  struct BoundTrack {  // a track with the field that it changes
    const Clip::Track* track;
    Object* object;
    Component* component;               // null if `field` is null
    Ref<Entity> fieldOwner;             // the component or object; once it is destroyed, the track is skipped
    const Field* field;                 // null for at, turn, scale and active, which belong to the object itself
    std::span<float> fieldNumbers;      // the field's own numbers, if it changes gradually
    std::vector<NumberKey> numberKeys;  // the track's keys for it
    // For other fields. Each key is applied once, so that code can change the field, too. Before the first key is
    // applied, this is the number of keys.
    size_t appliedNonNumberKeyIndex;
  };
  bool LoadClipAndBindTracks();  // returns false if there is no such clip; leaves out broken tracks
  BoundTrack BindTrack(const Clip::Track& track);
  void ApplyTracks();
  void ApplyNonNumberKey(BoundTrack& bound, size_t keyIndex);

  std::shared_ptr<const Clip> boundClip_;
  std::vector<BoundTrack> tracks_;
  uint32_t playNumber_ = 0;
  double lastStepGameTime_ = 0;
  float callsRaisedUntilClipTime_ = -1;  // -1 before the start of the clip
  FIELDS(Animator, Component, clip, playing, time)
};

}  // namespace engine

// Clips: keys for the fields of objects, and names that are called on the way; and the component that plays them.
//
//   <Clip seconds="0.5">
//     <card turn="0: 0 -180; 0.5: 0 0 OutQuad"/>            the object below the animator, or itself; or <self .../>
//     <face picture="0: card-back; 0.25: card-front"/>      numbers slide, with an ease if one is named; all else jumps
//     <Call at="0.25" name="half"/>
//   </Clip>
#pragma once
#include <map>

#include "engine/stage/component.h"

namespace engine {

struct Field;

struct Clip {
  struct Key {
    float time;
    std::string text;
  };
  struct Track {
    std::string object, field;
    std::vector<Key> keys;
    std::string line;  // "CardFlip.xml:3: "
  };
  struct Call {
    float time;
    std::string name;
  };
  Clip(std::string_view file, std::string_view text);
  float seconds = 0;  // to the last key, unless the file says more
  bool loop = false;
  std::vector<Track> tracks;
  std::vector<Call> calls;

  static std::function<std::string(std::string_view name)> load;   // the text of a file, empty when there is none
  static std::shared_ptr<const Clip> Find(std::string_view name);  // without .xml; nothing when there is no such file
  static std::shared_ptr<const Clip> Add(std::string_view name, std::string_view text);
  static void Forget(std::string_view name);  // whoever plays it plays on
};

class Animator : public Component {
 public:
  // Files write these when something plays as soon as it is shown. `time` may be set at any moment; what lies between
  // is left out.
  std::string clip;
  bool playing = false;
  float time = 0;  // seconds

  Event<const std::string&> called;  // a name on the way, for example the middle of a card's turn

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
  static Seconds Length(std::string_view name);  // 0 when there is no such clip

  void OnActive() override;
  void OnFrame() override;

 private:
  struct Value {  // of a key whose field slides
    float numbers[4];
    Ease ease;
  };
  struct Bound {  // a track and what it moves
    const Clip::Track* track;
    Object* object;
    Component* component;  // none: a field of the object itself
    Ref<Entity> owner;     // the one or the other; once it is gone, the track is left out
    const Field* field;
    std::span<float> numbers;   // what slides
    std::vector<Value> values;  // one for each key
    size_t shown;               // the key of what jumps: written once, so that others may write too
  };
  bool Bind();
  Bound Bind(const Clip::Track& track);
  void Show();
  void Jump(Bound& bound, size_t key);

  std::shared_ptr<const Clip> bound_;
  std::vector<Bound> tracks_;
  uint32_t run_ = 0;
  double since_ = 0;   // game time of the last step
  float called_ = -1;  // what stands up to here has been called
  FIELDS(Animator, Component, clip, playing, time)
};

}  // namespace engine

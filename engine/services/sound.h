// Sounds by name. Short ones are decoded when they are first heard, music is streamed, one piece at a time. The device
// closes after a while without anything to hear; without one, everything lasts just as long.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

struct SoundOptions {
  bool loop = false;
  float volume = 1;  // times that of its group
  std::string_view group = "Default";
};

class Playing : public Wait {  // co_await Sound::Play("e_win")
 public:
  uint32_t id = 0;
  void Stop();
  bool IsOver() override;
};

class Sound {
 public:
  explicit Sound(bool hasDevice = true) : hasDevice_(hasDevice) { current = this; }
  ~Sound();
  static inline Sound* current = nullptr;

  // What has just begun is not heard again: the same sound twice is only louder, and clips.
  static Playing Play(std::string_view name, const SoundOptions& options = {});
  static void Stop(std::string_view name);  // wherever it is played
  static void StopAll();
  static Seconds Length(std::string_view name);                 // 0 when there is no such sound
  static void SetVolume(std::string_view group, float volume);  // 0 to 1, also of what is playing; at first it is 1

  void AddSounds(std::string_view table);                    // sounds.tsv: name, file, kind, package, seconds
  std::function<std::string(const std::string& file)> load;  // a file's bytes
  void Unload(std::string_view file);                        // its package goes
  void CloseIdleDevice();                                    // closes the device if nothing was heard for a while
  void SetPaused(bool paused);                               // nothing is heard while the app is in the background

  // The steps that make up for a late frame all come at one moment of this clock.
  using Clock = std::chrono::steady_clock;
  std::function<Clock::time_point()> clock = Clock::now;

 private:
  friend class Playing;
  struct Clip {
    std::string file;
    bool isMusic = false;
    Seconds length{};
    std::shared_ptr<void> decoded = {};  // a Mix_Chunk
    bool isBroken = false;
    Clock::time_point startedAt = {};  // for the last time, to be heard once
  };
  struct Voice {
    uint32_t id;
    Clip* clip;
    std::string group;
    float volume;
    bool loop;
    double endsAt;             // real time
    int channel = noChannel_;  // of the mixer
  };
  static constexpr int noChannel_ = -1, musicChannel_ = -2;

  Clip* FindClip(std::string_view name);
  float EffectiveVolume(const Voice& voice) const;
  void RemoveEndedVoices();
  bool OpenDevice();
  void CloseDevice();
  void StartVoice(Voice& voice);  // to be heard
  void StartMusic(Voice& voice);
  void StopVoice(Voice& voice);

  bool hasDevice_, isOpen_ = false, isPaused_ = false;
  double lastHeardAt_ = 0;  // real time
  uint32_t lastId_ = 0;
  std::map<std::string, Clip, std::less<>> clips_;
  std::map<std::string, float, std::less<>> volumes_;
  std::vector<Voice> voices_;
  Ref<Component> deviceWatch_;         // closes the device
  std::string musicBytes_;             // are read while it plays
  std::shared_ptr<void> loadedMusic_;  // a Mix_Music
};

}  // namespace engine

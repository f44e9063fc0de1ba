// Plays sounds by name. Short sounds are decoded when they are first played. Music is streamed, one piece at a time.
// The audio device closes after 10 s of silence. Without a device, sounds are silent but last as long as usual.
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
  bool loop = false;                   // repeats until it is stopped
  float volume = 1;                    // multiplied by the volume of the group
  std::string_view group = "Default";  // sounds whose volume SetVolume changes together
};

class PlayingSound : public Wait {  // co_await Sound::Play("e_win")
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

  // New music replaces the music that is playing. A short sound that does not loop is silent if the same sound started
  // less than 50 ms ago, because together they would be loud and distorted. It still lasts as long as usual.
  static PlayingSound Play(std::string_view name, const SoundOptions& options = {});
  static void Stop(std::string_view name);  // all sounds with this name
  static void StopAll();
  static Seconds Length(std::string_view name);                 // 0 if there is no such sound
  static void SetVolume(std::string_view group, float volume);  // 0 to 1, initially 1; also affects playing sounds

  void AddSounds(std::string_view tsvText);                      // a sounds.tsv: name, file, kind, package, seconds
  std::function<std::string(const std::string& file)> loadFile;  // returns a file's bytes
  // Does not stop music. Call this when the file's package is removed.
  void StopAndUnload(std::string_view file);
  void CloseIdleDevice();                                // only after about 10 s without a sound
  void CloseDeviceWhileInBackground(bool inBackground);  // when the app returns, only loops begin again

  // Measures the 50 ms in which the same sound does not play again. The stage's time is unsuitable: a late frame runs
  // several steps of the stage at the same moment, and each would play the sound.
  using RepeatLimitClock = std::chrono::steady_clock;
  std::function<RepeatLimitClock::time_point()> repeatLimitClock = RepeatLimitClock::now;

 private:
  friend class PlayingSound;
  struct Clip {  // a sound that can be played, from sounds.tsv
    std::string file;
    bool isMusic = false;
    Seconds length{};
    std::shared_ptr<void> decoded = {};  // a Mix_Chunk; null before the first play, and always for music
    bool hasDecodingFailed = false;
    RepeatLimitClock::time_point lastStartedAt = {};
  };
  struct Voice {  // a playing sound, even if it is muted or there is no device
    uint32_t id;
    Clip* clip;  // in `clips_`; never null
    std::string group;
    float volume;
    bool loop;
    double endsAt;             // real time; infinite for a loop
    int channel = noChannel_;  // the mixer's channel
  };
  static constexpr int noChannel_ = -1, musicChannel_ = -2;

  Clip& FindOrAddSilentClip(std::string_view name);  // logs an unknown name and adds a silent clip for it
  float VolumeWithGroup(const Voice& voice) const;   // 0 to 1
  void RemoveEndedVoices();
  bool OpenDevice();  // false if there is no device, or if the app is in the background
  void CloseDevice();
  void StartVoiceOnDevice(Voice& voice);  // opens the device if necessary
  void StartMusicOnDevice(Voice& voice);
  void FadeOutVoice(Voice& voice);  // PlayingSound::IsOver is immediately true

  bool hasDevice_, isDeviceOpen_ = false, isAppInBackground_ = false;
  double lastSoundHeardAt_ = 0;  // real time
  uint32_t lastVoiceId_ = 0;
  std::map<std::string, Clip, std::less<>> clips_;
  std::map<std::string, float, std::less<>> groupVolumes_;  // 0 to 1
  std::vector<Voice> voices_;
  Ref<Component> deviceCloser_;        // an IdleAudioDeviceCloser
  std::string musicBytes_;             // the music's file; must exist while the music plays
  std::shared_ptr<void> musicStream_;  // a Mix_Music
};

}  // namespace engine

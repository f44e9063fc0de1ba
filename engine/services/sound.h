// Plays sounds by name. Short ones are decoded when they are first played. Music is streamed, one piece at a time. The
// audio device is closed after 10 s of silence. Without a device nothing is heard, but sounds last as long as usual.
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
  float volume = 1;                    // multiplied by that of its group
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

  // Music replaces the music that is playing. If the same short sound has started less than 50 ms ago, the new
  // one is not heard, but lasts as long as usual. Together, both would only be loud and distorted.
  static PlayingSound Play(std::string_view name, const SoundOptions& options = {});
  static void Stop(std::string_view name);  // all sounds with this name
  static void StopAll();
  static Seconds Length(std::string_view name);                 // 0 if there is no such sound
  static void SetVolume(std::string_view group, float volume);  // 0 to 1, at first 1; also changes what is playing

  void AddSounds(std::string_view tsvText);                      // a sounds.tsv: name, file, kind, package, seconds
  std::function<std::string(const std::string& file)> loadFile;  // returns a file's bytes
  void FreeDecodedSound(std::string_view file);  // frees the file's decoded sound; call it when its package is removed
  void CloseDeviceIfIdle();                      // does nothing if a sound was heard in the last 10 s
  // Closes the device while the app is in the background. Of the sounds that were playing, only loops begin again when
  // the app returns.
  void SetAppInBackground(bool inBackground);

  // Measures the 50 ms in which the same sound does not play again. This is not the stage's time: all steps of a late
  // frame run at one moment of this clock, so they play a sound only once.
  using Clock = std::chrono::steady_clock;
  std::function<Clock::time_point()> repeatLimitClock = Clock::now;

 private:
  friend class PlayingSound;
  struct Clip {  // a sound that can be played, from sounds.tsv
    std::string file;
    bool isMusic = false;
    Seconds length{};
    std::shared_ptr<void> decoded = {};  // a Mix_Chunk; null before the first play, and always for music
    bool hasDecodingFailed = false;
    Clock::time_point lastStartedAt = {};
  };
  struct Voice {  // a sound that plays, even if it is muted or there is no device
    uint32_t id;
    Clip* clip;  // the sound in `clips_`; never null
    std::string group;
    float volume;
    bool loop;                 // repeats until it is stopped
    double endsAt;             // in the time of RealTime(); infinite for a loop
    int channel = noChannel_;  // of the mixer
  };
  static constexpr int noChannel_ = -1, musicChannel_ = -2;

  Clip& FindOrAddSilentClip(std::string_view name);  // logs an unknown name, and adds a silent clip for it
  float EffectiveVolume(const Voice& voice) const;   // multiplied by that of its group; 0 to 1
  void RemoveEndedVoices();
  bool OpenDevice();  // false if there is none, or if the app is in the background
  void CloseDevice();
  void StartVoiceOnDevice(Voice& voice);  // plays it on the device, which is opened if necessary
  void StartMusicOnDevice(Voice& voice);
  void FadeOutVoice(Voice& voice);  // PlayingSound::IsOver is true at once

  bool hasDevice_, isDeviceOpen_ = false, isAppInBackground_ = false;
  double lastSoundHeardAt_ = 0;  // real time
  uint32_t lastVoiceId_ = 0;
  std::map<std::string, Clip, std::less<>> clips_;
  std::map<std::string, float, std::less<>> groupVolumes_;  // of each group, 0 to 1
  std::vector<Voice> voices_;
  Ref<Component> deviceCloser_;        // closes the device while it is idle or the app is in the background
  std::string musicBytes_;             // read while the music plays
  std::shared_ptr<void> loadedMusic_;  // a Mix_Music
};

}  // namespace engine

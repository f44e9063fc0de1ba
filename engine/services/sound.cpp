#include "engine/services/sound.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <limits>
#include <sstream>

#include "engine/stage/stage.h"

namespace engine {

Sound::~Sound() {
  CloseDevice();
  if (current == this) current = nullptr;
}

void Sound::AddSounds(std::string_view tsvText) {
  std::istringstream lines{std::string(tsvText)};
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream cells(line);
    std::string name, file, kind, package, seconds;
    for (auto* cell : {&name, &file, &kind, &package, &seconds}) std::getline(cells, *cell, '\t');
    clips_[name] = {file, kind == "music", Seconds(std::stod(seconds))};
  }
}

void Sound::StopAndUnload(std::string_view file) {
  for (auto& [name, clip] : clips_) {
    if (clip.file == file) clip.decoded.reset();  // Mix_FreeChunk also stops the sound
  }
}

Sound::Clip& Sound::FindOrAddSilentClip(std::string_view name) {
  auto found = clips_.find(name);
  if (found == clips_.end()) {
    Print(LogType::Warning, "no sound \"" + std::string(name) + "\"");
    found = clips_.insert({std::string(name), {}}).first;  // so that the name is logged only once
  }
  return found->second;
}

Seconds Sound::Length(std::string_view name) {
  const auto found = current->clips_.find(name);
  return found == current->clips_.end() ? 0s : found->second.length;
}

float Sound::VolumeWithGroup(const Voice& voice) const {
  auto group = groupVolumes_.find(voice.group);
  return std::clamp(voice.volume * (group == groupVolumes_.end() ? 1 : group->second), 0.f, 1.f);
}

// ---- voices -------------------------------------------------------------------------------------
void Sound::RemoveEndedVoices() {
  std::erase_if(voices_, [](Voice& voice) { return RealTime() >= voice.endsAt; });
}

PlayingSound Sound::Play(std::string_view name, const SoundOptions& options) {
  current->RemoveEndedVoices();
  Clip* clip = &current->FindOrAddSilentClip(name);
  PlayingSound playing;
  playing.id = ++current->lastVoiceId_;
  if (clip->length <= 0s) return playing;
  if (clip->isMusic) {
    for (auto& voice : current->voices_) {
      if (voice.clip->isMusic) current->FadeOutVoice(voice);
    }
  }
  const double endOfLoop = std::numeric_limits<double>::infinity();
  auto& voice =
      current->voices_.emplace_back(Voice{.id = playing.id,
                                          .clip = clip,
                                          .group = std::string(options.group),
                                          .volume = options.volume,
                                          .loop = options.loop,
                                          .endsAt = options.loop ? endOfLoop : RealTime() + clip->length.count()});
  if (current->VolumeWithGroup(voice) <= 0) return playing;
  if (!options.loop && !clip->isMusic) {
    constexpr auto minGap = 50ms;
    const RepeatLimitClock::time_point now = current->repeatLimitClock();
    if (now - clip->lastStartedAt < minGap) return playing;
    clip->lastStartedAt = now;
  }
  current->StartVoiceOnDevice(voice);
  return playing;
}

bool PlayingSound::IsOver() {
  auto voice = std::ranges::find(Sound::current->voices_, id, &Sound::Voice::id);
  return voice == Sound::current->voices_.end() || RealTime() + clockTolerance >= voice->endsAt;
}

void PlayingSound::Stop() {
  auto voice = std::ranges::find(Sound::current->voices_, id, &Sound::Voice::id);
  if (voice != Sound::current->voices_.end()) Sound::current->FadeOutVoice(*voice);
}

void Sound::Stop(std::string_view name) {
  Clip* clip = &current->FindOrAddSilentClip(name);
  for (auto& voice : current->voices_) {
    if (voice.clip == clip) current->FadeOutVoice(voice);
  }
}

void Sound::StopAll() {
  for (auto& voice : current->voices_) current->FadeOutVoice(voice);
}

void Sound::SetVolume(std::string_view group, float volume) {
  current->groupVolumes_.insert_or_assign(std::string(group), volume);
  current->RemoveEndedVoices();
  bool isAnyAudible = false;
  for (auto& voice : current->voices_) {
    float newVolume = current->VolumeWithGroup(voice);
    isAnyAudible |= newVolume > 0;
    if (voice.channel == musicChannel_) {
      Mix_VolumeMusic(static_cast<int>(newVolume * MIX_MAX_VOLUME));
    } else if (voice.channel != noChannel_) {
      Mix_Volume(voice.channel, static_cast<int>(newVolume * MIX_MAX_VOLUME));
    } else if (newVolume > 0 && voice.loop) {  // a loop that was muted; short sounds don't start late
      current->StartVoiceOnDevice(voice);
    }
  }
  // Players who mute the app may want to hear the music of another app.
  if (!isAnyAudible && volume <= 0) current->CloseDevice();
}

// ---- the mixer ----------------------------------------------------------------------------------
namespace {

constexpr Seconds maxIdleTime = 10s;  // opening the device again takes longer than a frame

class IdleAudioDeviceCloser : public Component {
 public:
  void OnActive() override { CallEvery(maxIdleTime, &IdleAudioDeviceCloser::CloseIfIdle); }
  void OnPause(bool paused) override { Sound::current->CloseDeviceWhileInBackground(paused); }
  void CloseIfIdle() { Sound::current->CloseIdleDevice(); }
};

// Arguments of SDL_mixer's functions.
constexpr int repeatForever = -1, playOnce = 0, anyGroup = -1;

// The stream does not copy the bytes. They must exist as long as the stream.
SDL_RWops* OpenStream(const std::string& bytes) {
  return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
}
}  // namespace

bool Sound::OpenDevice() {
  if (isDeviceOpen_) return true;
  if (!hasDevice_ || isAppInBackground_) return false;
  constexpr int maxSimultaneousSounds = 64, samplesPerSecond = 44100, speakers = 2;
  constexpr int bufferSamples = 1024;  // so a sound is heard after 23 ms
  isDeviceOpen_ = !SDL_InitSubSystem(SDL_INIT_AUDIO) &&
                  !Mix_OpenAudioDevice(samplesPerSecond, AUDIO_S16SYS, speakers, bufferSamples, /*device=*/nullptr,
                                       /*allowed_changes=*/0);
  if (isDeviceOpen_) {
    Mix_AllocateChannels(maxSimultaneousSounds);
    if (!deviceCloser_) {
      deviceCloser_ = NewObject(Stage::current->PersistentRoot(), "sound device").Add<IdleAudioDeviceCloser>();
    }
  } else {
    hasDevice_ = false;
    Print(LogType::Log, std::string("no sound: ") + SDL_GetError());
  }
  return isDeviceOpen_;
}

void Sound::CloseIdleDevice() {
  auto isHeard = [this](const Voice& voice) { return VolumeWithGroup(voice) > 0 && RealTime() < voice.endsAt; };
  if (std::ranges::any_of(voices_, isHeard)) lastSoundHeardAt_ = RealTime();
  if (RealTime() - lastSoundHeardAt_ >= maxIdleTime.count()) CloseDevice();
}

void Sound::CloseDeviceWhileInBackground(bool inBackground) {
  isAppInBackground_ = inBackground;
  if (inBackground) return CloseDevice();
  for (Voice& voice : voices_) {
    if (voice.loop && RealTime() < voice.endsAt && VolumeWithGroup(voice) > 0) StartVoiceOnDevice(voice);
  }
}

void Sound::CloseDevice() {
  if (!isDeviceOpen_) return;
  isDeviceOpen_ = false;
  for (auto& voice : voices_) voice.channel = noChannel_;
  Mix_HaltMusic();
  musicStream_.reset();
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Sound::StartVoiceOnDevice(Voice& voice) {
  if (!OpenDevice()) return;
  lastSoundHeardAt_ = RealTime();
  if (voice.clip->isMusic) return StartMusicOnDevice(voice);
  Clip& clip = *voice.clip;
  if (!clip.decoded && !clip.hasDecodingFailed) {
    std::string bytes = loadFile ? loadFile(clip.file) : "";
    std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> file(OpenStream(bytes), SDL_RWclose);
    clip.decoded = {Mix_LoadWAV_RW(file.get(), /*freesrc=*/0), Mix_FreeChunk};
    clip.hasDecodingFailed = !clip.decoded;
    if (clip.hasDecodingFailed) Print(LogType::Error, "sound " + clip.file + ": " + SDL_GetError());
  }
  if (!clip.decoded) return;
  int channel = Mix_GroupAvailable(anyGroup);
  if (channel < 0) return;  // among so many sounds, one more would not be noticed
  for (auto& other : voices_) {
    if (other.channel == channel) other.channel = noChannel_;  // the sound on this channel just ended
  }
  voice.channel = channel;
  Mix_Volume(channel, static_cast<int>(VolumeWithGroup(voice) * MIX_MAX_VOLUME));
  Mix_PlayChannel(channel, static_cast<Mix_Chunk*>(clip.decoded.get()), voice.loop ? repeatForever : playOnce);
}

void Sound::StartMusicOnDevice(Voice& voice) {
  Mix_HaltMusic();  // otherwise the next line would wait until the old music fades out
  musicStream_.reset();
  musicBytes_ = loadFile ? loadFile(voice.clip->file) : "";
  Mix_Music* music = Mix_LoadMUS_RW(OpenStream(musicBytes_), /*freesrc=*/1);
  if (!music) return Print(LogType::Error, "music " + voice.clip->file + ": " + SDL_GetError());
  musicStream_ = {music, Mix_FreeMusic};
  voice.channel = musicChannel_;
  Mix_VolumeMusic(static_cast<int>(VolumeWithGroup(voice) * MIX_MAX_VOLUME));
  Mix_PlayMusic(music, voice.loop ? repeatForever : playOnce);
}

void Sound::FadeOutVoice(Voice& voice) {
  voice.endsAt = 0;
  if (voice.channel == musicChannel_) {
    Mix_FadeOutMusic(300);  // ms
  } else if (voice.channel != noChannel_) {
    Mix_FadeOutChannel(voice.channel, 20);  // ms; a sudden end would click
  }
  voice.channel = noChannel_;
}

}  // namespace engine

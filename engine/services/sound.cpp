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

void Sound::AddList(std::string_view table) {
  std::istringstream lines{std::string(table)};
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream cells(line);
    std::string name, file, kind, package, seconds;
    for (auto* cell : {&name, &file, &kind, &package, &seconds}) std::getline(cells, *cell, '\t');
    clips_[name] = {file, kind == "music", Seconds(std::stod(seconds))};
  }
}

void Sound::Drop(std::string_view file) {
  for (auto& [name, clip] : clips_) {
    if (clip.file == file) clip.decoded.reset();
  }
}

Sound::Clip* Sound::Find(std::string_view name) {
  auto found = clips_.find(name);
  if (found == clips_.end()) {
    Print(LogType::Warning, "no sound \"" + std::string(name) + "\"");
    found = clips_.insert({std::string(name), {}}).first;  // told once
  }
  return &found->second;
}

Seconds Sound::Length(std::string_view name) {
  const auto found = current->clips_.find(name);
  return found == current->clips_.end() ? 0s : found->second.length;
}

float Sound::Volume(const Voice& voice) const {
  auto group = volumes_.find(voice.group);
  return std::clamp(voice.volume * (group == volumes_.end() ? 1 : group->second), 0.f, 1.f);
}

// ---- what plays ---------------------------------------------------------------------------------
void Sound::ForgetEnded() {
  std::erase_if(voices_, [](Voice& voice) { return RealTime() >= voice.end; });
}

Playing Sound::Play(std::string_view name, const SoundOptions& options) {
  current->ForgetEnded();
  Clip* clip = current->Find(name);
  Playing playing;
  playing.id = ++current->last_;
  if (clip->length <= 0s) return playing;
  if (clip->isMusic) {
    for (auto& voice : current->voices_) {
      if (voice.clip->isMusic) current->End(voice);
    }
  }
  double end = options.loop ? std::numeric_limits<double>::infinity() : RealTime() + clip->length.count();
  auto& voice = current->voices_.emplace_back(
      Voice{playing.id, clip, std::string(options.group), options.volume, options.loop, end});
  if (current->Volume(voice) <= 0) return playing;
  if (!options.loop && !clip->isMusic) {
    constexpr auto sameMoment = 50ms;
    const Clock::time_point now = current->clock();
    if (now - clip->begun < sameMoment) return playing;
    clip->begun = now;
  }
  current->Begin(voice);
  return playing;
}

bool Playing::IsOver() {
  auto voice = std::ranges::find(Sound::current->voices_, id, &Sound::Voice::id);
  return voice == Sound::current->voices_.end() || RealTime() + 1e-6 >= voice->end;
}

void Playing::Stop() {
  auto voice = std::ranges::find(Sound::current->voices_, id, &Sound::Voice::id);
  if (voice != Sound::current->voices_.end()) Sound::current->End(*voice);
}

void Sound::Stop(std::string_view name) {
  Clip* clip = current->Find(name);
  for (auto& voice : current->voices_) {
    if (voice.clip == clip) current->End(voice);
  }
}

void Sound::StopAll() {
  for (auto& voice : current->voices_) current->End(voice);
}

void Sound::SetVolume(std::string_view group, float volume) {
  current->volumes_.insert_or_assign(std::string(group), volume);
  current->ForgetEnded();
  bool isHeard = false;
  for (auto& voice : current->voices_) {
    float now = current->Volume(voice);
    isHeard |= now > 0;
    if (voice.channel == music_) {
      Mix_VolumeMusic(static_cast<int>(now * MIX_MAX_VOLUME));
    } else if (voice.channel != none_) {
      Mix_Volume(voice.channel, static_cast<int>(now * MIX_MAX_VOLUME));
    } else if (now > 0 && voice.loop) {  // began in silence; what is short has passed
      current->Begin(voice);
    }
  }
  if (!isHeard && volume <= 0) current->CloseDevice();  // the player may want to hear his own music
}

// ---- the mixer ----------------------------------------------------------------------------------
namespace {

constexpr Seconds rest = 10s;  // to open the device again takes longer than a frame

class DeviceWatch : public Component {
 public:
  void OnActive() override { CallEvery(rest, &DeviceWatch::Look); }
  void OnPause(bool paused) override { Sound::current->SetPaused(paused); }
  void Look() { Sound::current->Rest(); }
};

SDL_RWops* Memory(const std::string& bytes) { return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())); }
}  // namespace

bool Sound::OpenDevice() {
  if (isOpen_ || !hasDevice_ || isPaused_) return isOpen_;
  constexpr int channels = 64, samples = 1024;  // 23 ms until a sound is heard
  isOpen_ = !SDL_InitSubSystem(SDL_INIT_AUDIO) && !Mix_OpenAudioDevice(44100, AUDIO_S16SYS, 2, samples, nullptr, 0);
  if (isOpen_) {
    Mix_AllocateChannels(channels);
    if (!watch_) watch_ = NewObject(Stage::current->Kept(), "sound device").Add<DeviceWatch>();
  } else {
    hasDevice_ = false;
    Print(LogType::Log, std::string("no sound: ") + SDL_GetError());
  }
  return isOpen_;
}

void Sound::Rest() {
  auto isHeard = [this](const Voice& voice) { return Volume(voice) > 0 && RealTime() < voice.end; };
  if (std::ranges::any_of(voices_, isHeard)) lastHeard_ = RealTime();
  if (RealTime() - lastHeard_ >= rest.count()) CloseDevice();
}

void Sound::SetPaused(bool paused) {
  isPaused_ = paused;
  if (paused) return CloseDevice();
  for (Voice& voice : voices_) {
    if (voice.loop && RealTime() < voice.end && Volume(voice) > 0) Begin(voice);
  }
}

void Sound::CloseDevice() {
  if (!std::exchange(isOpen_, false)) return;
  for (auto& voice : voices_) voice.channel = none_;
  Mix_HaltMusic();
  playing_.reset();
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Sound::Begin(Voice& voice) {
  if (!OpenDevice()) return;
  lastHeard_ = RealTime();
  if (voice.clip->isMusic) return BeginMusic(voice);
  Clip& clip = *voice.clip;
  if (!clip.decoded && !clip.isBroken) {
    std::string bytes = load ? load(clip.file) : "";
    std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> file(Memory(bytes), SDL_RWclose);
    clip.decoded = {Mix_LoadWAV_RW(file.get(), 0), Mix_FreeChunk};
    clip.isBroken = !clip.decoded;
    if (clip.isBroken) Print(LogType::Error, "sound " + clip.file + ": " + SDL_GetError());
  }
  int channel = Mix_GroupAvailable(-1);
  if (!clip.decoded || channel < 0) return;  // when so many are heard, one more makes no difference
  for (auto& other : voices_) {
    if (other.channel == channel) other.channel = none_;  // it has just ended
  }
  voice.channel = channel;
  Mix_Volume(channel, static_cast<int>(Volume(voice) * MIX_MAX_VOLUME));
  Mix_PlayChannel(channel, static_cast<Mix_Chunk*>(clip.decoded.get()), voice.loop ? -1 : 0);
}

void Sound::BeginMusic(Voice& voice) {
  Mix_HaltMusic();  // else the next line waits until it has faded out
  playing_.reset();
  musicBytes_ = load ? load(voice.clip->file) : "";
  Mix_Music* music = Mix_LoadMUS_RW(Memory(musicBytes_), 1);
  if (!music) return Print(LogType::Error, "music " + voice.clip->file + ": " + SDL_GetError());
  playing_ = {music, Mix_FreeMusic};
  voice.channel = music_;
  Mix_VolumeMusic(static_cast<int>(Volume(voice) * MIX_MAX_VOLUME));
  Mix_PlayMusic(music, voice.loop ? -1 : 0);
}

void Sound::End(Voice& voice) {
  voice.end = 0;
  if (voice.channel == music_) {
    Mix_FadeOutMusic(300);  // ms
  } else if (voice.channel != none_) {
    Mix_FadeOutChannel(voice.channel, 20);  // cut off at once, it clicks
  }
  voice.channel = none_;
}

}  // namespace engine

#include "core/sound_manager.h"

#include "core/game_ids.h"
#include "engine/services/sound.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(SoundManager)

static std::string KeyOf(std::string_view category) { return "SoundManager_" + std::string(category); }

void SoundManager::AwakeEx() {
  if (Sound::current) Sound::SetVolume(DefaultCategory, GetVolume());
}

float SoundManager::PlaySound(std::string_view key, bool repeat) {
  if (!Sound::current || !Instance()) return 0;
  const Seconds length = Sound::Length(key);
  if (length > 0s) {
    Sound::Play(key, {.loop = repeat});
  } else {
    Logger::Warning(Format("[SoundManager] Play exception : {0} is null.{1}", key.empty() ? "key" : "Data", key));
  }
  return float(length.count());
}

void SoundManager::PlayInTurn(const std::vector<std::string>& keys) {
  const auto self = Instance();
  if (!self) return;
  constexpr double apart = 0.5;  // seconds
  const double turn = std::max(self->nextTurn_, Now());
  self->nextTurn_ = turn + apart;
  if (turn == Now()) return self->PlayAll(keys);
  self->CallLater(Seconds(turn - Now()), &SoundManager::PlayAll, keys);
}

void SoundManager::PlayAll(std::vector<std::string> keys) {
  for (const std::string& key : keys) PlaySound(key);
}

void SoundManager::Stop(std::string_view key) {
  if (Sound::current) Sound::Stop(key);
}

void SoundManager::AllStop() {
  if (Sound::current) Sound::StopAll();
}

float SoundManager::GetVolume(std::string_view category) { return PlayerPrefs::GetFloat(KeyOf(category), 1); }

void SoundManager::SetVolume(float volume, std::string_view category) {
  PlayerPrefs::Set(KeyOf(category), volume);
  Sound::SetVolume(category, volume);
}

void RandomPlaySound(int gender, const std::vector<std::string>& names) {
  if (names.empty()) return;
  SoundManager::PlaySound((IsWoman(gender) ? "W_" : "M_") + names[RandomBetween<size_t>(0, names.size() - 1)]);
}

}  // namespace plazio

#include "core/sound_manager.h"

#include "core/game_ids.h"
#include "engine/services/sound.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(SoundManager)
COMPONENT(AddSoundData)

static std::string VolumeKey(std::string_view category) { return "SoundManager_" + std::string(category); }

void SoundManager::AwakeEx() {
  for (auto& [category, clips] : _dataList) {
    for (auto& clip : clips) {
      if (!_audioDataList.try_emplace(GetFileName(clip), category, clip).second) {
        Logger::Error(GetFileName(clip) + " is already Contains");
      }
    }
  }
  if (!Sound::current) return;
  for (auto& category : _categoryList) Sound::SetVolume(category, GetVolume(category));
}

SoundManager::SoundData SoundManager::FindSound(std::string_view key) const {
  const auto found = _audioDataList.find(key);
  return found == _audioDataList.end() ? SoundData{std::string(DefaultCategory), std::string(key)} : found->second;
}

bool SoundManager::Contains(const std::string& key) const {
  return _audioDataList.contains(key) || (Sound::current && Sound::Length(key) > 0s);
}

void SoundManager::AddClip(const std::string& key, const std::string& clip, const std::string& category) {
  if (!Contains(key)) _audioDataList[key] = {category, clip};
}

void SoundManager::ReplaceClip(const std::string& key, const std::string& clip) {
  if (Contains(key)) _audioDataList[key] = {FindSound(key).category, clip};
}

void SoundManager::ClearClipCachingData() {
  AllStop();
  for (auto& [key, data] : _audioDataList) data.clip.clear();
}

float SoundManager::PlaySound(std::string_view key, bool repeat) {
  const auto self = Instance();
  if (!Sound::current || !self) return 0;
  const auto [category, clip] = self->FindSound(key);
  const Seconds length = Sound::Length(clip);
  if (length > 0s) {
    Sound::Play(clip, {.loop = repeat, .group = category});
  } else {
    Logger::Warning(Format("[SoundManager] Play exception : {0} is null.{1}", key.empty() ? "key" : "Data", key));
  }
  return float(length.count());
}

void SoundManager::QueueSimultaneousSounds(const std::vector<std::string>& keys) {
  const auto self = Instance();
  if (!self) return;
  constexpr double secondsBetweenSounds = 0.5;
  const double playAt = std::max(self->nextQueuedAt_, GameTime());
  self->nextQueuedAt_ = playAt + secondsBetweenSounds;
  if (playAt == GameTime()) return self->PlayTogether(keys);
  self->CallLater(Seconds(playAt - GameTime()), &SoundManager::PlayTogether, keys);
}

void SoundManager::PlayTogether(std::vector<std::string> keys) {
  for (const std::string& key : keys) PlaySound(key);
}

void SoundManager::Stop(std::string_view key) {
  if (Sound::current && HasInstance()) Sound::Stop(Instance()->FindSound(key).clip);
}

void SoundManager::AllStop() {
  if (Sound::current) Sound::StopAll();
}

float SoundManager::GetVolume(std::string_view category) {
  return PlayerPrefs::GetFloat(VolumeKey(category), /*defaultValue=*/1);
}

void SoundManager::SetVolume(float volume, std::string_view category) {
  PlayerPrefs::Set(VolumeKey(category), volume);
  Sound::SetVolume(category, volume);
}

void AddSoundData::SetData() {
  static PerRun<std::set<std::string>> usedAddKeys;
  const auto sounds = SoundManager::Instance();
  if (!sounds) return;
  const bool isFirstWithAddKey = usedAddKeys->insert(_addKey).second;
  if (!isFirstWithAddKey && !_bAddEveryTime) return;
  for (auto* list : {&_addList, &_addListAOS}) {
    for (auto& clip : *list) {
      const std::string key = SoundManager::GetFileName(clip);
      sounds->ReplaceClip(key, clip);
      sounds->AddClip(key, clip, std::string(SoundManager::DefaultCategory));  // only has an effect on a new key
    }
  }
}

void RandomPlaySound(int gender, const std::vector<std::string>& names) {
  if (names.empty()) return;
  SoundManager::PlaySound((IsWoman(gender) ? "W_" : "M_") + names[RandomBetween<size_t>(0, names.size() - 1)]);
}

}  // namespace plazio

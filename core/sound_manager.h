// Plays sounds by their keys, at the volume that the player chose. By default, a key plays the clip of the same name in
// sounds.tsv.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

struct SoundTypeData {  // the clips of a category
  std::string _category;
  std::vector<std::string> _clipList;  // each clip is a sound of its own; the key is its file name
};
RECORD(SoundTypeData, _category, _clipList)

class SoundManager : public MonoSingleton<SoundManager> {
 public:
  static constexpr std::string_view DefaultCategory = "Default";  // for sounds without a category of their own

  // Returns the clip's length in seconds, or 0 if there is no such key. With `repeat`, the sound plays until Stop.
  static float PlaySound(std::string_view key, bool repeat = false);
  // Plays these sounds together, at least half a second after those of the previous call. So players can distinguish
  // the sounds of several events at the end of a hand.
  static void QueueSimultaneousSounds(const std::vector<std::string>& keys);

  static void Stop(std::string_view key);
  static void AllStop();

  static float GetVolume(std::string_view category = DefaultCategory);  // 0 to 1; 1 by default
  // Applies and stores the volume.
  static void SetVolume(float volume, std::string_view category = DefaultCategory);

  bool Contains(const std::string& key) const;

  // Adds a key for the clip. Ignores a known key.
  void AddClip(const std::string& key, const std::string& clip, const std::string& category);
  // Makes the key play another clip. Ignores an unknown key.
  void ReplaceClip(const std::string& key, const std::string& clip);
  static std::string GetFileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

  void AwakeEx() override;

  // ---- not used by the app
  // Stops all sounds. Keys whose clip comes from AddClip, ReplaceClip or _dataList stay silent until ReplaceClip gives
  // them a new clip.
  void ClearClipCachingData();
  void ClearAudioSource() { AllStop(); }

 private:
  struct SoundData {
    std::string category;
    std::string clip;  // silent if empty
  };
  // For a key without an entry in _audioDataList, returns a clip of the same name, in DefaultCategory.
  SoundData FindSound(std::string_view key) const;
  void PlayTogether(std::vector<std::string> keys);
  // Categories whose stored volumes are applied when the app starts.
  std::vector<std::string> _categoryList{std::string(DefaultCategory)};
  std::vector<SoundTypeData> _dataList;                          // the clips that have a category of their own
  std::map<std::string, SoundData, std::less<>> _audioDataList;  // by key
  double nextQueuedAt_ = 0;  // game time in seconds when the next group of sounds may play
  FIELDS(SoundManager, Component, _categoryList, _dataList)
};

// Replaces sounds until the app ends. With "tet/e_win" in one of the lists, the key "e_win" plays that clip.
class AddSoundData : public Component {
 public:
  std::string _addKey;          // of several components with the same _addKey, only the first has an effect
  bool _bAddEveryTime = false;  // ignores _addKey
  std::vector<std::string> _addList, _addListAOS;  // clips that replace sounds; both lists are used
  void SetData();
  void OnCreated() override { SetData(); }
  FIELDS(AddSoundData, Component, _addKey, _bAddEveryTime, _addList, _addListAOS)
};

// Plays one of these sounds in a woman's voice if `gender` is 2, and otherwise in a man's. The names are keys without
// the prefix "W_" or "M_".
void RandomPlaySound(int gender, const std::vector<std::string>& names);

}  // namespace plazio

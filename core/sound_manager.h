// The app's sounds by their keys in sounds.tsv, as loud as the player has set them.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

struct SoundTypeData {
  std::string _category;
  std::vector<std::string> _clipList;
};
RECORD(SoundTypeData, _category, _clipList)

class SoundManager : public MonoSingleton<SoundManager> {
 public:
  static constexpr std::string_view DefaultCategory = "Default";  // of all sounds

  // Seconds that it lasts, also one that repeats until it is stopped. 0 for a key that does not exist.
  static float PlaySound(std::string_view key, bool repeat = false);
  // For things that happen at once and are told one after the other, as at the end of a hand: each is heard half a
  // second after the one before, and the first at once.
  static void PlayQueued(const std::vector<std::string>& keys);  // together, as one of them
  static void Stop(std::string_view key);
  static void AllStop();

  static float GetVolume(std::string_view category = DefaultCategory);               // 0 to 1; at first it is 1
  static void SetVolume(float volume, std::string_view category = DefaultCategory);  // from now on, and for good

  // A key plays the clip of its name in sounds.tsv, unless it is given another one here, or a category of its own.
  bool Contains(const std::string& key) const;
  void AddClip(const std::string& key, const std::string& clip, const std::string& category);  // if there is none yet
  void ReplaceClip(const std::string& key, const std::string& clip);                           // if there is one
  void ClearClipCachingData();            // those keys are silent until they are given a clip again
  void ClearAudioSource() { AllStop(); }  // the sources are the engine's
  static std::string GetFileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

  void AwakeEx() override;

 private:
  struct SoundData {
    std::string category, clip;
  };
  SoundData Find(std::string_view key) const;
  void PlayAll(std::vector<std::string> keys);
  std::vector<std::string> _categoryList{std::string(DefaultCategory)};
  std::vector<SoundTypeData> _dataList;
  std::map<std::string, SoundData, std::less<>> _audioDataList;
  double nextQueuedAt_ = 0;  // game seconds
  FIELDS(SoundManager, Component, _categoryList, _dataList)
};

// Gives a scene sounds of its own: "tet/e_win" is heard in place of "e_win" from then on.
class AddSoundData : public Component {
 public:
  std::string _addKey;  // such a set is added once, wherever it stands
  bool _bAddEveryTime = false;
  std::vector<std::string> _addList, _addListAOS;
  void SetData();
  void OnCreated() override { SetData(); }
  FIELDS(AddSoundData, Component, _addKey, _bAddEveryTime, _addList, _addListAOS)
};

void RandomPlaySound(int gender, const std::vector<std::string>& names);  // one of them, in a woman's or a man's voice

}  // namespace plazio

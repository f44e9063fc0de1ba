// The app's sounds by their keys in sounds.tsv, as loud as the player has set them.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class SoundManager : public MonoSingleton<SoundManager> {
 public:
  static constexpr std::string_view DefaultCategory = "Default";  // of all sounds

  // Seconds that it lasts, also one that repeats until it is stopped. 0 for a key that does not exist.
  static float PlaySound(std::string_view key, bool repeat = false);
  // For things that happen at once and are told one after the other, as at the end of a hand: each is heard half a
  // second after the one before, and the first at once.
  static void PlayInTurn(const std::vector<std::string>& keys);  // together, as one of them
  static void Stop(std::string_view key);
  static void AllStop();

  static float GetVolume(std::string_view category = DefaultCategory);               // 0 to 1; at first it is 1
  static void SetVolume(float volume, std::string_view category = DefaultCategory);  // from now on, and for good

  void AwakeEx() override;

 private:
  void PlayAll(std::vector<std::string> keys);
  double nextTurn_ = 0;  // game seconds
  FIELDS(SoundManager, Component)
};

void RandomPlaySound(int gender, const std::vector<std::string>& names);  // one of them, in a woman's or a man's voice

}  // namespace plazio

#include "core/sound_manager.h"

#include "core/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

TEST_SCENE(SoundsPlayAtTheVolumeThatThePlayerChose) {
  EXPECT_EQ(SoundManager::GetVolume(), 1) << "a new player has no sound";
  EXPECT_NEAR(SoundManager::PlaySound("e_click"), 0.06, 0.01);
  EXPECT_EQ(SoundManager::PlaySound("e_nothing"), 0);
  EXPECT_EQ(SoundManager::PlaySound(""), 0);
  SoundManager::SetVolume(0.5f);
  EXPECT_EQ(PlayerPrefs::GetFloat("SoundManager_Default"), 0.5f);
  EXPECT_EQ(SoundManager::GetVolume(), 0.5f);
}

TEST_SCENE(ASoundKeyCanGetAnotherClip) {
  SoundManager& sounds = *SoundManager::Instance();
  Show(R"(<AddSoundData _addKey="tet" _addList="e_click"/>)");
  sounds.AddClip("bell", "e_win", "Bells");
  sounds.AddClip("bell", "e_click", "Default");
  EXPECT_EQ(SoundManager::PlaySound("bell"), SoundManager::PlaySound("e_win"));
  sounds.ReplaceClip("bell", "e_click");
  sounds.ReplaceClip("gong", "e_click");
  EXPECT_EQ(SoundManager::PlaySound("bell"), SoundManager::PlaySound("e_click"));
  EXPECT_TRUE(sounds.Contains("e_win") && !sounds.Contains("gong"));
  sounds.ClearClipCachingData();
  EXPECT_EQ(SoundManager::PlaySound("bell"), 0);
}

TEST_SCENE(QueuedSoundsPlayOneAfterAnother) {
  // Plays a further sound. Each sound gets the next id, so its id is the number of sounds so far, including itself.
  auto soundCount = [] { return Sound::Play("e_click").id; };
  const auto before = soundCount();
  // "1024" is the key of a sound, too.
  for (const char* key : {"kimbo_u", "e_win", "e_chip5"}) SoundManager::QueueTogether({key, "1024"});
  EXPECT_EQ(soundCount() - before, 3) << "queued sounds played at the same time";
  stage.Advance(0.6s);
  EXPECT_EQ(soundCount() - before, 6);
  stage.Advance(1s);
  EXPECT_EQ(soundCount() - before, 9);
}

}  // namespace
}  // namespace plazio

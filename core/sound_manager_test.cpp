#include "core/sound_manager.h"

#include "core/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

TEST_SCENE(PlaySoundReturnsTheLengthOfTheClip) {
  const double clickSeconds = 0.06;
  EXPECT_NEAR(SoundManager::PlaySound("e_click"), clickSeconds, 0.01);
  EXPECT_EQ(SoundManager::PlaySound("e_nothing"), 0);
  EXPECT_EQ(SoundManager::PlaySound(""), 0);
}

TEST_SCENE(TheVolumeThatThePlayerChoseIsStored) {
  EXPECT_EQ(SoundManager::GetVolume(), 1) << "a new player has no sound";
  SoundManager::SetVolume(0.5f);
  EXPECT_EQ(PlayerPrefs::GetFloat("SoundManager_Default"), 0.5f);
  EXPECT_EQ(SoundManager::GetVolume(), 0.5f);
}

TEST_SCENE(ASoundKeyCanGetAnotherClip) {
  SoundManager& sounds = *SoundManager::Instance();
  sounds.AddClip("bell", "e_win", "Bells");
  sounds.AddClip("bell", "e_click", "Default");  // ignored, because the key is known already
  EXPECT_EQ(SoundManager::PlaySound("bell"), SoundManager::PlaySound("e_win"));  // compares the clips' lengths
  sounds.ReplaceClip("bell", "e_click");
  sounds.ReplaceClip("gong", "e_click");  // ignored, because the key is unknown
  EXPECT_EQ(SoundManager::PlaySound("bell"), SoundManager::PlaySound("e_click"));
  EXPECT_TRUE(sounds.Contains("e_win"));
  EXPECT_FALSE(sounds.Contains("gong"));
}

TEST_SCENE(ChangedSoundsCanBeSilenced) {
  SoundManager& sounds = *SoundManager::Instance();
  sounds.AddClip("bell", "e_win", "Bells");
  // Gives "e_click" the clip that it already has. The key now counts as changed, so ClearClipCachingData silences it.
  Show(R"(<AddSoundData _addKey="tet" _addList="e_click"/>)");
  sounds.ClearClipCachingData();
  EXPECT_EQ(SoundManager::PlaySound("bell"), 0);
  EXPECT_EQ(SoundManager::PlaySound("e_click"), 0) << "AddSoundData did not set the clip of its sound";
}

TEST_SCENE(GroupsOfQueuedSoundsPlayOneAfterAnother) {
  SoundCounter sounds;
  for (const char* key : {"kimbo_u", "e_win", "e_chip5"}) SoundManager::QueueSimultaneousSounds({key, "e_card"});
  EXPECT_EQ(sounds.CountNew(), 2u) << "a group did not wait for the previous one";
  for (const char* group : {"second", "third"}) {
    stage.RunFor(0.6s);  // each group begins half a second after the previous one
    EXPECT_EQ(sounds.CountNew(), 2u) << group;
  }
}

}  // namespace
}  // namespace plazio

#include "core/sound_manager.h"

#include "core/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

TEST_SCENE(SoundsAreAsLoudAsThePlayerLikes) {
  EXPECT_EQ(SoundManager::GetVolume(), 1) << "a new player hears something";
  EXPECT_NEAR(SoundManager::PlaySound("e_click"), 0.06, 0.01);
  EXPECT_EQ(SoundManager::PlaySound("e_nothing"), 0);
  EXPECT_EQ(SoundManager::PlaySound(""), 0);
  SoundManager::SetVolume(0.5f);
  EXPECT_EQ(PlayerPrefs::GetFloat("SoundManager_Default"), 0.5f);
  EXPECT_EQ(SoundManager::GetVolume(), 0.5f);
}

}  // namespace
}  // namespace plazio

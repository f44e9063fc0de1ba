// Sounds last as long as they should, and the audio device is open only while something can be heard.
#include "engine/services/sound.h"

#include <SDL_mixer.h>

#include <sstream>

#include "engine/run/testing.h"

namespace engine {
namespace {

struct Jingle : Component {
  int played = 0;
  Routine Play() {
    for (; played < 2; ++played) co_await Sound::Play("e_chip5");
  }
};

class SoundTest : public SceneTest {
 public:
  SoundTest() { setenv("SDL_AUDIODRIVER", "dummy", true); }
  void CreateSound(bool hasDevice = true) {
    sound = std::make_unique<Sound>(hasDevice);
    sound->repeatLimitClock = [this] { return now; };
    packages = std::make_unique<Packages>();
    packages->MountBundledPackages();
  }
  bool IsDeviceOpen() { return Mix_QuerySpec(nullptr, nullptr, nullptr); }
  Sound::Clock::time_point now{1h};  // the time of repeatLimitClock
  std::unique_ptr<Sound> sound;
  std::unique_ptr<Packages> packages;
};

TEST_F(SoundTest, ASoundLastsAsLongWithoutAnAudioDevice) {
  for (bool hasDevice : {true, false}) {
    packages.reset();
    sound.reset();
    CreateSound(hasDevice);
    EXPECT_EQ(Sound::Length("e_chip5"), 0.75s);
    PlayingSound once = Sound::Play("e_chip5"), other = Sound::Play("e_In"),
                 loop = Sound::Play("LobbyBGM", {.loop = true});
    EXPECT_EQ(IsDeviceOpen(), hasDevice);
    stage.Advance(0.7s);
    EXPECT_FALSE(once.IsOver());
    Sound::Stop("e_chip5");
    EXPECT_TRUE(once.IsOver());
    EXPECT_TRUE(other.IsOver()) << "a sound of 0.70 s has not ended";
    stage.Advance(100s);
    EXPECT_FALSE(loop.IsOver());
    PlayingSound again = Sound::Play("LobbyBGM", {.loop = true});
    EXPECT_TRUE(loop.IsOver()) << "two pieces of music play at the same time";
    loop.Stop();
    EXPECT_FALSE(again.IsOver());
    again.Stop();
    EXPECT_TRUE(again.IsOver());

    Jingle& jingle = NewObject(stage.SceneRoot()).Add<Jingle>();
    jingle.Start(jingle.Play());
    stage.Advance(0.8s);
    EXPECT_EQ(jingle.played, 1);
    stage.Advance(0.8s);
    EXPECT_EQ(jingle.played, 2);
  }
}

TEST_F(SoundTest, AMutedGameClosesTheAudioDevice) {
  CreateSound();
  Sound::SetVolume("Default", 0);
  Sound::Play("LobbyBGM", {.loop = true});
  Sound::Play("emo_Heart", {.loop = true});
  Sound::Play("e_win");
  EXPECT_FALSE(IsDeviceOpen());
  Sound::SetVolume("Default", 0.5f);
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_EQ(Mix_Playing(-1), 1) << "a short sound that began while the game was muted is heard later";
  EXPECT_EQ(Mix_Volume(0, -1), MIX_MAX_VOLUME / 2);
  Sound::SetVolume("Default", 1);
  EXPECT_EQ(Mix_VolumeMusic(-1), MIX_MAX_VOLUME);
  Sound::Stop("LobbyBGM");
  Sound::SetVolume("Default", 0.5f);
  EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT) << "music that was stopped began again";
  Sound::SetVolume("Default", 0);
  EXPECT_FALSE(IsDeviceOpen());
}

TEST_F(SoundTest, TheAudioDeviceClosesAfterALongSilence) {
  CreateSound();
  PlayingSound loop = Sound::Play("emo_Heart", {.loop = true});
  stage.Advance(25s);
  EXPECT_TRUE(IsDeviceOpen());
  loop.Stop();
  stage.Advance(5s);
  Sound::Play("e_In");
  stage.Advance(9s);
  EXPECT_TRUE(IsDeviceOpen());
  stage.Advance(20s);
  now += 20s;
  EXPECT_FALSE(IsDeviceOpen());
  Sound::Play("e_In");
  EXPECT_EQ(Mix_Playing(-1), 1);
}

TEST_F(SoundTest, AnAppInTheBackgroundIsSilent) {
  CreateSound();
  Sound::Play("LobbyBGM", {.loop = true});
  stage.SetAppInBackground(true);
  Sound::Play("e_win");
  EXPECT_FALSE(IsDeviceOpen());
  stage.SetAppInBackground(false);
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_EQ(Mix_Playing(-1), 0);
}

TEST_F(SoundTest, TheNumberOfSimultaneousSoundsIsLimited) {
  CreateSound();
  for (int step = 0; step < 3; ++step) {  // the steps of a late frame
    Sound::Play("QN_LevelUp");
    stage.Step(0.1s);
  }
  EXPECT_EQ(Mix_Playing(-1), 1) << "a sound that began several times at one moment plays more than once";
  for (int card = 0; card < 10; ++card) {  // as when cards are dealt
    now += 20ms;
    Sound::Play("QN_LevelUp");
  }
  EXPECT_EQ(Mix_Playing(-1), 4) << "of a quick series of one sound, not exactly four play together";
  for (int i = 0; i < 100; ++i) Sound::Play("QN_LevelUp", {.loop = true});
  EXPECT_EQ(Mix_Playing(-1), 64);
  Sound::Stop("QN_LevelUp");
  EXPECT_EQ(Mix_FadingChannel(63), MIX_FADING_OUT);
  packages->UnmountAndDestroyObjects("core");  // ends its sounds without fading them out
  EXPECT_EQ(Mix_Playing(-1), 0);
}

// A sound that cannot be played is logged as an error, which fails the test.
TEST_F(SoundTest, EverySoundOfTheAppCanBePlayed) {
  CreateSound();
  std::istringstream list(packages->ReadIfExists("sounds.tsv"));
  int played = 0;
  for (std::string line; std::getline(list, line);) {
    if (line.empty() || line[0] == '#') continue;
    Sound::Play(line.substr(0, line.find('\t')));
    ++played;
    stage.Step(100s);
  }
  EXPECT_GT(played, 100);
}

TEST_F(SoundTest, AMissingSoundEndsAtOnce) {
  CreateSound();
  EXPECT_TRUE(Sound::Play("no such sound").IsOver());
  EXPECT_EQ(Sound::Length("no such sound"), 0s);
  sound->AddSounds("broken\tbroken.ogg\teffect\tcore\t0.5\nmusic\tbroken.ogg\tmusic\tcore\t0.5\n");
  sound->loadFile = [](const std::string&) { return "<html>"; };
  ExpectError("sound broken.ogg");
  ExpectError("music broken.ogg");
  for (auto name : {"broken", "broken", "music"}) EXPECT_FALSE(Sound::Play(name).IsOver());
}

}  // namespace
}  // namespace engine

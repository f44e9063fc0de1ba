#include "engine/services/sound.h"

#include <SDL_mixer.h>

#include <sstream>

#include "engine/run/testing.h"

namespace engine {
namespace {

// Arguments of SDL_mixer's functions.
constexpr int firstChannel = 0, allChannels = -1, onlyReturnVolume = -1;

struct Jingle : Component {  // plays two sounds of 0.75 s, one after the other
  int endedSoundCount = 0;
  Routine Play() {
    for (; endedSoundCount < 2; ++endedSoundCount) co_await Sound::Play("e_chip5");
  }
};

class SoundTest : public SceneTest {
 public:
  SoundTest() { setenv("SDL_AUDIODRIVER", "dummy", /*overwrite=*/1); }
  void CreateSound(bool hasDevice = true) {  // also mounts the packages, which contain the sounds
    sound = std::make_unique<Sound>(hasDevice);
    sound->repeatLimitClock = [this] { return repeatLimitClockTime; };
    packages = std::make_unique<Packages>();
    packages->MountBundledPackages();
  }
  bool IsDeviceOpen() { return Mix_QuerySpec(nullptr, nullptr, nullptr); }
  int HeardSoundCount() { return Mix_Playing(allChannels); }  // music is not counted
  // Only the tests advance this clock. Until they do, a short sound is heard only once. The clock does not begin at 0,
  // because a sound that was never played counts as started at 0.
  Sound::RepeatLimitClock::time_point repeatLimitClockTime{1h};
  std::unique_ptr<Sound> sound;
  std::unique_ptr<Packages> packages;
};

// Without an audio device, sounds last as long as with one.
class SoundEndTest : public SoundTest, public testing::WithParamInterface<bool> {
 public:
  SoundEndTest() { CreateSound(hasDevice); }
  const bool hasDevice = GetParam();
};
INSTANTIATE_TEST_SUITE_P(Sound, SoundEndTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "WithDevice" : "WithoutDevice"; });

TEST_P(SoundEndTest, ASoundEndsAfterItsLengthOrWhenItIsStopped) {
  EXPECT_EQ(Sound::Length("e_chip5"), 0.75s);
  PlayingSound chips = Sound::Play("e_chip5"), sitDown = Sound::Play("e_In");
  EXPECT_EQ(IsDeviceOpen(), hasDevice);
  stage.RunFor(0.7s);
  EXPECT_TRUE(sitDown.IsOver()) << "a sound of 0.70 s did not end";
  EXPECT_FALSE(chips.IsOver()) << "a sound of 0.75 s ended too early";
  Sound::Stop("e_chip5");
  EXPECT_TRUE(chips.IsOver());
}

TEST_P(SoundEndTest, MusicRepeatsUntilOtherMusicBegins) {
  PlayingSound music = Sound::Play("LobbyBGM", {.loop = true});
  stage.RunFor(100s);  // longer than the music
  EXPECT_FALSE(music.IsOver());
  PlayingSound newMusic = Sound::Play("LobbyBGM", {.loop = true});
  EXPECT_TRUE(music.IsOver()) << "two pieces of music play at the same time";
  music.Stop();  // must not stop the new music
  EXPECT_FALSE(newMusic.IsOver());
  newMusic.Stop();
  EXPECT_TRUE(newMusic.IsOver());
}

TEST_P(SoundEndTest, ARoutineCanWaitForASound) {
  Jingle& jingle = NewObject(stage.SceneRoot()).Add<Jingle>();
  jingle.Start(jingle.Play());
  stage.RunFor(0.8s);
  EXPECT_EQ(jingle.endedSoundCount, 1);
  stage.RunFor(0.8s);
  EXPECT_EQ(jingle.endedSoundCount, 2);
}

TEST_F(SoundTest, AMutedGameClosesTheAudioDevice) {
  CreateSound();
  Sound::SetVolume("Default", 0);
  Sound::Play("LobbyBGM", {.loop = true});
  EXPECT_FALSE(IsDeviceOpen()) << "a muted sound opened the device";
  Sound::SetVolume("Default", 1);
  EXPECT_TRUE(IsDeviceOpen());
  Sound::SetVolume("Default", 0);
  EXPECT_FALSE(IsDeviceOpen());
}

TEST_F(SoundTest, OnlyLoopsAreHeardWhenTheGameIsNoLongerMuted) {
  CreateSound();
  Sound::SetVolume("Default", 0);
  Sound::Play("LobbyBGM", {.loop = true});
  Sound::Play("emo_Heart", {.loop = true});
  Sound::Play("e_win");
  Sound::SetVolume("Default", 0.5f);
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_EQ(HeardSoundCount(), 1) << "a short sound that began while the game was muted is heard later";
  EXPECT_EQ(Mix_Volume(firstChannel, onlyReturnVolume), MIX_MAX_VOLUME / 2) << "the loop has the wrong volume";
}

TEST_F(SoundTest, AVolumeChangeAffectsPlayingSounds) {
  CreateSound();
  Sound::Play("LobbyBGM", {.loop = true});
  Sound::Play("emo_Heart", {.loop = true});
  Sound::SetVolume("Default", 0.5f);
  EXPECT_EQ(Mix_VolumeMusic(onlyReturnVolume), MIX_MAX_VOLUME / 2);
  EXPECT_EQ(Mix_Volume(firstChannel, onlyReturnVolume), MIX_MAX_VOLUME / 2);
}

TEST_F(SoundTest, AVolumeChangeDoesNotRestartStoppedMusic) {
  CreateSound();
  Sound::Play("LobbyBGM", {.loop = true});
  Sound::Stop("LobbyBGM");
  Sound::SetVolume("Default", 0.5f);
  EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT);
}

// The device closes after 10 s of silence, which is checked every 10 s.
TEST_F(SoundTest, TheAudioDeviceClosesAfterALongSilence) {
  CreateSound();
  PlayingSound loop = Sound::Play("emo_Heart", {.loop = true});
  stage.RunFor(25s);
  EXPECT_TRUE(IsDeviceOpen());
  loop.Stop();
  stage.RunFor(1s);
  // The last check that heard the loop was at 20 s. Without this sound, the check at 30 s would close the device.
  Sound::Play("e_In");
  stage.RunFor(9s);
  EXPECT_TRUE(IsDeviceOpen());
  stage.RunFor(20s);
  EXPECT_FALSE(IsDeviceOpen());

  repeatLimitClockTime += 20s;  // otherwise the same sound would not be heard again
  Sound::Play("e_In");
  EXPECT_EQ(HeardSoundCount(), 1) << "the device did not open again";
}

TEST_F(SoundTest, AnAppInTheBackgroundIsSilent) {
  CreateSound();
  Sound::Play("LobbyBGM", {.loop = true});
  stage.SetAppInBackground(true);
  Sound::Play("e_win");
  EXPECT_FALSE(IsDeviceOpen());
  stage.SetAppInBackground(false);
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_EQ(HeardSoundCount(), 0) << "a short sound that began in the background is heard later";
}

TEST_F(SoundTest, TheSameSoundBeginsAtMostOnceIn50Milliseconds) {
  CreateSound();
  for (int step = 0; step < 3; ++step) {  // the steps of a late frame, which all run at the same moment
    Sound::Play("QN_LevelUp");
    stage.Step(0.1s);
  }
  EXPECT_EQ(HeardSoundCount(), 1) << "a sound that began several times at one moment plays more than once";
  for (int card = 0; card < 10; ++card) {  // dealing cards plays the same sound every 20 ms
    repeatLimitClockTime += 20ms;
    Sound::Play("QN_LevelUp");
  }
  EXPECT_EQ(HeardSoundCount(), 1 + 3);  // three more at 60, 120 and 180 ms
}

TEST_F(SoundTest, TheNumberOfSimultaneousSoundsIsLimited) {
  CreateSound();
  const int maxSimultaneousSounds = 64;
  for (int i = 0; i < 100; ++i) Sound::Play("QN_LevelUp", {.loop = true});  // loops may begin at the same moment
  EXPECT_EQ(HeardSoundCount(), maxSimultaneousSounds);
}

TEST_F(SoundTest, AStoppedSoundFadesOut) {
  CreateSound();
  for (int i = 0; i < 2; ++i) Sound::Play("QN_LevelUp", {.loop = true});
  Sound::Stop("QN_LevelUp");
  EXPECT_EQ(Mix_FadingChannel(firstChannel), MIX_FADING_OUT);
  EXPECT_EQ(Mix_FadingChannel(firstChannel + 1), MIX_FADING_OUT) << "only one of two equal sounds was stopped";
}

TEST_F(SoundTest, TheSoundsOfAnUnmountedPackageEndAtOnce) {
  CreateSound();
  Sound::Play("QN_LevelUp", {.loop = true});
  EXPECT_EQ(HeardSoundCount(), 1);
  packages->UnmountAndDestroyObjects("core");  // has the sound's file
  EXPECT_EQ(HeardSoundCount(), 0);
}

// A sound that cannot be played is logged as an error, which fails the test.
TEST_F(SoundTest, EverySoundOfTheAppCanBePlayed) {
  CreateSound();
  std::istringstream list(packages->ReadIfExists("sounds.tsv"));
  int played = 0;
  for (std::string line; std::getline(list, line);) {
    if (line.empty() || line[0] == '#') continue;
    const std::string name = line.substr(0, line.find('\t'));
    EXPECT_GT(Sound::Length(name), 0s) << name << " would not be played";
    Sound::Play(name);
    ++played;
    stage.Step(100s);  // the device closes after this silence, so there is always a free channel
  }
  EXPECT_GT(played, 100) << "sounds are missing in the list";
}

TEST_F(SoundTest, AMissingSoundEndsAtOnce) {
  CreateSound();
  EXPECT_TRUE(Sound::Play("no such sound").IsOver());
  EXPECT_EQ(Sound::Length("no such sound"), 0s);
}

TEST_F(SoundTest, ADamagedSoundLastsAsLongAsTheSoundListSays) {
  CreateSound();
  sound->AddSounds("broken\tbroken.ogg\teffect\tcore\t0.5\nmusic\tbroken.ogg\tmusic\tcore\t0.5\n");
  sound->loadFile = [](const std::string&) { return "<html>"; };
  ExpectError("sound broken.ogg");  // only once, although the sound is played twice
  ExpectError("music broken.ogg");
  for (auto name : {"broken", "broken", "music"}) {
    repeatLimitClockTime += 1s;  // otherwise the same sound would not begin again
    PlayingSound playing = Sound::Play(name);
    stage.RunFor(0.4s);
    EXPECT_FALSE(playing.IsOver()) << name;
    stage.RunFor(0.2s);
    EXPECT_TRUE(playing.IsOver()) << name;
  }
}

}  // namespace
}  // namespace engine

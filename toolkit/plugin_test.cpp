#include "toolkit/plugin.h"

#include "engine/run/testing.h"
#include "platform/simulated/android.h"
#include "platform/simulated/photos.h"

namespace plazio {
namespace {

TEST(Plugin, UsesThePhoneIfThereIsOne) {
  EXPECT_FALSE(Plugin::IsInstalled("com.korvex.xito"));
  EXPECT_EQ(Plugin::GetUserAgent(), "");
  Plugin::OpenSMS("9029", "DT 5");

  SimulatedAndroid android;
  android.installedPackages = {"com.korvex.xito"};
  android.userAgent = "phone";
  EXPECT_TRUE(Plugin::IsInstalled("com.korvex.xito"));
  EXPECT_EQ(Plugin::GetUserAgent(), "phone");
  Plugin::OpenApp("com.korvex.xito");
  Plugin::OpenApp("com.korvex.tuvo");
  EXPECT_EQ(android.openedPackages, std::vector<std::string>{"com.korvex.xito"});
  Plugin::OpenSMS("9029", "DT 5");
  EXPECT_EQ(android.textMessages, std::vector<std::string>{"9029: DT 5"});
}

class Line : public Component {
 public:
  void OnNetworkDisconnect() { ++drops; }
  int drops = 0;
  FIELDS(Line, Component, OnNetworkDisconnect)
};
COMPONENT(Line)

TEST_SCENE(TheRegisteredObjectIsToldWhenTheNetworkIsLost) {
  SimulatedAndroid android;
  Line& line = NewObject(stage.SceneRoot(), "core").Add<Line>();
  Plugin::AddNetworkConnectHandler(line.object);
  android.LoseNetwork();
  EXPECT_EQ(line.drops, 1);
  Plugin::RemoveNetworkConnectHandler(line.object);
  android.LoseNetwork();
  EXPECT_EQ(line.drops, 1);
}

class Album : public Component, public IPhotoReceiver {
 public:
  void OnPhoto(const std::string& path) override { paths.push_back(path); }
  std::vector<std::string> paths;
  FIELDS(Album, Component)
};
COMPONENT(Album)

TEST_SCENE(APhotoGoesToTheObjectThatRequestedIt) {
  SimulatedPhotos photos;
  photos.cameraPhoto = "/tmp/me.png";
  photos.folder = "/nowhere";
  Album& album = stage.Add<Album>();
  NativeCameraApi::CallCamera(album.object);
  NativeCameraApi::CallGallary(album.object);
  EXPECT_EQ(album.paths, (std::vector<std::string>{"/tmp/me.png", ""}));
}

}  // namespace
}  // namespace plazio

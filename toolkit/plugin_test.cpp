#include "toolkit/plugin.h"

#include "engine/run/testing.h"
#include "platform/simulated/android.h"
#include "platform/simulated/photos.h"

namespace plazio {
namespace {

TEST(Plugin, DoesNothingWithoutAPhone) {
  EXPECT_FALSE(Plugin::IsInstalled("com.korvex.xito"));
  EXPECT_EQ(Plugin::GetUserAgent(), "");
  Plugin::OpenSMS("9029", "DT 5");  // must not crash
}

TEST(Plugin, CallsThePhone) {
  SimulatedAndroid android;
  android.installedPackages = {"com.korvex.xito"};
  android.userAgent = "phone";
  EXPECT_TRUE(Plugin::IsInstalled("com.korvex.xito"));
  EXPECT_EQ(Plugin::GetUserAgent(), "phone");
  Plugin::OpenApp("com.korvex.xito");
  Plugin::OpenApp("com.korvex.tuvo");  // not installed
  EXPECT_EQ(android.openedPackages, std::vector<std::string>{"com.korvex.xito"});
  Plugin::OpenSMS("9029", "DT 5");
  EXPECT_EQ(android.textMessages, std::vector<std::string>{"9029: DT 5"});
}

class DisconnectCounter : public Component {
 public:
  void OnNetworkDisconnect() { ++disconnects; }
  int disconnects = 0;
  FIELDS(DisconnectCounter, Component, OnNetworkDisconnect)
};
COMPONENT(DisconnectCounter)

TEST_SCENE(OnlyRegisteredObjectsAreCalledWhenTheNetworkIsLost) {
  SimulatedAndroid android;
  DisconnectCounter& counter = NewObject(stage.SceneRoot(), "core").Add<DisconnectCounter>();
  Plugin::AddNetworkConnectHandler(counter.object);
  android.ReportNetworkLoss();
  EXPECT_EQ(counter.disconnects, 1);
  Plugin::RemoveNetworkConnectHandler(counter.object);
  android.ReportNetworkLoss();
  EXPECT_EQ(counter.disconnects, 1);
}

class PhotoReceiver : public Component, public IPhotoReceiver {
 public:
  void OnPhotoOrCancel(const std::string& path) override { paths.push_back(path); }
  std::vector<std::string> paths;
  FIELDS(PhotoReceiver, Component)
};
COMPONENT(PhotoReceiver)

TEST_SCENE(APhotoGoesToTheObjectThatRequestedIt) {
  SimulatedPhotos photos;
  photos.cameraPhotoPath = "/tmp/me.png";
  photos.galleryFolder = "/nowhere";  // an empty gallery, so the player can only cancel
  PhotoReceiver& receiver = stage.Create<PhotoReceiver>();
  NativeCameraApi::CallCamera(receiver.object);
  NativeCameraApi::CallGallary(receiver.object);
  EXPECT_EQ(receiver.paths, (std::vector<std::string>{"/tmp/me.png", ""}));
}

}  // namespace
}  // namespace plazio

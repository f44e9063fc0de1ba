#include "widgets/profile_photo.h"

#include "core/testing.h"
#include "engine/run/test_web_server.h"
#include "toolkit/downloads.h"
#include "widgets/round_texture.h"

namespace plazio {
namespace {

constexpr int man = 1, woman = 2;  // avatarID

TEST_SCENE(PlayersPhotosHaveRoundCorners) {
  Object& shown = Show(R"(
    <Panel>
      <Sprite picture="row" size="560 180"/>
      <UIRoundTexture.ProfilePhotoComponent name="man" at="-180 0" size="120 120" round="60"/>
      <UIRoundTexture.ProfilePhotoComponent name="woman" size="120 120" round="20"/>
      <UIRoundTexture.ProfilePhotoComponent name="unknown" at="180 0" size="120 120"/>
    </Panel>)");
  auto photo = [&](const char* name) { return shown.FindDescendant(name)->Get<ProfilePhotoComponent>(); };
  photo("man")->SetInfo(ProfilePhotoInfo{man, ""});
  photo("woman")->SetInfo(ProfilePhotoInfo{woman, ""});
  photo("unknown")->SetInfo({});
  stage.Step();
  screen.DrawToBackBufferIfChanged();
  const Image picture = screen.TakeScreenshot();
  constexpr int centreX = 640 - 180, centreY = 360;  // the man's photo
  constexpr int nearEdge = 57, beyondEdge = 65;      // distances from the centre; the photo has a radius of 60
  const auto background = picture.At(centreX - beyondEdge, centreY - nearEdge);
  EXPECT_EQ(picture.At(centreX - nearEdge, centreY - nearEdge), background) << "the corner of the photo is not cut off";
  EXPECT_FALSE(picture.At(centreX, centreY - nearEdge) == background) << "the photo does not reach its edge";
}

TEST(ProfilePhoto, UrlsAreCorrectedAndChecked) {
  const struct {
    const char *url, *corrected;
    bool isValid;
  } cases[] = {
      {"http://a.vn/b.png", "http://a.vn/b.png", true},    {"http://a.vn//b.png", "https://a.vn/b.png", true},
      {"https://a.vn//b.png", "https://a.vn/b.png", true}, {"https://a.vn//b//c.png", "https://a.vn/b//c.png", false},
      {"ftp://a.vn/b.png", "ftp://a.vn/b.png", false},     {"b.png", "b.png", false}};
  for (const auto& c : cases) {
    EXPECT_EQ(RepairPhotoUrl(c.url), c.corrected);
    EXPECT_EQ(IsVaildURL(RepairPhotoUrl(c.url)), c.isValid) << c.url;
  }
}

struct ProfilePhotoTest : SceneTest {
  // The server's photos at "/wide…" are wide.
  static constexpr int normalPhotoWidth = 30, widePhotoWidth = 60;
  TestWebServer server{[this](const TestRequest& request) {
    if (request.path == "/none.png") return TestWebServer::MakeResponse("", "404 Not Found");
    const int width = request.path.starts_with("/wide") ? widePhotoWidth : normalPhotoWidth;
    return TestWebServer::MakeResponse(Image(width, 30).EncodePng());
  }};
  ProfilePhotoComponent& NewPhoto() {
    return *Show(R"(<Photo.ProfilePhotoComponent size="60 60"/>)").Get<ProfilePhotoComponent>();
  }
  static const Photo& PhotoOf(ProfilePhotoComponent& component) { return *component.object.Get<Photo>(); }
};

TEST_F(ProfilePhotoTest, APhotoAndItsCopyShowTheLatestPlayer) {
  ProfilePhotoComponent& photo = NewPhoto();
  ProfilePhotoComponent& copy = NewPhoto();
  photo.SetInfo(ProfilePhotoInfo{woman, server.url + "/photo.png"});
  EXPECT_EQ(PhotoOf(photo).picture, "avatar-unknown");
  photo.SetInfo(ProfilePhotoInfo{woman, server.url + "/wide.png"});
  copy.CopyProfile(photo);
  RunUntil("the photo", [&] { return bool(PhotoOf(copy).image); });
  EXPECT_EQ(PhotoOf(photo).image.Width(), widePhotoWidth);
  EXPECT_EQ(PhotoOf(copy).image.Width(), widePhotoWidth);
}

TEST_F(ProfilePhotoTest, ALoadedPhotoAppearsImmediatelyInOtherPlaces) {
  ProfilePhotoComponent& photo = NewPhoto();
  photo.SetInfo(ProfilePhotoInfo{woman, server.url + "/wide.png"});
  RunUntil("the photo", [&] { return bool(PhotoOf(photo).image); });
  ProfilePhotoComponent& seat = NewPhoto();
  seat.SetInfo(ProfilePhotoInfo{woman, server.url + "/wide.png"});
  EXPECT_EQ(PhotoOf(seat).image.Width(), widePhotoWidth);
}

TEST_F(ProfilePhotoTest, ADownloadDoesNotReplaceAChosenPhoto) {
  ProfilePhotoComponent& photo = NewPhoto();
  ProfilePhotoComponent& copy = NewPhoto();
  photo.SetInfo(ProfilePhotoInfo{woman, server.url + "/other.png"});
  copy.CopyProfile(photo);
  constexpr int chosenWidth = 90;
  copy.SetTexturePhoto(Image(chosenWidth, chosenWidth));
  RunUntil("the downloaded photo", [&] { return PhotoOf(photo).image.Width() == normalPhotoWidth; });
  EXPECT_EQ(PhotoOf(copy).image.Width(), chosenWidth) << "a downloaded photo replaced the chosen one";
}

TEST_F(ProfilePhotoTest, AfterAFailedDownloadTheUnknownPictureStays) {
  ProfilePhotoComponent& photo = NewPhoto();
  photo.SetInfo(ProfilePhotoInfo{man, server.url + "/none.png"});
  RunUntil("the info is cleared after the failed download", [&] { return !photo.GetInfo(); });
  EXPECT_EQ(PhotoOf(photo).picture, "avatar-unknown");
}

TEST_F(ProfilePhotoTest, AnInvalidAvatarIsAMan) {
  ProfilePhotoComponent& photo = NewPhoto();
  ExpectError("AvatarID Error / AvatarID = 3");
  photo.SetInfo(ProfilePhotoInfo{3, ""});
  EXPECT_EQ(PhotoOf(photo).picture, "avatar-man");
}

TEST_F(ProfilePhotoTest, ALatePhotoDoesNotReplaceANewerOne) {
  ProfilePhotoComponent& row = NewPhoto();
  ProfilePhotoComponent& copy = NewPhoto();
  row.SetInfo(ProfilePhotoInfo{woman, server.url + "/ha.png"});
  copy.CopyProfile(row);
  row.SetInfo(ProfilePhotoInfo{man, server.url + "/wide-minh.png"});
  RunUntil("both photos", [&] { return PhotoOf(row).image && PhotoOf(copy).image; });
  EXPECT_EQ(PhotoOf(row).image.Width(), widePhotoWidth);
  EXPECT_EQ(PhotoOf(copy).image.Width(), normalPhotoWidth);
}

TEST_F(ProfilePhotoTest, AHiddenPhotoStaysHiddenWhenItsDownloadEnds) {
  ProfilePhotoComponent& photo = NewPhoto();
  photo.SetInfo(ProfilePhotoInfo{woman, server.url + "/ha.png"});
  photo.object.SetActive(false);
  RunUntil("the photo", [&] { return bool(PhotoOf(photo).image); });
  EXPECT_FALSE(photo.object.IsActive());
}

TEST_F(ProfilePhotoTest, ALatePhotoDoesNotReplaceTheUnknownPicture) {
  ProfilePhotoComponent& row = NewPhoto();
  ProfilePhotoComponent& other = NewPhoto();
  row.SetInfo(ProfilePhotoInfo{woman, server.url + "/lan.png"});
  row.SetInfo({});
  other.SetInfo(ProfilePhotoInfo{woman, server.url + "/lan.png"});
  // `row` and `other` wait for the same download, which is reported to `row` first.
  RunUntil("the photo", [&] { return bool(PhotoOf(other).image); });
  EXPECT_EQ(PhotoOf(row).picture, "avatar-unknown");
}

TEST_F(ProfilePhotoTest, APhotoIsDownloadedAgainAfterAllDownloadsWereCancelled) {
  ProfilePhotoComponent& own = NewPhoto();
  ProfilePhotoComponent& row = NewPhoto();
  own.SetInfo(ProfilePhotoInfo{woman, server.url + "/wide.png"});
  row.SetInfo(ProfilePhotoInfo{man, server.url + "/row.png"});
  Downloads::StopAllRequest();  // a list does this when it turns its page, and removes its rows
  row.object.DestroyAtFrameEnd();
  RunUntil("the photo", [&] { return bool(PhotoOf(own).image); });
  EXPECT_EQ(PhotoOf(own).image.Width(), widePhotoWidth);
}

}  // namespace
}  // namespace plazio

#include "devtools/kit/resource_manager.h"

#include "toolkit/testing.h"

namespace plazio {
namespace {

struct ResourceManagerTest : DownloadsTest {
  bool Load(const std::string& resources) {
    SetPage("/catalogue", R"({"cdnUrl": ")" + server->url + R"(//", "resources": [)" + resources + "]}");
    std::optional<bool> isLoaded;
    ResourceManager::Instance()->LoadAsync(server->url + "/catalogue", [&](bool result) { isLoaded = result; });
    RunUntil([&] { return isLoaded.has_value(); });
    return *isLoaded;
  }
  std::string GetFile(const std::string& name, const std::string& category) {
    std::optional<std::string> file;
    ResourceManager::Instance()->GetFileAsync(name, category,
                                              [&](std::optional<std::string> bytes) { file = bytes.value_or("none"); });
    RunUntil([&] { return file.has_value(); });
    return *file;
  }
};

TEST_F(ResourceManagerTest, FilesAreKeptUntilTheirVersionRises) {
  auto entry = [](int version) {
    return R"({"name": "a.txt", "category": "logo", "type": "text", "version": )" + std::to_string(version) + "}";
  };
  EXPECT_THROW(GetFile("a.txt", "logo"), std::logic_error);
  SetPage("/a.txt", "one");
  ASSERT_TRUE(Load(entry(1)));
  EXPECT_EQ(GetFile("a.txt", "logo"), "one");
  SetPage("/a.txt", "two");
  Load(entry(1));
  EXPECT_EQ(GetFile("a.txt", "logo"), "one");
  // The version rises with the first of these loads. The second one must not make the old file count as current.
  Load(entry(2));
  Load(entry(2));
  EXPECT_EQ(GetFile("a.txt", "logo"), "two");
  Load("");
  EXPECT_EQ(GetFile("a.txt", "logo"), "none");
  EXPECT_TRUE(ResourceManager::ExistsInCache("a.txt", "logo"));
  ResourceManager::Instance()->CleanUpUnnecessaryFiles();
  EXPECT_FALSE(ResourceManager::ExistsInCache("a.txt", "logo"));
  EXPECT_THROW(ResourceManager::Instance()->GetResourceList("logo"), std::out_of_range);
}

TEST_F(ResourceManagerTest, AnEntryWithLanguagesHasOneFilePerLanguage) {
  Load(R"({"name": "t.png", "category": "logo", "type": "image", "version": 1, "urlResourcePath": "/img/",
           "localization": ["en", "ko"]})");
  SetPage("/img/ko/t.png", MakePng(30));
  Image image;
  ResourceManager::Instance()->GetTextureAsync("t.png", "logo", LocalizationCode::KO, [&](Image i) { image = i; });
  RunUntil([&] { return bool(image); });
  EXPECT_EQ(ResourceManager::Instance()->GetResourceListWithType("image").size(), 2u);
  EXPECT_TRUE(ResourceManager::ExistsInCache("t.png", "logo/ko"));
}

TEST_F(ResourceManagerTest, AnInvalidCatalogueListsNoFiles) {
  const char* entries[] = {
      R"({"name": "a", "category": "c", "type": "t", "version": 1.0})",
      R"({"name": "a", "category": "c", "type": "t", "version": 3000000000})",
      R"({"name": "a", "category": "c", "type": "t", "version": 1, "urlResourcePath": null})",
      R"({"name": "a", "category": "c", "type": "t", "version": 1}, {"name": "a", "category": "c", "type": "u", "version": 2})",
      R"("a")"};
  for (const char* entry : entries) {
    ExpectError("Failed to parse a metadata");
    EXPECT_TRUE(Load(entry)) << entry;
    EXPECT_TRUE(ResourceManager::Instance()->GetFileNameList("c").empty()) << entry;
  }
}

}  // namespace
}  // namespace plazio

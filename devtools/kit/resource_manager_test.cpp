#include "devtools/kit/resource_manager.h"

#include "toolkit/testing.h"

namespace plazio {
namespace {

struct ResourceManagerTest : DownloadsTest {
  // The "cdnUrl" ends with slashes, which the client must ignore.
  bool DownloadCatalogue(const std::string& entries) {
    SetPage("/catalogue", R"({"cdnUrl": ")" + server->url + R"(//", "resources": [)" + entries + "]}");
    std::optional<bool> isLoaded;
    ResourceManager::Instance()->LoadAsync(server->url + "/catalogue", [&](bool result) { isLoaded = result; });
    RunUntil([&] { return isLoaded.has_value(); });
    return *isLoaded;
  }
  std::string GetFile(const std::string& name, const std::string& category) {  // "none" if there is no file
    std::optional<std::string> file;
    ResourceManager::Instance()->GetFileAsync(name, category,
                                              [&](std::optional<std::string> bytes) { file = bytes.value_or("none"); });
    RunUntil([&] { return file.has_value(); });
    return *file;
  }
};

std::string CatalogueEntry(int version) {  // lists a.txt in the category "logo"
  return R"({"name": "a.txt", "category": "logo", "type": "text", "version": )" + std::to_string(version) + "}";
}

TEST_F(ResourceManagerTest, AFileCannotBeRequestedWithoutACatalogue) {
  EXPECT_THROW(GetFile("a.txt", "logo"), std::logic_error);
}

TEST_F(ResourceManagerTest, FilesAreKeptUntilTheirVersionRises) {
  SetPage("/a.txt", "one");
  ASSERT_TRUE(DownloadCatalogue(CatalogueEntry(1)));
  EXPECT_EQ(GetFile("a.txt", "logo"), "one");
  SetPage("/a.txt", "two");
  DownloadCatalogue(CatalogueEntry(1));
  EXPECT_EQ(GetFile("a.txt", "logo"), "one") << "the file was downloaded again, although its version is the same";
  // The second download no longer raises the version, but the client still has to replace the file of version 1.
  DownloadCatalogue(CatalogueEntry(2));
  DownloadCatalogue(CatalogueEntry(2));
  EXPECT_EQ(GetFile("a.txt", "logo"), "two");
}

TEST_F(ResourceManagerTest, FilesOfARemovedCategoryStayInTheCacheUntilTheCleanUp) {
  SetPage("/a.txt", "one");
  DownloadCatalogue(CatalogueEntry(1));
  EXPECT_EQ(GetFile("a.txt", "logo"), "one");
  DownloadCatalogue("");  // without the category
  EXPECT_THROW(ResourceManager::Instance()->GetResourceList("logo"), std::out_of_range);
  EXPECT_EQ(GetFile("a.txt", "logo"), "none");
  EXPECT_TRUE(ResourceManager::ExistsInCache("a.txt", "logo"));
  ResourceManager::Instance()->CleanUpUnnecessaryFiles();
  EXPECT_FALSE(ResourceManager::ExistsInCache("a.txt", "logo"));
}

TEST_F(ResourceManagerTest, AnEntryWithLanguagesHasOneFilePerLanguage) {
  DownloadCatalogue(R"({"name": "t.png", "category": "logo", "type": "image", "version": 1, "urlResourcePath": "/img/",
                    "localization": ["en", "ko"]})");
  SetPage("/img/ko/t.png", MakePngOfWidth(30));
  Image image;
  ResourceManager::Instance()->GetTextureAsync("t.png", "logo", LocalizationCode::KO,
                                               [&](Image downloaded) { image = downloaded; });
  RunUntil([&] { return bool(image); });
  EXPECT_EQ(ResourceManager::Instance()->GetResourceListWithType("image").size(), 2u);
  EXPECT_TRUE(ResourceManager::ExistsInCache("t.png", "logo/ko"));
}

TEST_F(ResourceManagerTest, AnInvalidCatalogueListsNoFiles) {
  struct {
    const char *fault, *entries;
  } const cases[] = {
      {"a version with a fraction", R"({"name": "a", "category": "c", "type": "t", "version": 1.0})"},
      {"a version above the range of int", R"({"name": "a", "category": "c", "type": "t", "version": 3000000000})"},
      {"a path that is not a string",
       R"({"name": "a", "category": "c", "type": "t", "version": 1, "urlResourcePath": null})"},
      {"two entries for one file",
       R"({"name": "a", "category": "c", "type": "t", "version": 1},
          {"name": "a", "category": "c", "type": "u", "version": 2})"},
      {"an entry that is not an object", R"("a")"}};
  for (const auto& [fault, entries] : cases) {
    ExpectError("Failed to parse a metadata");
    EXPECT_TRUE(DownloadCatalogue(entries)) << fault;  // The download itself succeeds.
    EXPECT_TRUE(ResourceManager::Instance()->GetFileNameList("c").empty()) << fault;
  }
}

}  // namespace
}  // namespace plazio

// Content packages: folders while developing, zips once they are shipped or downloaded. Each holds templates, scenes,
// clips, sprites, sounds and lists, which are found by name, whichever package they lie in.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/component.h"

namespace engine {

class Packages {
 public:
  // Made after the stage, its templates and the screen: from then on they find their files here.
  explicit Packages(std::string folder = DefaultFolder());
  ~Packages();
  static inline Packages* current = nullptr;
  static std::string DefaultFolder();  // or above it, as in a build folder

  // As order.txt says: the lowest floor first, since sprites may be further names of those below.
  void MountAll(const std::vector<std::string>& without = {});
  void Mount(const std::string& name);
  void Unmount(const std::string& name);  // and whatever on the stage came from it
  bool IsMounted(const std::string& name) const;

  // A zip that was downloaded takes the place of the last one, if it is whole, holds this scene and is of a size.
  // Otherwise the last one stays; also when this app cannot open what it holds, which throws BadFile. Neither is
  // mounted then.
  bool Install(const std::string& name, std::string_view zip, const std::string& scene);
  static bool HasDownload(const std::string& name);
  static void RemoveDownload(const std::string& name);
  static std::vector<std::string> FindDownloads();  // that which was mounted or installed longest ago comes first

  std::string Read(std::string_view path) const;                   // "fonts/Lato-Bold.ttf"; empty when there is none
  std::vector<std::string> Files(std::string_view package) const;  // their paths

  std::vector<std::string> scenes;  // of this build, by number: the program lists them, the one that opens first is 0
  int SceneNumber() const;          // of the one that is shown; -1 when it is not in the list

 private:
  struct Mounted {
    std::string name, path;
  };
  struct File {
    std::string package;
    int64_t modifiedAt;  // when, if it may change while the app runs
  };
  struct RetiredTemplate {
    std::string package;
    std::unique_ptr<Object> tree;
  };
  void Add(const Mounted& package);
  void AddFiles(const Mounted& package, const std::string& folder = "");
  void LoadResourceLists(const std::string& package);
  void ValidateFiles(std::string_view package);
  void BuildScene(const std::string& name, Object& root);
  void RetireChangedTemplates();
  void RetireTemplates(std::string_view package);  // or all

  std::string folder_;
  std::vector<Mounted> mounted_;
  std::map<std::string, File, std::less<>> files_;
  std::vector<RetiredTemplate>
      retiredTemplates_;  // templates that will be read again; what is shown may still copy parts of these
};

class Scene : public Component {  // at the top of a scene file: <Scene unit="0.0125">
 public:
  float unit = 1;  // world units in a design pixel, for everything shown while the scene is
  void OnCreated() override;
  FIELDS(Scene, Component, unit)
};

}  // namespace engine

// Content packages contain templates, scenes, clips, pictures, sounds, fonts and texts. They are folders during
// development and zips in the players' app. Files are found by name, whichever package contains them.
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
  // Must be created after Stage, Templates and Screen, which then load their files from here.
  explicit Packages(std::string folder = FindBundledPackagesFolder());
  ~Packages();
  static inline Packages* current = nullptr;
  // Returns the path of packages/ beside the program, or in a folder above. Throws if there is none.
  static std::string FindBundledPackagesFolder();

  // Calls Mount for each package in order.txt. The order matters, because a package can add names for the pictures of
  // the packages before it.
  void MountBundledPackages(const std::vector<std::string>& excluded = {});
  // Mounts the downloaded package if there is one, or else the bundled one. Throws if there is neither. If the
  // package is already mounted, this only updates the time at which its download was last used.
  void Mount(const std::string& name);
  void UnmountAndDestroyObjects(const std::string& name);  // destroys the objects that came from this package
  bool IsMounted(const std::string& name) const;

  // Checks the zip first. Returns false if it is invalid, has no such scene, or cannot be stored. Throws BadFile if it
  // needs a newer app. In these cases, the previous download is kept, but the package may already be unmounted. Always
  // call Mount afterwards.
  bool UnmountAndReplaceDownload(const std::string& name, std::string_view zipBytes, const std::string& requiredScene);
  static bool HasDownload(const std::string& name);
  static void RemoveDownload(const std::string& name);   // unmount the package first
  static std::vector<std::string> DownloadsByLastUse();  // names, least recently used first; Mount counts as a use

  std::string ReadIfExists(std::string_view path) const;  // "fonts/Lato-Bold.ttf"; empty if there is no such file
  std::vector<std::string> FilePathsIn(std::string_view package) const;  // such as "scenes/LobbyScene.xml"

  // The scenes of the developers' program, which opens the first one. Empty in other programs.
  std::vector<std::string> devtoolsScenes;
  int CurrentDevtoolsSceneIndex() const;  // -1 if the current scene is not in `devtoolsScenes`

 private:
  struct PackageSource {
    std::string name, path;  // "tienlen", and its folder or zip
  };
  struct File {
    std::string package;
    int64_t xmlChangeStamp;  // differs after each change; 0 for other files and in a zip
  };
  // Kept because objects on the stage may still copy parts of the template.
  struct UnloadedTemplate {
    std::string package;
    std::unique_ptr<Object> container;  // its only child is the template
  };
  void MountPackage(const PackageSource& package);
  void IndexFiles(const PackageSource& package, const std::string& folder = "");
  void LoadResourceLists(const std::string& package);
  void ValidateContent(std::string_view package);          // loads all templates and clips; throws if one is invalid
  void BuildScene(const std::string& name, Object& root);  // copies the scene's template into `root`
  // Lets developers see a changed XML file when they reopen a scene.
  void ReloadTemplatesIfChanged();
  void UnloadTemplatesAndClips(std::string_view package);  // an empty `package` means all packages

  std::string bundledPackagesFolder_;   // downloaded packages are in another folder
  std::vector<PackageSource> mounted_;  // a file hides the one with the same path in an earlier package
  std::map<std::string, File, std::less<>> filesByPath_;
  std::vector<UnloadedTemplate> unloadedTemplates_;
};

class Scene : public Component {  // the first element of a scene file: <Scene unit="0.0125">
 public:
  float unit = 1;             // world units in a design pixel, for all objects while this scene is open
  void OnCreated() override;  // applies `unit` to the stage
  FIELDS(Scene, Component, unit)
};

}  // namespace engine

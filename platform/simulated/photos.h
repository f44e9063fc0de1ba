// Simulates the phone's gallery with the PNG files of a folder. Each time the player picks a picture, the next file is
// returned. Pictures are not scaled down to `maxSidePixels`.
#pragma once
#include <filesystem>

#include "platform/photos.h"

namespace plazio {

class SimulatedPhotos : public Photos {
 public:
  std::string galleryFolder = std::getenv("HOME") ? std::string(std::getenv("HOME")) + "/Pictures" : "";
  std::string cameraPhotoPath;  // the picture that the camera takes; empty on the desktop, which has no camera

  void TakePicture(int, Done done) override { done(cameraPhotoPath); }
  void PickImage(const std::string&, const std::string&, int, Done done) override { done(NextGalleryPicturePath()); }

 private:
  std::string NextGalleryPicturePath() {
    std::vector<std::string> paths;
    std::error_code ignored;  // without the folder, there are no pictures
    for (auto& file : std::filesystem::directory_iterator(galleryFolder, ignored)) {
      if (file.path().extension() == ".png") paths.push_back(file.path());
    }
    std::ranges::sort(paths);
    if (paths.empty()) return "";
    const size_t index = nextIndex_ % paths.size();
    ++nextIndex_;
    return paths[index];
  }
  size_t nextIndex_ = 0;
};

}  // namespace plazio

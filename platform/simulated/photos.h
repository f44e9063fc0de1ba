// A gallery made of files. The desktop offers those in the player's folder of pictures, one after the other.
#pragma once
#include <filesystem>

#include "platform/photos.h"

namespace plazio {

class SimulatedPhotos : public Photos {
 public:
  std::string folder = std::getenv("HOME") ? std::string(std::getenv("HOME")) + "/Pictures" : "";
  std::string cameraPhoto;  // what the camera sees; there is none on a desktop

  void TakePicture(int, Done done) override { done(cameraPhoto); }
  void PickImage(const std::string&, const std::string&, int, Done done) override { done(Next()); }

 private:
  std::string Next() {
    std::vector<std::string> all;
    std::error_code none;
    for (auto& file : std::filesystem::directory_iterator(folder, none)) {
      if (file.path().extension() == ".png") all.push_back(file.path());
    }
    std::ranges::sort(all);
    return all.empty() ? "" : all[nextIndex_++ % all.size()];
  }
  size_t nextIndex_ = 0;
};

}  // namespace plazio

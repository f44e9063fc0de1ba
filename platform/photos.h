// Pictures that the player takes with the camera or chooses from the gallery.
#pragma once
#include <functional>
#include <string>

namespace plazio {

class Photos {
 public:
  Photos() { current = this; }
  Photos(const Photos&) = delete;
  virtual ~Photos() { current = nullptr; }
  static inline Photos* current = nullptr;  // null without camera and gallery

  using Done = std::function<void(const std::string& path)>;  // the path is empty if the player cancelled
  // `maxSidePixels` limits the longer side of the picture.
  virtual void TakePicture(int maxSidePixels, Done done) = 0;
  // Opens the gallery under this title. `type` is a MIME type, such as "image/*".
  virtual void PickImage(const std::string& title, const std::string& type, int maxSidePixels, Done done) = 0;
};

}  // namespace plazio

// Pictures that the player takes with the camera or picks from his gallery. Without a Photos::current there are none.
#pragma once
#include <functional>
#include <string>

namespace plazio {

class Photos {
 public:
  Photos() { current = this; }
  Photos(const Photos&) = delete;
  virtual ~Photos() { current = nullptr; }
  static inline Photos* current = nullptr;

  using Done = std::function<void(const std::string& path)>;   // empty: he has changed his mind
  virtual void TakePicture(int maxSidePixels, Done done) = 0;  // of its longer side
  virtual void PickImage(const std::string& title, const std::string& type, int mostPixels, Done done) = 0;
};

}  // namespace plazio

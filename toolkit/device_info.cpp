#include "toolkit/device_info.h"

#include <boost/uuid/uuid_generators.hpp>
#include <boost/uuid/uuid_io.hpp>

namespace plazio {

std::string GetDeviceUniqueGUID() {
  static const std::string guid = to_string(boost::uuids::random_generator()());
  return guid;
}

}  // namespace plazio

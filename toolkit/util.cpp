#include "toolkit/util.h"

#include <dlfcn.h>

#include <boost/core/demangle.hpp>

namespace plazio {

// Returns the method's name, or its address if the program has no symbol for it. Debugging tools can find the name by
// the address.
static std::string NameOfMethod(const HandlerKey& key) {
  // A pointer to a method begins with the address of the method's code, or with an offset if the method is virtual.
  void* code = nullptr;
  std::memcpy(&code, key.method.data(), sizeof code);
  Dl_info found{};
  if (dladdr(code, &found) && found.dli_sname) return boost::core::demangle(found.dli_sname);
  char address[24];
  std::snprintf(address, sizeof address, "%p", code);
  return address;
}

void Util::LogHandlers(const HandlerList& event, const std::type_info& type, const TextLogger& logger) {
  const auto core = BrovikCoreInspector::Instance();
  if (!logger || !core || !core->isShowHandlerLog || event.IsEmpty()) return;
  logger("++++++++++ ShowAssignedDelegateList [" + boost::core::demangle(type.name()) + "] ++");
  int number = 0;
  for (const HandlerKey& key : event.Keys()) {
    const std::string handler = key.methodClass
                                    ? boost::core::demangle(key.methodClass->name()) + " " + NameOfMethod(key)
                                    : "Anonymous Function()";
    logger(Format("++ [{0}] {1}", ++number, handler));
  }
  logger(std::string(37, '+'));
}

}  // namespace plazio

#include "toolkit/util.h"

#include <dlfcn.h>

#include <boost/core/demangle.hpp>

namespace plazio {

// Returns the method's name. If the program has no symbol for it, returns its address, with which debugging tools can
// find the name.
static std::string NameOfMethod(const HandlerKey& key) {
  // A pointer to a method begins with the address of the method's code. If the method is virtual, it begins with an
  // offset instead, and this function returns that number.
  void* code = nullptr;
  std::memcpy(&code, key.methodPointerBytes.data(), sizeof code);
  Dl_info found{};
  if (dladdr(code, &found) && found.dli_sname) return boost::core::demangle(found.dli_sname);
  char address[24];
  std::snprintf(address, sizeof address, "%p", code);
  return address;
}

void Util::LogHandlers(const HandlerList& event, const std::type_info& eventType, const TextLogger& logger) {
  const auto core = BrovikCoreInspector::Instance();
  if (!logger || !core || !core->isShowHandlerLog || event.IsEmpty()) return;
  logger("++++++++++ ShowAssignedDelegateList [" + boost::core::demangle(eventType.name()) + "] ++");
  int number = 0;
  for (const HandlerKey& key : event.KeysInCallOrder()) {
    const std::string handler = key.methodClass
                                    ? boost::core::demangle(key.methodClass->name()) + " " + NameOfMethod(key)
                                    : "Anonymous Function()";
    logger(Format("++ [{0}] {1}", ++number, handler));
  }
  logger(std::string(37, '+'));
}

}  // namespace plazio

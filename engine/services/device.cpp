#include "engine/services/device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <memory>

#include "engine/services/storage.h"
#include "engine/stage/stage.h"

namespace engine {

std::string Device::Platform() { return SDL_GetPlatform(); }

bool Device::IsDebugBuild() {
#ifdef __OPTIMIZE__
  return false;
#else
  return true;
#endif
}

std::string Device::InstallationId() { return Storage::current->InstallationId(); }

Device::MemoryUse Device::Memory() {
  long totalPages = 0, residentPages = 0;
  std::ifstream("/proc/self/statm") >> totalPages >> residentPages;
  return {.totalDeviceMegabytes = SDL_GetSystemRAM(),
          .usedByAppMegabytes = static_cast<int>(residentPages * sysconf(_SC_PAGESIZE) >> 20)};
}

NetworkKind Device::Network() {
  const std::optional<NetworkKind>& fromTest = networkOverride;
  if (fromTest) return *fromTest;
  ifaddrs* entries = nullptr;
  if (getifaddrs(&entries)) return NetworkKind::None;
  std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> list(entries, freeifaddrs);
  auto found = NetworkKind::None;
  for (ifaddrs* entry = entries; entry; entry = entry->ifa_next) {
    constexpr unsigned workingFlags = IFF_UP | IFF_RUNNING;
    const bool isWorking = (entry->ifa_flags & workingFlags) == workingFlags;
    if (!isWorking || entry->ifa_flags & IFF_LOOPBACK || !entry->ifa_addr) continue;
    if (entry->ifa_addr->sa_family != AF_INET && entry->ifa_addr->sa_family != AF_INET6) continue;
    std::string_view name = entry->ifa_name;
    bool isMobile = false;
    for (auto modem : {"rmnet", "ccmni", "wwan", "ppp", "pdp_ip"}) isMobile |= name.starts_with(modem);
    if (!isMobile) return NetworkKind::WifiOrCable;  // phones prefer Wi-Fi to the mobile network
    found = NetworkKind::Mobile;
  }
  return found;
}

std::vector<Device::ResolvedAddress> Device::ResolveHostBlocking(const std::string& name) {
  addrinfo hints{}, *first = nullptr;
  hints.ai_socktype = SOCK_STREAM;  // otherwise each address is listed three times
  if (const int error = getaddrinfo(name.c_str(), nullptr, &hints, &first)) {
    throw std::runtime_error(gai_strerror(error));
  }
  std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> list(first, freeaddrinfo);
  std::vector<ResolvedAddress> found;
  for (addrinfo* entry = first; entry; entry = entry->ai_next) {
    char text[NI_MAXHOST];
    if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST)) continue;
    found.push_back({text, entry->ai_family == AF_INET6});
  }
  return found;
}

namespace {

// Waits for the program that opens URLs on a desktop. Usually it ends soon, and its exit code says whether it found a
// browser.
class UrlProgramWatcher : public Component {
 public:
  pid_t processId = 0;
  std::function<void()> onFailure;

  void OnFrame() override {
    // A program that runs longer than this is the browser itself. Its exit code does not tell if the page was shown.
    constexpr double maxHelperSeconds = 10;
    int result = 0;
    if (waitpid(processId, &result, WNOHANG) == 0) return;  // still running
    if (result && RealTime() - startedAt_ < maxHelperSeconds) onFailure();
    object.DestroyAtFrameEnd();
  }

 private:
  double startedAt_ = RealTime();
};

}  // namespace

void Device::OpenUrl(const std::string& url, std::function<void()> onFailure) {
  // URLs also come from servers. With another scheme they could start other programs.
  const auto hasScheme = [&](const char* scheme) { return url.starts_with(scheme); };
  if (!hasScheme("https://") && !hasScheme("http://") && !hasScheme("market://")) return;
  if (openUrlOverride) return openUrlOverride(url);
  if (!onFailure) onFailure = [] {};
  if (Platform() != "Linux") {
    if (SDL_OpenURL(url.c_str())) onFailure();
    return;
  }
  std::string name = "xdg-open", urlArgument = url;
  char* arguments[] = {name.data(), urlArgument.data(), nullptr};
  pid_t program = 0;
  if (posix_spawnp(&program, arguments[0], nullptr, nullptr, arguments, environ)) return onFailure();
  UrlProgramWatcher& watcher = NewObject(Stage::current->PersistentRoot(), name).Add<UrlProgramWatcher>();
  watcher.processId = program;
  watcher.onFailure = std::move(onFailure);
}

void Device::KeepScreenOn(bool on) {
  if (on) {
    SDL_DisableScreenSaver();
  } else {
    SDL_EnableScreenSaver();
  }
}

}  // namespace engine

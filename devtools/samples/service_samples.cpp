#include "devtools/samples/service_samples.h"

#include "engine/run/debug_gui.h"
#include "toolkit/logger.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(AndroidBuildSample)
COMPONENT(MultihandlerSample)
COMPONENT(DRMSample)

// ---- the log-and-crash service ------------------------------------------------------------------
void AndroidBuildSample::OnFirstFrame() {
  Velkstrom* service = Velkstrom::current;
  if (!service) return;
  switch (service->logDemoSettings.buildType) {
    case Velkstrom::BuildType::Real: SetBuild("real", "1.2.0"); break;
    case Velkstrom::BuildType::Alpha: SetBuild("alpha", "1.1.0"); break;
    default: Print(LogType::Log, "Default Type");
  }
  service->SetEnableHost(true);
  service->Initialize(url_, appkey_, version, port_);
}

void AndroidBuildSample::SetBuild(const std::string& buildType, const std::string& buildVersion) {
  type = buildType;
  version = buildVersion;
  target_->text = "BuildTarget " + *type + *version;
}

void MultihandlerSample::OnFirstFrame() {
  Velkstrom* service = Velkstrom::current;
  if (!service) return;
  auto addLine = WhileAlive([this](const std::string& line) { outputMessage += line + "\n"; });
  service->crashSentDelegate.push_back(addLine);
  service->httpDelegate.push_back(
      [addLine](const std::string&, const std::string& result, const std::string& error) mutable {
        addLine(error.empty() ? result : error);
      });
  service->SetCrashHanlder(false);
  const auto& settings = service->logDemoSettings;
  service->Initialize(settings.address, settings.appKey, settings.version);
}

void MultihandlerSample::OnDebugGui() {
  DebugGui::Text({10, 70, 500, 600}, outputMessage);
  // The vector is empty, so at() throws.
  if (DebugGui::Button({10, 10, 100, 50}, "Exception")) outputMessage += std::to_string(std::vector<int>().at(1));
}

// ---- downloadable resource manager (DRM) --------------------------------------------------------
namespace {

class ImageWait : public Wait {  // waits until its callback receives an image, which is empty after a failure
 public:
  std::function<void(Image)> Callback() const {
    return [result = image_](Image image) { *result = std::move(image); };
  }
  bool IsOver() override { return image_->has_value(); }
  Image Result() const { return **image_; }

 private:
  std::shared_ptr<std::optional<Image>> image_ = std::make_shared<std::optional<Image>>();
};

constexpr std::string_view logCategory = "DRM";

}  // namespace

void DRMSample::OnClickLoad() {
  ResourceManager::Instance()->LoadAsync(MetadataUrl, [](bool isLoaded) {
    Logger::Info(Format("DRM.ResourceManager.Load is {0}", ToString(isLoaded)), logCategory);
  });
}

Routine DRMSample::IterateLogos() {
  Logger::Info("Start to download logos", logCategory);
  for (const std::string& name : ResourceManager::Instance()->GetFileNameList("logo")) {
    ImageWait download;
    ResourceManager::Instance()->GetTextureAsync(name, "logo", download.Callback());
    InvalidateImage(co_await download);
    co_await 1s;
  }
  Logger::Info("End to download logos", logCategory);
}

Routine DRMSample::IterateForImages() {
  Logger::Info("Start to download image type", logCategory);
  for (const ResourceInfo& resource : ResourceManager::Instance()->GetResourceListWithType("image")) {
    ImageWait download;
    ResourceManager::Instance()->GetTextureAsync(resource.name, resource.category, download.Callback());
    const Image image = co_await download;
    if (!image) {
      Logger::Info("Failed to download " + resource.name, logCategory);
      co_return;
    }
    InvalidateImage(image);
    co_await 1s;
  }
  Logger::Info("End to download image type", logCategory);
}

Routine DRMSample::LoadResourceWithLocalization(LocalizationCode code) {
  ImageWait download;
  ResourceManager::Instance()->GetTextureAsync("test.png", "logo", code, download.Callback());
  const Image image = co_await download;
  InvalidateImage(image);
  if (!image) Logger::Info("Failed to download test.png", logCategory);
}

void DRMSample::OnClickFromUrlBtn() {
  ImageLoader::Instance()->LoadImage(pictureUrl, /*alwaysRefresh=*/false, /*saveFile=*/true, *this,
                                     [this](const Image& image) { InvalidateImage(image); });
}

void DRMSample::InvalidateImage(const Image& image) {
  if (image) Image_->image = image;
}

}  // namespace plazio

// Samples for the log and crash service, and for the downloadable resource manager (DRM).
#pragma once
#include "devtools/kit/resource_manager.h"
#include "engine/engine.h"
#include "platform/analytics.h"

namespace plazio {

class AndroidBuildSample : public Component {  // starts the log service and shows the build's type
 public:
  // OnFirstFrame replaces these values in alpha builds and in builds for players.
  static inline PerRun<std::string> version{"1.0.0"}, type{"default"};
  void OnFirstFrame() override;

 private:
  void SetBuild(const std::string& buildType, const std::string& buildVersion);
  Ref<Label> target_;         // shows the type and version if OnFirstFrame set them
  std::string url_, appkey_;  // address and key of the log service
  int port_ = 443;
  FIELDS(AndroidBuildSample, Component, target_, url_, appkey_, port_)
};

// Shows each exception that the log service reports, and the HTTP responses to log lines. A button throws an exception.
class MultihandlerSample : public Component {
 public:
  std::string outputMessage;     // one line for each exception and response
  void OnFirstFrame() override;  // starts the log service without its crash handler

 private:
  void OnDebugGui() override;
  FIELDS(MultihandlerSample, Component)
};

class DRMSample : public Component {  // shows pictures from the ResourceManager's catalogue, or from any address
 public:
  std::string MetadataUrl;  // address of the catalogue
  std::string pictureUrl;   // address of a picture outside the catalogue

 private:
  void OnClickLoad();  // downloads the catalogue, which all other buttons except OnClickFromUrlBtn need
  void OnClickIterateBtn() { Start(IterateLogos()); }
  void OnClickEnglishBtn() { Start(LoadResourceWithLocalization(LocalizationCode::EN)); }
  void OnClickKoreanBtn() { Start(LoadResourceWithLocalization(LocalizationCode::KO)); }
  void OnClickIterateForImagesBtn() { Start(IterateForImages()); }
  void OnClickFromUrlBtn();  // may show a cached copy
  // Downloads the catalogue's logos and shows each for a second. Missing logos are skipped.
  Routine IterateLogos();
  // Downloads all pictures of the catalogue and shows each for a second. Ends at the first missing picture.
  Routine IterateForImages();
  Routine LoadResourceWithLocalization(LocalizationCode code);  // downloads and shows test.png in this language
  void InvalidateImage(const Image& image);                     // shows the image, unless it is empty
  Ref<Photo> Image_;
  FIELDS(DRMSample, Component, MetadataUrl, pictureUrl, Image_, OnClickLoad, OnClickIterateBtn, OnClickEnglishBtn,
         OnClickKoreanBtn, OnClickIterateForImagesBtn, OnClickFromUrlBtn)
};

}  // namespace plazio

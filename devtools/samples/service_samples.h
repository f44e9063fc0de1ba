// Samples for the log and crash service, and for the manager of downloadable resources.
#pragma once
#include "devtools/kit/resource_manager.h"
#include "engine/engine.h"
#include "platform/analytics.h"

namespace plazio {

class AndroidBuildSample : public Component {  // starts the service for a build type
 public:
  static inline PerRun<std::string> version{"1.0.0"}, type{"default"};
  void OnFirstFrame() override;

 private:
  void SetBuild(const std::string& buildType, const std::string& buildVersion);
  Ref<Label> target_;
  std::string url_, appkey_;
  int port_ = 443;
  FIELDS(AndroidBuildSample, Component, target_, url_, appkey_, port_)
};

class MultihandlerSample : public Component {  // shows the service's reports, and has a button that throws an exception
 public:
  std::string outputMessage;
  void OnFirstFrame() override;

 private:
  void OnDebugGui() override;
  FIELDS(MultihandlerSample, Component)
};

class DRMSample : public Component {  // shows pictures from the catalogue, or from any address
 public:
  std::string MetadataUrl, pictureUrl;

 private:
  void OnClickLoad();
  void OnClickIterateBtn() { Start(IterateLogos()); }
  void OnClickEnglishBtn() { Start(LoadResourceWithLocalization(LocalizationCode::EN)); }
  void OnClickKoreanBtn() { Start(LoadResourceWithLocalization(LocalizationCode::KO)); }
  void OnClickIterateForImagesBtn() { Start(IterateForImages()); }
  void OnClickFromUrlBtn();
  // These two download pictures and show each for a second. The first skips missing logos. The second shows all
  // pictures of the catalogue, and ends at the first one that is missing.
  Routine IterateLogos();
  Routine IterateForImages();
  Routine LoadResourceWithLocalization(LocalizationCode code);
  void InvalidateImage(const Image& texture);  // an empty one changes nothing
  Ref<Photo> Image_;
  FIELDS(DRMSample, Component, MetadataUrl, pictureUrl, Image_, OnClickLoad, OnClickIterateBtn, OnClickEnglishBtn,
         OnClickKoreanBtn, OnClickIterateForImagesBtn, OnClickFromUrlBtn)
};

}  // namespace plazio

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
  void SetBuild(const std::string& buildType, const std::string& buildVersion);  // also shows them in the label
  Ref<Label> target_;                                                            // shows the build's type and version
  std::string url_, appkey_;                                                     // of the log service
  int port_ = 443;
  FIELDS(AndroidBuildSample, Component, target_, url_, appkey_, port_)
};

class MultihandlerSample : public Component {  // shows the service's reports, and has a button that throws an exception
 public:
  std::string outputMessage;  // all reports so far, one per line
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

// Samples for the log and crash service, and for the manager of downloadable resources.
#pragma once
#include "devtools/kit/resource_manager.h"
#include "engine/engine.h"
#include "platform/analytics.h"

namespace plazio {

class AndroidBuildSample : public Component {  // starts the log service, and shows the build's type and version
 public:
  // The build's version and type. Alpha and real builds replace these values in OnFirstFrame.
  static inline PerRun<std::string> version{"1.0.0"}, type{"default"};
  void OnFirstFrame() override;  // reads the build's type, and starts the log service

 private:
  void SetAndShowBuild(const std::string& buildType, const std::string& buildVersion);
  Ref<Label> target_;  // shows the type and version of an alpha or real build
  // Address, key and port of the log service.
  std::string url_, appkey_;
  int port_ = 443;
  FIELDS(AndroidBuildSample, Component, target_, url_, appkey_, port_)
};

// Shows what the log service has sent: exceptions, and the HTTP responses to log lines. Has a button that throws an
// exception.
class MultihandlerSample : public Component {
 public:
  std::string outputMessage;     // texts of the exceptions and HTTP responses so far, one per line
  void OnFirstFrame() override;  // subscribes to the log service and starts it, without its crash handler

 private:
  void OnDebugGui() override;
  FIELDS(MultihandlerSample, Component)
};

class DRMSample : public Component {  // shows pictures from the ResourceManager's catalogue, or from any address
 public:
  std::string MetadataUrl, pictureUrl;  // addresses of the catalogue, and of one picture outside it

 private:
  void OnClickLoad();  // downloads the catalogue; the buttons below need it, except OnClickFromUrlBtn
  void OnClickIterateBtn() { Start(IterateLogos()); }  // shows the logos one after the other
  void OnClickEnglishBtn() { Start(LoadResourceWithLocalization(LocalizationCode::EN)); }  // shows an English picture
  void OnClickKoreanBtn() { Start(LoadResourceWithLocalization(LocalizationCode::KO)); }   // shows a Korean picture
  void OnClickIterateForImagesBtn() { Start(IterateForImages()); }  // shows all pictures one after the other
  void OnClickFromUrlBtn();  // shows the picture at `pictureUrl`, from the cache if it is there
  // Downloads the catalogue's logos and shows each for a second. Missing logos are skipped.
  Routine IterateLogos();
  // Downloads all pictures of the catalogue and shows each for a second. Ends at the first missing picture.
  Routine IterateForImages();
  Routine LoadResourceWithLocalization(LocalizationCode code);  // downloads and shows test.png in this language
  void InvalidateImage(const Image& image);                     // shows the image, unless it is empty
  Ref<Photo> Image_;                                            // shows the pictures
  FIELDS(DRMSample, Component, MetadataUrl, pictureUrl, Image_, OnClickLoad, OnClickIterateBtn, OnClickEnglishBtn,
         OnClickKoreanBtn, OnClickIterateForImagesBtn, OnClickFromUrlBtn)
};

}  // namespace plazio

// The player's own card: what he says of himself, and his photo.
#pragma once
#include "core/popup_message.h"
#include "toolkit/popup_base.h"
#include "widgets/profile_photo.h"
#include "widgets/vip_badge.h"

namespace plazio {

class PopupMyInfo : public PopupBase {
 public:
  void SetPopupInfo(ProfilePhotoComponent* profile, const std::string& message);
  void ChangePhoto(const Image& photo);
  void OnBtnChangePhoto();
  void OnBtnUpdateProfile();
  void OnBtnSave();
  void OnActive() override;  // with what is known of him

 private:
  void ChoosePhoto();
  Routine Upload();
  Image changePhoto_;  // as it is sent
  std::string comment_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<TextInput> messageInput_;
  Ref<VipBadge> vip_;
  Ref<Sprite> frame_, grade_;
  Ref<Gauge> levelGauge_;
  Ref<Label> nickname_, level_, progress_, gold_, wins_, losses_, likes_;
  FIELDS(PopupMyInfo, PopupBase, profilePhoto_, messageInput_, vip_, frame_, grade_, levelGauge_, nickname_, level_,
         progress_, gold_, wins_, losses_, likes_, OnBtnChangePhoto, OnBtnUpdateProfile, OnBtnSave)
};

// Where the new photo comes from. It stays open, so that he can look at another one.
class PopupChangePhoto : public PopupBase {
 public:
  using Callback = std::function<void(const Image&)>;
  void RegisterCallback(Callback callback) { photoCallback_ = std::move(callback); }
  void OnBtnCamera();
  void OnBtnPhotoLibrary();
  void NativeFileCallback(const std::string& path);   // a file that the phone has picked
  void OnPhotoComplete(const std::string& filePath);  // one that it delivers whole; nothing more is to be chosen

 private:
  Callback photoCallback_;
  Image imageUpload_;  // the last one
  FIELDS(PopupChangePhoto, PopupBase, OnBtnCamera, OnBtnPhotoLibrary)
};

}  // namespace plazio

// The local player's profile, where they change their photo and the message that others see.
#pragma once
#include "core/popup_message.h"
#include "toolkit/popup_base.h"
#include "widgets/profile_photo.h"
#include "widgets/vip_badge.h"

namespace plazio {

class PopupMyInfo : public PopupBase {
 public:
  // Shows the player's data, with this photo and message. Without `profile`, the photo stays as it is.
  void SetPopupInfo(ProfilePhotoComponent* profile, const std::string& message);
  void ChangePhoto(const Image& photo);  // shows the photo, but only OnBtnSave uploads it; ignores an empty photo
  void OnBtnChangePhoto();               // opens PopupChangePhoto; on Android, asks for permissions first
  void OnBtnUpdateProfile();             // opens the web page for the account's data
  void OnBtnSave();                      // saves the photo and the message, then closes the popup
  void OnActive() override;

 private:
  void OpenChangePhotoPopup();
  // Uploads changePhoto_, and shows the new photo everywhere if that succeeds. Then shows an alert with the result and
  // closes the popup, even if the upload fails.
  Routine UploadPhotoThenHide();
  Image changePhoto_;    // the new photo, cropped and scaled; empty if there is none
  std::string comment_;  // the saved message
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<TextInput> messageInput_;
  Ref<VipBadge> vip_;
  Ref<Sprite> frame_;  // around the photo; depends on the VIP level
  Ref<Sprite> grade_;  // depends on the level
  Ref<Gauge> levelGauge_;
  Ref<Label> progress_;  // percent of the current level
  Ref<Label> nickname_, level_, gold_, wins_, losses_, likes_;
  FIELDS(PopupMyInfo, PopupBase, profilePhoto_, messageInput_, vip_, frame_, grade_, levelGauge_, nickname_, level_,
         progress_, gold_, wins_, losses_, likes_, OnBtnChangePhoto, OnBtnUpdateProfile, OnBtnSave)
};

// Gets a new photo from the camera or the phone's library and passes it to the callback, but uploads nothing. The popup
// stays open, so that the player can try another photo.
class PopupChangePhoto : public PopupBase {
 public:
  // Gets each photo that the player picks. If the player leaves the photo library without a choice, gets the last photo
  // again, or an empty image if there is none.
  using Callback = std::function<void(const Image&)>;
  void RegisterCallback(Callback callback) { photoCallback_ = std::move(callback); }
  void OnBtnCamera();
  void OnBtnPhotoLibrary();
  // Passes the photo at `path` to the callback, or the last photo again if `path` is empty. Shows an alert if the file
  // is unreadable.
  void NativeFileCallback(const std::string& path);
  void OnPhotoComplete(const std::string& filePath);  // unused; the app calls NativeFileCallback

 private:
  Callback photoCallback_;
  Image imageUpload_;  // the last photo that was picked, cropped and scaled
  FIELDS(PopupChangePhoto, PopupBase, OnBtnCamera, OnBtnPhotoLibrary)
};

}  // namespace plazio

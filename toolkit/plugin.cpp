#include "toolkit/plugin.h"

#include "engine/engine.h"
#include "platform/android.h"
#include "platform/photos.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

constexpr int maxSidePixels = 1280;  // for a picture's longer side; the screen is designed for this width

Photos::Done MakePhotoCallback(Object& object) {
  return [object = Ref<Object>(object)](const std::string& path) {
    if (!object) return;  // destroyed in the meantime
    if (auto* receiver = object->Get<IPhotoReceiver>()) receiver->OnPhotoOrCancel(path);
  };
}

}  // namespace

void Plugin::Init() {
  Logger::Info("Brovik.Plugin.Init");
  if (Android::current) Android::current->Init();
}

void Plugin::OpenApp(const std::string& bundleId) {
  Logger::Info("Brovik.Plugin.OpenApp : " + bundleId);
  if (Android::current) Android::current->OpenApp(bundleId);
}

bool Plugin::IsInstalled(const std::string& bundleId) {
  Logger::Info("Brovik.Plugin.IsInstalled : " + bundleId);
  return Android::current && Android::current->IsInstalled(bundleId);
}

void Plugin::OpenSMS(const std::string& phoneNumber, const std::string& textBody) {
  Logger::Info(Format("OpenSMS called : phoneNumber={0}, textBody={1}", phoneNumber, textBody));
  if (Android::current) Android::current->OpenSMS(phoneNumber, textBody);
}

std::string Plugin::GetUserAgent() {
  Logger::Info("GetUserAgent called");
  return Android::current ? Android::current->GetUserAgent() : "";
}

void Plugin::EnableWifi(bool enable) {
  Logger::Info("EnableWifi called");
  if (Android::current) Android::current->EnableWifi(enable);
}

void Plugin::CallCamera(Object& callbackGameObject) {
  Logger::Info("CallCamera callbackGameObject : " + callbackGameObject.name);
  if (Photos::current) Photos::current->TakePicture(maxSidePixels, MakePhotoCallback(callbackGameObject));
}

void Plugin::CallGallary(Object& callbackGameObject) {
  Logger::Info("CallGallary callbackGameObject : " + callbackGameObject.name);
  if (!Photos::current) return;
  Photos::current->PickImage(/*title=*/"", "image/*", maxSidePixels, MakePhotoCallback(callbackGameObject));
}

void Plugin::AddNetworkConnectHandler(const Object& object) {
  Logger::Info("AddNetworkConnectHandler object name=" + object.name);
  if (Android::current) Android::current->AddNetworkConnectHandler(object.name);
}

void Plugin::RemoveNetworkConnectHandler(const Object& object) {
  Logger::Info("RemoveNetworkConnectHandler object name=" + object.name);
  if (Android::current) Android::current->RemoveNetworkConnectHandler(object.name);
}

}  // namespace plazio

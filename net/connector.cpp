#include "net/connector.h"

#include <algorithm>

namespace plazio {

void Connector::Init() {
  communicator_ = std::make_unique<Communicator>(*this);
  session_ = std::make_unique<SessionAgent>(*communicator_);
}

void Connector::Update() {
  if (!communicator_) return;
  communicator_->Sender();
  communicator_->Receiver();
  communicator_->Dispatcher();
  communicator_->TimeoutCheck();
  communicator_->SendPing();
}

void Connector::CloseSocket() {
  if (!communicator_) return;
  communicator_->isSessionAuthenticated = false;
  communicator_->Disconnect("Disconnected");
}

UserAgent* Connector::CreateUser(const std::string& serviceId, const std::string& subId) {
  if (!communicator_) return nullptr;
  if (UserAgent* user = GetUser(serviceId, subId)) return user;
  UserAgent& user = *users_.emplace_back(std::make_unique<UserAgent>(*communicator_, serviceId, subId));
  registerUser(user);
  return &user;
}

UserAgent* Connector::GetUser(std::string_view serviceId, std::string_view subId) const {
  const auto found = std::find_if(users_.begin(), users_.end(), [&](const auto& user) {
    return user->GetServiceId() == serviceId && user->GetSubId() == subId;
  });
  return found == users_.end() ? nullptr : found->get();
}

}  // namespace plazio

#include "devtools/purchase/iap_views.h"

#include <regex>

#include "engine/run/debug_gui.h"
#include "protocol/numbers.h"
#include "toolkit/json_records.h"

namespace plazio {

COMPONENT(ZeltoIAPConsoleView)
COMPONENT(ZeltoIAPSampleView)

using iap::DebugUtil;
using iap::InAppPurchase;
using iap::Result;

static void QuitOnAndroidBackKey() {
  if (Device::Platform() == "Android" && Keys::WasBackReleased()) Stage::current->Quit();
}

// Hides the purchase's token in the JSON text, because somebody who reads the log could use it.
static std::string MaskPurchaseToken(const std::string& data) {
  static const std::regex token(R"re("purchaseToken":"[^"]*")re");
  return std::regex_replace(data, token, R"("purchaseToken":"***")");
}

// ---- the console -----------------------------------------------------------------------------------
void ZeltoIAPConsoleView::OnFirstFrame() {
  InAppPurchase::Init();
  InAppPurchase::SetDebugMode(false);
}

void ZeltoIAPConsoleView::OnFrame() { QuitOnAndroidBackKey(); }

void ZeltoIAPConsoleView::PrintLog(const std::string& text) {
  sdkLog_ = "IAP] " + text + "\n" + *sdkLog_;
  ++*sdkLogCount_;
}

iap::OnResponsePurchase ZeltoIAPConsoleView::MakeReplyLogger(const char* name) {
  return [name = std::string(name) + "Callback.OnCallback()"](const Result& result, auto& data) {
    if (result.isSuccessful) {
      PrintLog(name + ":" + MaskPurchaseToken(data));
    } else {
      PrintLog(name + " -> Failed! -> " + std::to_string(result.resultCode) + ":" + result.resultString);
    }
  };
}

void ZeltoIAPConsoleView::OnDebugGui() {
  const Vec2 screen = DebugGui::ScreenSize();
  const float row = std::floor(screen.y / 10);
  const DebugTextStyle buttonStyle{.size = 30}, logStyle{.size = 30, .align = TextAlign::Left};
  DebugGui::Scroll({0, 0, screen.x, screen.y}, scrollPosition_, [&] {
    auto showButton = [&](int number, const char* caption) {
      return DebugGui::Button({0, row * float(number), screen.x, row}, caption, buttonStyle);
    };
    if (showButton(0, "RegisterUserId")) {
      PrintLog("InAppPurchase.RegisterUserId() -> " + InAppPurchase::RegisterUserId("sample-user").ToString());
    }
    if (showButton(1, "Request Purchase")) {
      PrintLog("InAppPurchase.RequestPurchase()");
      Print(LogType::Log, "###");
      auto logReply = MakeReplyLogger("RequestPurchase");
      auto logReplyTwice = [logReply](const Result& result, const std::string& data) {
        if (result.isSuccessful) Print(LogType::Log, "### :" + MaskPurchaseToken(data));
        logReply(result, data);
      };
      InAppPurchase::AsyncRequestPurchase(ZeltoIAPConfig::ITEM_ID, logReplyTwice);
    }
    if (showButton(2, "Query Purchase List")) {
      PrintLog("InAppPurchase.QueryPurchases()");
      InAppPurchase::AsyncQueryPurchases(MakeReplyLogger("QueryPurchases"));
    }
    if (showButton(3, "Query Item List")) {
      PrintLog("InAppPurchase.QueryItems()");
      InAppPurchase::AsyncQueryItems(MakeReplyLogger("QueryItems"));
    }
    if (showButton(4, "Processes Incomplete Purchases")) {
      PrintLog("InAppPurchase.processesIncompletePurchases()");
      InAppPurchase::AsyncProcessesIncompletePurchases(MakeReplyLogger("IncompletePurchases"));
    }
    const float logHeight = logStyle.size * float(*sdkLogCount_) * 3;  // A long line may need up to three rows.
    DebugGui::Text({0, row * 5, screen.x, logHeight}, sdkLog_, logStyle);
  });
}

// ---- the screen with panels ------------------------------------------------------------------------
void ZeltoIAPSampleView::OnFirstFrame() {
  InAppPurchase::Init();
  InAppPurchase::SetDebugMode(true);
  ListenUntilInactive(DebugUtil::AddAfterLogListener([this](const std::string& message) { PrintLog(message); }));
}

void ZeltoIAPSampleView::OnFrame() { QuitOnAndroidBackKey(); }

void ZeltoIAPSampleView::PrintLog(const std::string& message) {
  constexpr size_t maxSize = 10'000, sizeAfterCut = 8'000;
  if (log_.size() > maxSize) log_.erase(0, log_.size() - sizeAfterCut);
  ++logLineNumber_;
  char number[16];
  std::snprintf(number, sizeof number, " [%04d] ", logLineNumber_);
  log_ += number + message + "\n";
  logScroll_ = 1e9f;  // scrolls to the end
}

iap::OnResponsePurchase ZeltoIAPSampleView::MakeReplyLogger() {
  return [](const Result& result, const std::string& data) {
    DebugUtil::Log("## Response-Result : " + JSONDotNetHelper::SerializeObject(result));
    if (!data.empty()) DebugUtil::Log("## Response-Data : " + MaskPurchaseToken(data));
  };
}

void ZeltoIAPSampleView::RegisterUserId() {
  PrintLog("## RegisterUserId : " + userId_);
  DebugUtil::Log("## Response : " + JSONDotNetHelper::SerializeObject(InAppPurchase::RegisterUserId(userId_)));
}

void ZeltoIAPSampleView::RequestPurchase() {
  const auto item = ParseInteger(itemId_);
  if (!item) return;
  PrintLog("## RequestPurchase for ItemId :" + itemId_);
  auto logReply = MakeReplyLogger();
  auto logTypeAndReply = [logReply](const Result& result, const std::string& data) {
    if (!data.empty()) DebugUtil::Log("## Response Type :String");
    logReply(result, data);
  };
  InAppPurchase::AsyncRequestPurchase(*item, logTypeAndReply);
}

void ZeltoIAPSampleView::QueryItemList() {
  PrintLog("## QueryItemList");
  InAppPurchase::AsyncQueryItems(MakeReplyLogger());
}

void ZeltoIAPSampleView::QueryPurchasesList() {
  PrintLog("## QueryPurchasesList");
  InAppPurchase::AsyncQueryPurchases(MakeReplyLogger());
}

void ZeltoIAPSampleView::OnDebugGui() {
  const Vec2 screen = DebugGui::ScreenSize();
  const float row = screen.y / 10, half = screen.x / 2;
  auto showButton = [&](int number, const char* caption) {
    return DebugGui::Button({0, row * float(number), half, row}, caption);
  };
  if (panel_ == Main) {
    if (showButton(0, "User")) panel_ = User;
    if (showButton(1, "Purchase")) panel_ = Purchase;
    if (showButton(2, "Query Item List")) QueryItemList();
    if (showButton(3, "Query Purchases List")) QueryPurchasesList();
    if (DebugGui::TextField({0, row * 4, half, row}, appId_)) DebugUtil::Log("## Change App Id: " + appId_);
  } else {
    DebugGui::TextField({0, 0, half, row}, panel_ == User ? userId_ : itemId_);
    if (panel_ == User) {
      if (showButton(1, "Register")) RegisterUserId();
    } else {
      if (showButton(1, "Buy")) RequestPurchase();
    }
    if (showButton(2, "Home")) panel_ = Main;
  }
  DebugGui::Text({0, row * 9, half, row}, iap::PluginVersion::VersionString);
  DebugGui::Scroll({half, 0, half, screen.y}, logScroll_, [&] {
    DebugGui::Text({0, 0, half, DebugGui::TextHeight(log_, half)}, log_, DebugGui::leftAligned);
  });
}

}  // namespace plazio

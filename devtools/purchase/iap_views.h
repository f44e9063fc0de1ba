// Two screens on which developers try out the older purchase SDK.
#pragma once
#include "devtools/purchase/iap.h"
#include "engine/engine.h"

namespace plazio {

struct ZeltoIAPConfig {
  static constexpr int64_t ITEM_ID = 1000033;  // the item that ZeltoIAPConsoleView buys
};

class ZeltoIAPConsoleView : public Component {  // five buttons above a log
 public:
  static void PrintLog(const std::string& text);
  static const std::string& Log() { return *sdkLog_; }
  void OnFirstFrame() override;  // initialises the SDK without its debug mode
  void OnFrame() override;

 private:
  void OnDebugGui() override;
  static iap::OnResponsePurchase MakeReplyLogger(const char* name);
  static inline PerRun<std::string> sdkLog_;  // newest line first; kept when the console closes
  static inline PerRun<int> sdkLogCount_{1};  // lines in `sdkLog_`, and the empty one after them
  float scrollPosition_ = 0;
  FIELDS(ZeltoIAPConsoleView, Component)
};

class ZeltoIAPSampleView : public Component {  // panels with text fields, beside a log with numbered lines
 public:
  // These functions log the SDK's reply.
  void RegisterUserId();
  void RequestPurchase();  // does nothing if `itemId_` is not a number
  void QueryItemList();
  void QueryPurchasesList();

  void PrintLog(const std::string& message);  // also receives what is written to DebugUtil::Log
  const std::string& Log() const { return log_; }
  void OnFirstFrame() override;  // initialises the SDK in debug mode and shows its log
  void OnFrame() override;

 private:
  void OnDebugGui() override;
  iap::OnResponsePurchase MakeReplyLogger();
  enum Panel { Main, User, Purchase } panel_ = Main;  // Main has buttons that open the other panels
  std::string log_;                                   // newest line last; the oldest lines are removed from a long log
  std::string appId_;                                 // can be edited, but is only logged
  std::string userId_ = "sample-user", itemId_ = "1001020";  // texts of the input fields
  int logLineNumber_ = 0;                                    // number of the newest line, from 1
  float logScroll_ = 0;
  FIELDS(ZeltoIAPSampleView, Component)
};

}  // namespace plazio

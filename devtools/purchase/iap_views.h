// Two screens on which developers try out the older purchase SDK.
#pragma once
#include "devtools/purchase/iap.h"
#include "engine/engine.h"

namespace plazio {

struct ZeltoIAPConfig {
  static constexpr int64_t ITEM_ID = 1000033;  // the item that ZeltoIAPConsoleView buys
};

class ZeltoIAPConsoleView : public Component {  // five buttons above a log, which has its newest line first
 public:
  static void PrintLog(const std::string& text);        // adds a line to the log on the screen
  static const std::string& Log() { return *sdkLog_; }  // returns the text that is on the screen
  void OnFirstFrame() override;                         // initialises the SDK, without its debug mode
  void OnFrame() override;                              // quits the app if Android's back key was released

 private:
  void OnDebugGui() override;
  static iap::OnResponsePurchase MakeReplyLogger(const char* name);
  static inline PerRun<std::string> sdkLog_;  // the log's text, newest line first
  static inline PerRun<int> sdkLogCount_{1};  // lines in the log, plus one; the text's height depends on it
  float scrollPosition_ = 0;
  FIELDS(ZeltoIAPConsoleView, Component)
};

class ZeltoIAPSampleView : public Component {  // panels with text fields, beside a log with numbered lines
 public:
  // Each of these logs the SDK's reply.
  void RegisterUserId();      // registers the text of the user's input field
  void RequestPurchase();     // buys `itemId_`; does nothing if that is not a number
  void QueryItemList();       // logs the items that can be bought
  void QueryPurchasesList();  // logs the user's purchases

  void PrintLog(const std::string& message);       // adds a numbered line to the log on the screen
  const std::string& Log() const { return log_; }  // returns the text that is on the screen
  void OnFirstFrame() override;  // initialises the SDK in debug mode, and shows the lines that it logs
  void OnFrame() override;       // quits the app if Android's back key was released

 private:
  void OnDebugGui() override;
  iap::OnResponsePurchase MakeReplyLogger();
  enum Panel { Main, User, Purchase } panel_ = Main;  // the visible panel; Main has buttons that open the others
  std::string log_;    // newest line last; when it gets long, the oldest lines are removed
  std::string appId_;  // can be edited, but is only logged
  std::string userId_ = "sample-user", itemId_ = "1001020";  // texts of the input fields
  int logLineNumber_ = 0;                                    // of the newest line; the first line has the number 1
  float logScroll_ = 0;
  FIELDS(ZeltoIAPSampleView, Component)
};

}  // namespace plazio

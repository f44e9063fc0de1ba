// The developers' console. It shows all printed lines above any scene, newest last. BrovikCoreInspector opens it.
#pragma once
#include <deque>
#include <map>

#include "toolkit/singleton.h"

namespace plazio {

// Determines the colour of a line. Printed lines are never Trace or Special.
enum class ConsoleMessageType { Log, Warning, Error, Trace, Special };

struct ConsoleMessage {
  ConsoleMessageType msgType = ConsoleMessageType::Log;
  std::string messageText;
  std::string hiddenText;  // stack trace; shown if expanded
  bool expanded = false;   // a tap on the line changes this, except for the type Log
  std::string timestamp;   // local time
};

class UIConsole : public MonoSingleton<UIConsole> {
 public:
  bool visible = false;
  // Creates the console if there is none.
  static bool IsOpen() { return Instance()->visible; }

  // Adds a line only to the console, not to the log.
  static void Log(std::string msg, std::string details, ConsoleMessageType type);
  static void Log(std::string msg, ConsoleMessageType type = ConsoleMessageType::Log) { Log(std::move(msg), "", type); }
  const std::deque<ConsoleMessage>& Entries() const { return logEntries_; }

  void OnActive() override;

  // ---- not used by the app
  static void SetCategory(int index) { Instance()->category_ = index; }  // also stores new lines in this category
  static void UnsetCategory() { Instance()->category_.reset(); }
  void ShowCategoryData(int index);  // opens the console with only this category's lines, until CLEAR is pressed

 private:
  void OnDebugLog(const LogLine& line);  // adds a printed log line
  void OnDebugGui() override;            // draws the console if it is open, and handles its buttons
  void DrawEntry(ConsoleMessage& entry, float width, float& y) const;  // moves y to the next entry

  std::vector<std::string> consoleIcons_;      // pictures, one for each type
  int heightRatio_ = 0, consoleFontSize_ = 0;  // indices of the chosen sizes
  float scrollbar_ = 0;                        // how far the list is scrolled, in real pixels
  bool isDirectDraw_ = true;                   // whether new lines are shown; false while one category is shown
  std::deque<ConsoleMessage> logEntries_;      // newest last; grows until CLEAR is pressed
  std::optional<int> category_;                // empty if new lines are stored in no category
  std::map<int, std::vector<ConsoleMessage>> dicCategorized_;  // by category
  FIELDS(UIConsole, Component, visible, consoleIcons_)
};

}  // namespace plazio

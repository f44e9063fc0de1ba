// Developers' components that write to the log, show it on the screen, and test the log service.
#pragma once
#include "engine/engine.h"
#include "platform/analytics.h"
#include "toolkit/singleton.h"

namespace plazio {

class LoggerDemo : public Component {  // logs a random test message every few seconds
 public:
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  float msgInterval_ = 5;  // seconds
  float timer_ = 0;        // seconds until the next message
  FIELDS(LoggerDemo, Component, msgInterval_)
};

class GUILogger : public MonoSingleton<GUILogger> {  // shows the last texts passed to Log, the newest first
 public:
  void Log(const std::string& msg);        // adds the text above the others and removes the oldest one
  void LogSingle(const std::string& msg);  // replaces the text of a separate label

 private:
  std::vector<Ref<Label>> labels_;
  Ref<Label> single_;
  FIELDS(GUILogger, Component, labels_, single_)
};

class DebugHanlder : public Component {  // sends each line of the app's log to the log service, as a crash report
 public:
  void OnActive() override;
  FIELDS(DebugHanlder, Component)
};

class VelkstromSample : public Component {  // a screen with buttons for all functions of the log service
 public:
  const std::string& DebugLog() const { return debugLog_; }
  void OnCreated() override;  // also limits the frame rate to 45

 private:
  void OnDebugGui() override;
  // Each of these three functions draws buttons and handles their presses.
  void ShowServiceButtons();
  void ShowCrashButtons();
  void ShowSendButtons();
  // Sends a message to the log service and adds the call to the screen's log.
  void Send(Velkstrom::Level level, const std::string& message, const std::string& cause = "");
  void SendRepeat();  // sends one message; called every 0.1 s while `isRepeating_`
  void AddDebugLog(const std::string& text) { debugLog_ += text + '\n'; }  // only on this screen, not in the log
  void StartService();
  void StartServiceWithoutSending();  // The service sends nothing until its StartSendThread is called.
  std::string outputMessage_;         // the service's replies
  std::string debugLog_;              // one line for each press of a button and each sent crash report
  bool deduplicates_ = true;          // whether the service sends identical lines only once
  bool isRepeating_ = false;
  bool isSaveModeButtonOn_ = true;  // only shown on this screen; the service has no such mode
  FIELDS(VelkstromSample, Component)
};

}  // namespace plazio

// Developers' components that write to the log, show it on the screen, and test the log service.
#pragma once
#include "engine/engine.h"
#include "platform/analytics.h"
#include "toolkit/singleton.h"

namespace plazio {

class LoggerDemo : public Component {  // logs a random test message every few seconds
 public:
  void OnFirstFrame() override;  // logs a first message
  void OnFrame() override;

 private:
  float msgInterval_ = 5, timer_ = 0;  // seconds between two messages, and until the next one
  FIELDS(LoggerDemo, Component, msgInterval_)
};

class GUILogger : public MonoSingleton<GUILogger> {  // shows the last texts passed to Log, the newest first
 public:
  void Log(const std::string& msg);        // adds the text above the others; the oldest one disappears
  void LogSingle(const std::string& msg);  // shows the text in a label of its own, in place of the previous one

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
  const std::string& DebugText() const { return debugText_; }
  void OnCreated() override;  // shows the service's replies from now on; also limits the frame rate to 45

 private:
  void OnDebugGui() override;
  void ShowServiceButtons();
  void ShowCrashButtons();
  void ShowSendButtons();
  // Sends a message to the log service, and lists the call on the screen.
  void Send(Velkstrom::Level level, const std::string& message, const std::string& cause = "");
  void SendRepeat();  // sends one message; called every 0.1 s while `isRepeating_`
  void AddDebugLog(const std::string& text) { debugText_ += text + '\n'; }  // only on this screen, not in the log
  // With `isSendingDelayed`, the service sends nothing until its StartSendThread is called.
  void StartService(bool sendsHost, bool isSendingDelayed);
  std::string outputMessage_;  // the service's replies
  std::string debugText_;      // what the buttons have done
  bool deduplicates_ = true, isRepeating_ = false;
  bool shownSaveMode_ = true;  // only shown; the service has no such mode
  FIELDS(VelkstromSample, Component)
};

}  // namespace plazio

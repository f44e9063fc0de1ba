#include "devtools/log_screens.h"

#include "core/times.h"
#include "engine/run/debug_gui.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(LoggerDemo)
COMPONENT(GUILogger)
COMPONENT(DebugHanlder)
COMPONENT(VelkstromSample)

// ---- writing to the log -------------------------------------------------------------------------
void LoggerDemo::OnFirstFrame() {
  Print(LogType::Log, "This is a Debug.Log call");
  timer_ = msgInterval_;
}

void LoggerDemo::OnFrame() {
  timer_ -= DeltaTime();
  if (timer_ > 0) return;
  timer_ = msgInterval_;
  static constexpr const char* categories[] = {"Network", "Sound", "Game", "Lobby", "Message"};
  const char* category = categories[RandomBetween(0, 4)];
  switch (RandomBetween(0, 4)) {
    case 0: return Logger::Error("LogError", category);
    case 1: return Logger::Assert("LogAssert", category);
    case 2: return Logger::Warning("LogWarning", category);
    case 3: return Logger::Info("LogInfo", category);
    default: Logger::Exception("LogException", category);
  }
}

// ---- showing the log ----------------------------------------------------------------------------
void GUILogger::Log(const std::string& msg) {
  const bool hasAllLabels = !labels_.empty() && single_;
  if (!hasAllLabels) return;
  for (size_t i = labels_.size() - 1; i > 0; --i) labels_[i]->text = labels_[i - 1]->text;
  labels_[0]->text = PlayerText(msg).EscapedForMarkup();
}

void GUILogger::LogSingle(const std::string& msg) { single_->text = PlayerText(msg).EscapedForMarkup(); }

void DebugHanlder::OnActive() {
  ListenUntilInactive(LogLinePrinted().Add([](const LogLine& line) {
    if (Velkstrom::current) Velkstrom::current->SendCrash(line.text, line.stackTrace);
  }));
}

// ---- the service's test screen ------------------------------------------------------------------
void VelkstromSample::OnCreated() {
  Stage::current->maxFrameRate = 45;
  Velkstrom* service = Velkstrom::current;
  if (!service) return;
  service->httpDelegate.push_back(WhileAlive([this](auto&, const std::string& result, const std::string& error) {
    outputMessage_ += (error.empty() ? result : error) + "\n";
  }));
  service->crashSentDelegate.push_back(WhileAlive([this](auto&) { AddDebugLog("Crash_Send_Complete_Callback"); }));
}

void VelkstromSample::StartService() {
  AddDebugLog("Velkstrom.Initialize");
  Velkstrom* service = Velkstrom::current;
  if (!service) return;
  service->SetEnableHost(true);
  service->Initialize("http://localhost", "sample", "1.0.0", /*port=*/80);
}

void VelkstromSample::StartServiceWithoutSending() {
  AddDebugLog("Velkstrom.Initialize");
  Velkstrom* service = Velkstrom::current;
  if (!service) return;
  service->SetEnableHost(false);
  service->Initialize("http://localhost", "sample", "1.0.0", /*port=*/80, /*enableSyncStart=*/true);
  service->SetUserId("delayUser");
}

void VelkstromSample::Send(Velkstrom::Level level, const std::string& message, const std::string& cause) {
  static constexpr const char* names[] = {"Debug", "Info", "Warn", "Error", "Fatal"};
  if (Velkstrom::current) Velkstrom::current->Send(level, message + cause);
  const char* end = cause.empty() ? ")" : ", Exception";  // the second text has no closing bracket on purpose
  AddDebugLog("Velkstrom." + std::string(names[int(level)]) + "(" + message + end);
}

void VelkstromSample::SendRepeat() {
  if (!Velkstrom::current) return;
  const DateTime now = VietnamNow();
  const auto timeOfDay = now - std::chrono::floor<std::chrono::days>(now);
  Velkstrom::current->Send(Velkstrom::Level::Info,
                           Format("SendRepeat INFO MESSAGE : {0} {1}", FormatDateTime(now), timeOfDay.count()));
}

// Draws buttons on the left, on the right and at the bottom, and their output in the middle.
void VelkstromSample::OnDebugGui() {
  const Vec2 cell{DebugGui::ScreenSize().x * 0.25f, DebugGui::ScreenSize().y * 0.1f};
  DebugGui::TouchBlockingBackground({cell.x, 0, 2 * cell.x, 8 * cell.y});
  DebugGui::Text({cell.x, 0, 2 * cell.x, 8 * cell.y}, outputMessage_ + debugLog_, DebugGui::leftAligned);
  const long framesPerSecond = std::lround(1 / DeltaTime());
  DebugGui::Text({0, 0, cell.x, cell.y}, std::to_string(framesPerSecond), DebugGui::leftAligned);
  ShowServiceButtons();
  ShowCrashButtons();
  ShowSendButtons();
}

static bool GridButton(int column, int row, const char* caption) {
  const Vec2 cell{DebugGui::ScreenSize().x * 0.25f, DebugGui::ScreenSize().y * 0.1f};
  return DebugGui::Button({cell.x * column, cell.y * row, cell.x, cell.y}, caption);
}

void VelkstromSample::ShowServiceButtons() {
  Velkstrom* service = Velkstrom::current;
  if (GridButton(0, 0, "Asset Init")) {
    if (service) service->Initialize("https://localhost", "sample", Device::appVersion);
    AddDebugLog("Velkstrom.Initialize");
  }
  if (GridButton(0, 1, "SetDeduplicate")) {
    deduplicates_ = !deduplicates_;
    if (service) service->SetDeduplicate(deduplicates_);
    AddDebugLog("Velkstrom.SetDeduplicate : " + ToString(deduplicates_));
  }
  if (GridButton(0, 9, "Clear")) debugLog_.clear();
  if (GridButton(1, 9, "Init_With_Start")) StartService();
  if (GridButton(2, 9, "Init_With_Delay")) StartServiceWithoutSending();
  if (GridButton(2, 8, "StartSendThread")) {
    if (service) service->StartSendThread();
    AddDebugLog("Velkstrom.StartSendThread");
  }
  // The service has no files. The next three buttons only add a line to this screen.
  if (GridButton(3, 5, "Load From File")) AddDebugLog("Load From File");
  if (GridButton(3, 6, "Save Mode")) {
    isSaveModeButtonOn_ = !isSaveModeButtonOn_;
    AddDebugLog("SaveMode : " + ToString(isSaveModeButtonOn_));
  }
  if (GridButton(3, 7, "Current File Size")) AddDebugLog("Current File Size");
}

void VelkstromSample::ShowCrashButtons() {
  if (GridButton(0, 2, "NullReferenceException")) {
    AddDebugLog("NullReferenceException Crash");
    Ref<Object>()->SetActive(true);
  }
  if (GridButton(0, 3, "IndexOut")) {
    AddDebugLog("IndexOut Crash");
    AddDebugLog(std::to_string(std::vector<int>().at(1)));
  }
}

void VelkstromSample::ShowSendButtons() {
  using enum Velkstrom::Level;
  struct SendButton {
    const char *caption, *message;
    Velkstrom::Level level;
  };
  static constexpr SendButton plainButtons[] = {{"SendInfo", "INFO MESSAGE 1", Info},
                                                {"SendDebug", "DEBUG MESSAGE 1", Debug},
                                                {"SendWarn", "WARN MESSAGE 1", Warn},
                                                {"SendError", "ERROR MESSAGE 1", Error},
                                                {"SendFatal", "FATAL MESSAGE 1", Fatal}};
  static constexpr SendButton exceptionButtons[] = {{"Handled Info", "HANLED INFO MESSAGE", Info},
                                                    {"Handled Debug", "HANLED DEBUG MESSAGE", Debug},
                                                    {"Handled Warn", "HANLED WARN MESSAGE", Warn},
                                                    {"Handled Error", "HANLED ERROR MESSAGE", Error},
                                                    {"Handled Fatal", "HANLED FATAL MESSAGE", Fatal}};
  int row = 4;
  for (const SendButton& button : plainButtons) {
    if (GridButton(0, row++, button.caption)) Send(button.level, button.message);
  }
  row = 0;
  for (const SendButton& button : exceptionButtons) {
    if (GridButton(3, row++, button.caption)) Send(button.level, button.message, ": an index out of range");
  }
  if (GridButton(3, 8, "Send Repeat")) {
    isRepeating_ = !isRepeating_;
    CancelCalls(&VelkstromSample::SendRepeat);
    if (isRepeating_) CallEvery(0.1s, &VelkstromSample::SendRepeat);
    AddDebugLog("Send Repeat : " + ToString(isRepeating_));
  }
  if (GridButton(3, 9, "BustCall")) {
    for (int i = 0; i < 500 && Velkstrom::current; ++i) Velkstrom::current->Send(Info, "BUST INFO MESSAGE");
    AddDebugLog("BustCall");
  }
}

}  // namespace plazio

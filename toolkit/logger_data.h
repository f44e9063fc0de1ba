// The data of a log viewer: entries, the colour of each category, and a filter by category. Not used by the app.
#pragma once
#include <array>

#include "engine/engine.h"
#include "toolkit/logger.h"

namespace plazio {

class LoggerData {
 public:
  // One bit for each category, in the order of their first entries. It is set if the category is shown. The 33rd
  // category uses the first bit again.
  int currentCategoryMask = -1;  // all bits are set

  void Log(LogMessage entry);  // a new category gets a colour
  void Clear();                // removes the entries, but keeps the categories
  // Adds the entries of `other`, but not its categories. Entries of a category that is unknown here are hidden.
  void Copy(const LoggerData& other) { entries_.insert(entries_.end(), other.entries_.begin(), other.entries_.end()); }
  const std::vector<LogMessage>& GetLogMessages() const { return entries_; }

  // Returns whether the entry is shown: the bit of its category is set in currentCategoryMask.
  bool IsMasked(const LogMessage& entry) const;
  std::vector<const LogMessage*> GetMaskedLogMessages() const;  // the entries that are shown, in spite of the name
  std::array<int, 5> CountShownByType() const;                  // indexed by LogType

  // Returns the categories in the order of their first entries.
  const std::vector<std::string>& GetCategoryNames() const { return categories_; }
  Colour GetCategoryColor(std::string_view category) const;         // black for an unknown category
  void SetCategoryColor(std::string_view category, Colour colour);  // the category need not have entries

  // Returns the entries and the colours of the categories as JSON, for OnAfterDeserialize.
  std::string OnBeforeSerialize() const;
  // Replaces the entries, the categories and their colours. Throws if the text is invalid.
  void OnAfterDeserialize(const std::string& stored);

 private:
  size_t IndexOfCategory(std::string_view category) const;  // categories_.size() for an unknown category
  std::vector<LogMessage> entries_;
  std::vector<std::string> categories_;
  std::map<std::string, Colour, std::less<>> colours_;  // by category; may have categories without entries
  size_t colorIndex_ = 0;  // selects the next new category's colour from a fixed list of ten
};

}  // namespace plazio

// Checks that every text key in code and templates is in content/texts.tsv, and that its placeholders are filled.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/content/texts.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;
using View = std::string_view;

std::string ReadFile(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

View TextBefore(View text, View end) { return text.substr(0, text.find(end)); }

std::vector<View> PlaceholdersOf(View text) {  // returns "0" and "gold" for "{0}: {gold}"
  std::vector<View> placeholders;
  for (size_t open = text.find('{'); open != text.npos; open = text.find('{', open + 1)) {
    placeholders.push_back(TextBefore(text.substr(open + 1), "}"));
  }
  return placeholders;
}

// Returns the call of Format that contains this position. Returns an empty string if there is none.
View FormatCallAround(View source, size_t position) {
  const size_t statementBegin = source.substr(0, position).find_last_of(";{}");
  const size_t begin = source.substr(0, position).rfind("Format(");
  if (begin == source.npos) return {};
  const bool isInSameStatement = statementBegin == source.npos || begin > statementBegin;
  if (!isInSameStatement) return {};
  size_t openBrackets = 0, end = begin + std::string_view("Format").size();
  do {
    if (source[end] == '(') ++openBrackets;
    if (source[end] == ')') --openBrackets;
    ++end;
  } while (end < source.size() && openBrackets > 0);
  return source.substr(begin, end - begin);
}

size_t CountValues(View call) {  // without the text, which is the first argument
  size_t commas = 0, openBrackets = 0;
  for (char c : call) {
    if (c == '(' || c == '{') ++openBrackets;
    if (c == ')' || c == '}') --openBrackets;
    if (c == ',' && openBrackets == 1) ++commas;  // not a comma inside one of the values
  }
  return commas;
}

bool IsFilled(View placeholder, View formatCall) {
  const bool isNumber = placeholder.find_first_not_of("0123456789") == placeholder.npos;
  if (isNumber) return std::stoul(std::string(placeholder)) < CountValues(formatCall);
  return formatCall.find("\"" + std::string(placeholder) + "\"") != formatCall.npos;
}

struct TextsInUse : testing::Test {
  TextsInUse() { texts.AddMissingTexts(ReadFile(root / "content/texts.tsv")); }

  void CheckFile(const fs::path& file) {
    std::string source = ReadFile(file);
    for (size_t quote = source.find("\"@"); quote != source.npos; quote = source.find("\"@", quote + 1)) {
      const View rest = View(source).substr(quote + 1);
      const View key = TextBefore(rest, "\"");
      if (key.size() < 2 || key.find_first_of(" .:/{") != key.npos)
        continue;  // not a key, but for example an email address
      std::string where = fs::relative(file, root).string() + ": " + std::string(key);
      auto found = texts.textsByKey.lower_bound(key);
      bool isPrefix = rest.substr(key.size()).starts_with("\" +");  // "@User_Grade" + number
      const View foundKey = found == texts.textsByKey.end() ? View() : found->first;
      const bool isKnown = isPrefix ? foundKey.starts_with(key) : foundKey == key;
      if (!isKnown) {
        ADD_FAILURE() << where << " is not in content/texts.tsv";
        continue;
      }
      auto placeholders = PlaceholdersOf(found->second[0]);  // of the Vietnamese text
      if (isPrefix || placeholders.empty()) continue;
      if (file.extension() == ".xml") {
        ADD_FAILURE() << where << " has placeholders, which a template cannot fill; set the text in code";
      } else if (View(source).substr(0, quote).ends_with("Translate(")) {
        View call = FormatCallAround(source, quote);
        for (View placeholder : placeholders) {
          EXPECT_TRUE(IsFilled(placeholder, call))
              << where << " has a placeholder {" << placeholder << "}; fill it with Format";
        }
      }
    }
  }

  const fs::path root = SOURCE_FOLDER;
  engine::Texts texts;
};

TEST_F(TextsInUse, AreInTheTableWithAllPlaceholdersFilled) {
  for (auto* module : {"toolkit", "core", "widgets", "session", "table", "lobby", "games", "social", "shop", "app"}) {
    if (!fs::exists(root / module)) continue;
    for (auto& entry : fs::recursive_directory_iterator(root / module)) {
      std::string name = entry.path().filename().string();
      bool isSource = name.ends_with(".cpp") || name.ends_with(".h") || name.ends_with(".xml");
      if (isSource && !name.ends_with("_test.cpp") && name != "testing.h") CheckFile(entry.path());
    }
  }
}

}  // namespace
}  // namespace plazio

// Prints what `./run --battle FILE --record OUT` wrote, and makes the schemas by which scripts read records.
#include <CLI/CLI.hpp>
#include <iostream>

#include "base/files.h"
#include "battle/data/data_convert.h"
#include "battle/data/recording.h"
#include "standins/battle/battle_archive.h"

namespace {

using namespace BattleSystem;
using BattleNew::DataConvert;

void PrintLua(std::string_view schema, std::string_view root, const std::vector<std::string_view>& streams) {
  DataConvert::ConvertData = DataConvert::SchemaOf(schema);
  std::string room;
  for (const std::string_view stream : streams)
    std::cout << DataConvert::ToLua(root, UnpackRecord(stream, room)) << "\n";
}

void PrintFrames(std::string_view file, bool asLua) {
  if (asLua) return PrintLua(ViewSchemaAsset(), "ViewFrameData", SplitFrames(file));
  std::cout << FramesForPeople(file);
}

void PrintReport(std::string_view file, bool asLua) {
  if (asLua) return PrintLua(ReportSchemaAsset(), "NetTextBattleData", {file});
  std::cout << ReportForPeople(file);
}

void WriteSchemas(const std::string& folder) {
  platform::ReplaceFile(folder + "/BattleViewTypeDefineDatas.bytes", ViewSchemaAsset());
  platform::ReplaceFile(folder + "/BattleTypeDefineDatas.bytes", ReportSchemaAsset());
  platform::ReplaceFile(folder + "/BattleRecordTypeDefineDatas.bytes", StatisticsSchemaAsset());
}

}  // namespace

int main(int count, char** arguments) try {
  CLI::App line("Shows the records of a battle; ./run --battle FILE --record OUT writes them.");
  line.require_subcommand(1);
  std::string path;
  bool asLua = false;
  const auto addPrinter = [&](const char* name, const char* purpose, void (*print)(std::string_view, bool)) {
    CLI::App* command = line.add_subcommand(name, purpose);
    command->add_option("file", path)->required()->check(CLI::ExistingFile);
    command->add_flag("--lua", asLua, "As scripts get it, a chunk a line");
    command->callback([&, print] { print(platform::ReadFile(path).value(), asLua); });
  };
  addPrinter("frames", "Print the view stream, OUT/frames", PrintFrames);
  addPrinter("report", "Print the text report, OUT/report", PrintReport);
  line.add_subcommand("schemas", "Write the schema assets; the demo's lie in demo/assets/ByteConfig")
      ->callback([&] { WriteSchemas(path); })
      ->add_option("folder", path)
      ->required();
  CLI11_PARSE(line, count, arguments);
} catch (const std::exception& error) {
  std::cerr << error.what() << "\n";
  return 1;
}

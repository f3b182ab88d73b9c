// The desktop end of the remote debugger: shows a device's log and traffic as they come, and reads commands,
// one a line, from the terminal or a pipe.
#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <CLI/CLI.hpp>
#include <chrono>
#include <filesystem>
#include <functional>
#include <iomanip>
#include <iostream>
#include <sstream>
#include <thread>

#include "base/files.h"
#include "base/json.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/saved_logs.h"
#include "devtools/remote/link/server_data.h"

namespace {

using namespace RemoteNetDebug;
using Link = NetRemoteConnect;
using Words = std::istringstream;

RunTimeNetServerData& Data() { return *Link::RemoteServerDataCenter(); }

// ---- records that the device sends unasked ----

std::string Text(const LogInfo& line) {
  const std::string stack = line.StackTrack.empty() ? "" : "\n" + line.StackTrack;
  return fmt::format("{} {}{}", platform::NameOf(line.Type), line.Message, stack);
}
std::string Text(const RuntimeNet::NetMessageRecord& message) {
  return fmt::format("server {} {} {}", message.IsUpMessage ? "<-" : "->", message.Cmd,
                     message.KVMessage ? message.KVMessage->toJsonString() : message.ExtraData);
}
std::string Text(const SDKNetMonitorData& call) {
  const std::string name = call.CMD.empty() ? std::to_string(call.cmd) : call.CMD;
  return fmt::format("SDK {} {} {}", call.IsUpMessage ? "<-" : "->", name, call.JsonData);
}

template <class Record>
void PrintAsTheyCome(CMD cmd, const std::vector<Record>& records) {
  Link::BindUpdateHandle(cmd, [&records, shown = std::size_t(0)]() mutable {
    for (; shown < records.size(); ++shown)
      std::cout << RemoteNetHelper::FormatDateTime(records[shown].Time, true) << " " << Text(records[shown])
                << "\n";
  });
}

// ---- waiting ----

void PumpUntil(const std::function<bool()>& done) {
  for (;; std::this_thread::sleep_for(std::chrono::milliseconds(10))) {
    platform::Guarded(Link::Update);
    std::cout.flush();
    if (done()) return;
  }
}

// Sends the request and waits for so many frames of its command.
template <class Request>
void Ask(CMD cmd, const Request& request, std::size_t answers = 1) {
  std::size_t answered = 0;
  Link::BindUpdateHandle(cmd, [&] { ++answered; });
  Link::ServerSend(cmd, request);
  const double end = platform::SteadySeconds() + 10;
  PumpUntil(
      [&] { return answered >= answers || !Link::ServerIsConnected() || platform::SteadySeconds() > end; });
  Link::RemoveUpdateHandle(cmd);
  if (answered < answers) throw std::runtime_error("no answer; is the device's isOpenDebugger on?");
}

// For commands without an answer. Requests are served in order, so the answer to the next one shows that it
// is done.
template <class Request>
void Order(CMD cmd, const Request& request) {
  Link::ServerSend(cmd, request);
  Ask(CMD::LocalFileList, CSGetRuntimeSceneInfoData());
}

// ---- words ----

std::string Word(Words& words) {
  std::string word;
  if (!(words >> std::quoted(word))) throw std::invalid_argument("a word is missing; try help");
  return word;
}

std::string Rest(Words& words) {
  std::string rest;
  std::getline(words >> std::ws, rest);
  return rest;
}

// ---- files ----

void Gather(const LocalDirector& folder, std::string_view part, std::vector<CSLocalFileData>& files) {
  for (const LocalDirector& child : folder.ChildDirectorList) Gather(child, part, files);
  for (const LocalFile& file : folder.ChildFileList)
    if (file.FullName.find(part) != part.npos) files.push_back({file.FullName});
}

std::vector<CSLocalFileData> Files(std::string_view part) {
  Ask(CMD::LocalFileList, CSGetRuntimeSceneInfoData());
  std::vector<CSLocalFileData> files;
  Gather(*Data().localDirectorData, part, files);
  return files;
}

void ListFiles(Words& words) {
  for (const CSLocalFileData& file : Files(Rest(words))) std::cout << file.FileFullName << "\n";
}

void ReadFiles(Words& words) {
  for (const CSLocalFileData& file : Files(Word(words))) Ask(CMD::LocalFile, file);
}

void Download(Words& words) {
  const DownLoadMultiFileName request{Word(words), Files(Rest(words))};
  Ask(CMD::DownLoadFiles, request, request.DownLoadFileName.size());
}

void Save(Words&) {
  RemoteEditorDataTool::SaveConsoleLog(Data().logInfoList);
  RemoteEditorDataTool::SaveNetLog(Data().netMessageRecords);
  RemoteEditorDataTool::SaveSDKLog(Data().sdkDataList);
}

// ---- the scene ----

using Visit = std::function<void(const AmbrelGameObject&, const std::string& path)>;

void Walk(const std::vector<AmbrelGameObject>& objects, const std::string& above, const Visit& visit) {
  for (const AmbrelGameObject& object : objects) {
    visit(object, above + "/" + object.Name);
    Walk(object.ChildNodes(), above + "/" + object.Name, visit);
  }
}

void WalkScenes(const Visit& visit) {
  Ask(CMD::RuntimeInSceneGameObjects, CSGetRuntimeSceneInfoData());
  for (const AmbrelScene& scene : Data().RuntimeSceneData->ambrelSceneList)
    Walk(scene.gameObjectList, scene.Name, visit);
}

int ObjectId(const std::string& name) {
  int id = 0;
  WalkScenes([&](const AmbrelGameObject& object, const std::string& path) {
    if (!id && (path.ends_with("/" + name) || path == name || std::to_string(object.InstanceID) == name))
      id = object.InstanceID;
  });
  if (!id) throw std::invalid_argument("no such object: " + name);
  return id;
}

void ListScene(Words& words) {
  WalkScenes([part = Rest(words)](const AmbrelGameObject& object, const std::string& path) {
    if (path.find(part) == part.npos) return;
    std::cout << fmt::format("{:>7} {}{}\n", object.InstanceID, path, object.ActiveSelf ? "" : "  (off)");
  });
}

void Show(Words& words) {
  const int id = ObjectId(Word(words));
  Ask(CMD::RuntimeComponents,
      CSGetComponents{id, Rest(words) == "debug" ? InspectorMode::Debug : InspectorMode::Normal});
  const AmbrelGameObject& object = Data().UComponents->UGameObject;
  std::cout << fmt::format("{} {}, layer {}, tag \"{}\"\n", id, object.Name, object.Layer, object.Tag);
  for (const AmbrelComponent& component : Data().UComponents->ambrelComponentList) {
    std::cout << "  " << component.Name << (component.Enable ? "" : "  (off)") << "\n";
    for (const SerializeType& member : component.SerializeValueList)
      std::cout << "    " << member.FileNameStr << " = " << member.SerializeValue.ToString() << "\n";
  }
}

template <UpdateGameObjectProperties::OperateType operation>
void ChangeObject(Words& words) {
  using enum UpdateGameObjectProperties::OperateType;
  UpdateGameObjectProperties change{.InstanceID = ObjectId(Word(words)), .OperateGameObjectType = operation};
  if (operation == SetActive) change.Active = platform::FromJson<bool>(Word(words));
  if (operation == SetLayer) change.Layer = platform::FromJson<int>(Word(words));
  if (operation == SetTag) change.Tag = Rest(words);
  Order(CMD::OnUpdateGameObjectProperties, change);
}

// Parses `text` into a value, which keeps its type.
struct Retype {
  const std::string& text;

  void operator()(PrimitiveValue& value) const { std::visit(*this, value.value); }
  void operator()(std::string& value) const { value = text; }
  template <class T>
  void operator()(PlainValue<T>& value) const {
    value.Value = platform::FromJson<T>(text);
  }
  template <class T>
  void operator()(T& value) const {
    if constexpr (!std::is_arithmetic_v<T>)
      throw std::invalid_argument("such a value can't be set");
    else
      value = platform::FromJson<T>(text);
  }
};

template <class List, class Name>
auto Named(const List& list, Name name, const std::string& wanted) {
  const auto found = std::ranges::find(list, wanted, name);
  if (found == list.end()) throw std::invalid_argument("it has no " + wanted);
  return *found;
}

void Set(Words& words) {
  const int id = ObjectId(Word(words));
  Ask(CMD::RuntimeComponents, CSGetComponents{id});
  AmbrelComponent component =
      Named(Data().UComponents->ambrelComponentList, &AmbrelComponent::Name, Word(words));
  UpdateComponentProperties change{id, component.InstanceID, component.Name, component.Enable};
  const std::string name = Word(words), text = Rest(words);
  if (name == "enabled") {
    change.Enable = platform::FromJson<bool>(text);
  } else {
    SerializeType member = Named(component.SerializeValueList, &SerializeType::FileNameStr, name);
    if (!member.CanWrite) throw std::invalid_argument(name + " can only be read");
    if (member.serializeValueType() == ValueTypeEnum::Error) member.SerializeValue = {PrimitiveValue{text}};
    std::visit(Retype{text}, member.SerializeValue.record);
    component.SerializeValueList = {member};
    change.Component = component;
  }
  Order(CMD::OnUpdateComponentProperties, change);
}

// ---- commands ----

void Wait(Words& words) {
  const double end = platform::SteadySeconds() + platform::FromJson<double>(Word(words));
  PumpUntil([&] { return platform::SteadySeconds() > end || !Link::ServerIsConnected(); });
}

using enum UpdateGameObjectProperties::OperateType;
constexpr struct {
  std::string_view name, arguments, meaning;
  void (*run)(Words&);
} kCommands[] = {{"lua", "CODE", "runs it on the device",
                  [](Words& words) { Order(CMD::RunLuaCode, RunLuaCodeData{Rest(words)}); }},
                 {"files", "[PART]", "lists its log files, or those with that in their path", ListFiles},
                 {"read", "PART", "fetches them and shows their records", ReadFiles},
                 {"download", "FOLDER [PART]", "fetches them into that folder", Download},
                 {"save", "", "saves all records that have come", Save},
                 {"scene", "[PART]", "lists the objects; an OBJECT is an id or the end of a path", ListScene},
                 {"show", "OBJECT [debug]", "its components and their members", Show},
                 {"active", "OBJECT true|false", "shows or hides it", ChangeObject<SetActive>},
                 {"layer", "OBJECT NUMBER", "", ChangeObject<SetLayer>},
                 {"tag", "OBJECT TEXT", "", ChangeObject<SetTag>},
                 {"set", "OBJECT COMPONENT MEMBER VALUE",
                  "set Stock/@_qirtext_Gold QirText color [1, 0, 0, 1]; also: enabled false", Set},
                 {"wait", "SECONDS", "only watches", Wait}};

std::string Help() {
  std::string help = "Commands:\n";
  for (const auto& command : kCommands)
    help += fmt::format("  {:<9}{:<31}{}\n", command.name, command.arguments, command.meaning);
  return help;
}

bool Run(const std::string& line) {  // false when it failed
  Words words(line);
  std::string name;
  if (!(words >> name)) return true;
  for (const auto& command : kCommands)
    if (command.name == name) return platform::Guarded([&] { command.run(words); }, name);
  std::cout << Help();
  return name == "help";
}

std::optional<std::string> NextLine() {  // nothing at the end of the input, or when the device has gone
  pollfd input{STDIN_FILENO, POLLIN, 0};
  PumpUntil([&] { return poll(&input, 1, 0) > 0 || !Link::ServerIsConnected(); });
  std::string line;
  if (Link::ServerIsConnected() && std::getline(std::cin, line)) return line;
  return {};
}

}  // namespace

int main(int count, char** arguments) {
  std::string address = "127.0.0.1";
  int port = RemoteNetHelper::NetMonitorPort;
  std::string& project = platform::GetFolders().data = std::filesystem::current_path();
  CLI::App line("Waits for a device's remote debugger, shows its log and traffic, and reads commands.");
  line.option_defaults()->always_capture_default();
  line.add_option("--address", address,
                  "Where it listens; a phone needs this machine's address in its network");
  line.add_option("--port", port,
                  "Devices connect to 1089 alone, so another one must be forwarded; 0 for any free port")
      ->check(CLI::Range(0, 65535));
  line.add_option("--project", project, "Files are saved in its Logs/AmbrelLogs");
  line.footer(Help());
  CLI11_PARSE(line, count, arguments);

  Link::StartServer(address, port);
  if (!Link::HasServer()) return 1;
  PrintAsTheyCome(CMD::ConsoleLog, Data().logInfoList);
  PrintAsTheyCome(CMD::NetLog, Data().netMessageRecords);
  PrintAsTheyCome(CMD::SDKLog, Data().sdkDataList);
  std::cout << "listening at " << address << ":" << Link::ServerPort() << std::endl;
  bool greeted = false;
  Link::BindUpdateHandle(CMD::GetCacheData, [&] { greeted = true; });
  PumpUntil([&] { return greeted; });

  std::setvbuf(stdin, nullptr, _IONBF, 0);  // or lines would wait where poll can't see them
  bool allWell = true;
  while (const auto command = NextLine()) allWell &= Run(*command);
  platform::Guarded(Link::Update);
  Link::CloseServer();
  return allWell ? 0 : 1;
}

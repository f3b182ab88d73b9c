// Every outcome of the SDK is one of these codes with a text. The game's scripts know a code by its name, so
// the names are part of the interface. Both sets share one space of numbers.
#pragma once

#include <algorithm>
#include <array>
#include <string_view>

namespace VandSpace {

// clang-format off
struct VandSDKCode {
  enum : int {
    Init_Suc = 101, Init_Fail = 102, Init_Suc_To_Game = 103,
    Login_Suc = 111, Login_Fail = 112, Login_Suc_To_Game = 113,
    Pay_Suc = 121, Pay_Fail = 122,
    Real_Name_Suc = 131, Real_Name_Fail = 132,
    Exit_Suc = 141, Exit_Fail = 142,
    Extend_Fuc_Suc = 151, Extend_Fuc_Fail = 152,
    Logout_Suc = 161, Logout_Fail = 162,
    Switch_Account_Suc = 171, Switch_Account_Fail = 172,
    Get_Hot_Update_Info_Suc = 1001, Get_Hot_Update_Info_Fail = 1002,
    Hot_Update_Suc = 1101, Hot_Update_Ing = 1102, Hot_Update_Fail = 1103,
    Get_Server_List_Suc = 1201, Get_Server_List_Fail = 1202,
    Get_Game_Notices_Suc = 1301, Get_Game_Notices_Fail = 1302,
    Login_Game_Server_Suc = 1401, Login_Game_Server_Fail = 1402,
    Get_Product_List_Suc = 1501, Get_Product_List_Fail = 1502, Get_Product_List_To_Native = 1503,
    Report_Game_Role_Info_Suc = 1601, Report_Game_Role_Info_Fail = 1602,
    Get_App_Info_Suc = 1701, Get_App_Info_Fail = 1702,
    Get_Game_Res_Info_Suc = 1801, Get_Game_Res_Info_Fail = 1802,
    Game_Res_Download_Suc = 1901, Game_Res_Downloading = 1902, Game_Res_Download_Fail = 1903,
    Refresh_Server_Info_Suc = 2001, Refresh_Server_Info_Fail = 2002,
    Game_Res_Unzip_Suc = 2101, Game_Res_Unzip_Start = 2102, Game_Res_Unzip_Fail = 2103,
    Game_Res_Unzip_Ing = 2104,
    Get_Init_Extra_Data_Suc = 2201, Get_Init_Extra_Data_Fail = 2202,
    Get_Recent_Server_And_Role_Suc = 2301, Get_Recent_Server_And_Role_Fail = 2302,
    Unbind_Char_Suc = 2401, Unbind_Char_Fail = 2402,
    Get_CharNum_Of_Server_Suc = 2501, Get_CharNum_Of_Server_Fail = 2502,
    Delete_Account_Suc = 2601, Delete_Account_Fail = 2602,
    Net_Type_Change = 5001,
  };
};

struct ToolCode {  // ToolSDK's
  enum : int {
    AUDIO_RECORD_SUC = 500, AUDIO_RECORD_FAIL = 501, AUDIO_RECORD_CANCEL = 502, AUDIO_PLAY_START = 503,
    AUDIO_PLAY_STOP = 504, AUDIO_RECORD_START = 505, AUDIO_PLAY_COMPLETE = 506,
    PUSH_TOKEN = 600,
    NOTCH_SUC = 700, DEVICEINFO_SUC = 701, OPEN_NOTCH_SUC = 702,
    BATTERY_INFO_SUC = 800, REQUEST_PERMISSION_RESULT_SUC = 801, REQUEST_PERMISSION_RESULT_FAIL = 802,
  };
};
// clang-format on

// What the SDK does with a result.
enum class ResultRoute {
  ToGame,
  FindAddresses,  // the channel is up; the game hears nothing yet
  Ready,  // the addresses are known: the game hears Init_Suc
  LogIn,  // logs in at the SDK server with the channel's data
  LoggedIn,  // the game hears Login_Suc
  Quit,
  ForgetUser,  // the result then goes to the game
  KeepServerList,  // the result then goes to the game
  PriceProducts  // the channel does that, and answers the game
};

struct ResultCode {
  int code;
  std::string_view name;
  bool ofQuery = false;  // the success of a question to the SDK's server, whose failure is the next code
  std::string_view step{};  // that analytics report for it; most have none
  ResultRoute route = ResultRoute::ToGame;
};

#define TOOL(name) {ToolCode::name, #name}
#define SDK(name, ...) {VandSDKCode::name, #name, false, __VA_ARGS__}
#define QUERY(name, ...) {VandSDKCode::name, #name, true, __VA_ARGS__}
inline constexpr auto kResultCodes = [] {
  using enum ResultRoute;
  return std::to_array<ResultCode>({
      TOOL(AUDIO_RECORD_SUC),
      TOOL(AUDIO_RECORD_FAIL),
      TOOL(AUDIO_RECORD_CANCEL),
      TOOL(AUDIO_PLAY_START),
      TOOL(AUDIO_PLAY_STOP),
      TOOL(AUDIO_RECORD_START),
      TOOL(AUDIO_PLAY_COMPLETE),
      TOOL(PUSH_TOKEN),
      TOOL(NOTCH_SUC),
      TOOL(DEVICEINFO_SUC),
      TOOL(OPEN_NOTCH_SUC),
      TOOL(BATTERY_INFO_SUC),
      TOOL(REQUEST_PERMISSION_RESULT_SUC),
      TOOL(REQUEST_PERMISSION_RESULT_FAIL),
      SDK(Init_Suc, "-20201", FindAddresses),
      SDK(Init_Fail, "-20202"),
      SDK(Init_Suc_To_Game, "", Ready),
      SDK(Login_Suc, "-50101", LogIn),
      SDK(Login_Fail, "-50102"),
      SDK(Login_Suc_To_Game, "", LoggedIn),
      SDK(Pay_Suc),
      SDK(Pay_Fail),
      SDK(Real_Name_Suc),
      SDK(Real_Name_Fail),
      SDK(Exit_Suc, "", Quit),
      SDK(Exit_Fail),
      SDK(Extend_Fuc_Suc),
      SDK(Extend_Fuc_Fail),
      SDK(Logout_Suc, "", ForgetUser),
      SDK(Logout_Fail),
      SDK(Switch_Account_Suc, "", LogIn),
      SDK(Switch_Account_Fail),
      SDK(Get_Hot_Update_Info_Suc, "-40101"),
      SDK(Get_Hot_Update_Info_Fail, "-40102"),
      SDK(Hot_Update_Suc, "-40301"),
      SDK(Hot_Update_Ing, "-40300"),
      SDK(Hot_Update_Fail, "-40302"),
      QUERY(Get_Server_List_Suc, "-60101", KeepServerList),
      SDK(Get_Server_List_Fail, "-60102"),
      QUERY(Get_Game_Notices_Suc, "-50201"),
      SDK(Get_Game_Notices_Fail, "-50202"),
      QUERY(Login_Game_Server_Suc, "-60201"),
      SDK(Login_Game_Server_Fail, "-60202"),
      QUERY(Get_Product_List_Suc, "-60601"),
      SDK(Get_Product_List_Fail, "-60602"),
      SDK(Get_Product_List_To_Native, "", PriceProducts),
      SDK(Report_Game_Role_Info_Suc),
      SDK(Report_Game_Role_Info_Fail),
      QUERY(Get_App_Info_Suc, "-60501"),
      SDK(Get_App_Info_Fail, "-60502"),
      SDK(Get_Game_Res_Info_Suc, "-30101"),
      SDK(Get_Game_Res_Info_Fail, "-30102"),
      SDK(Game_Res_Download_Suc, "-30201"),
      SDK(Game_Res_Downloading),
      SDK(Game_Res_Download_Fail, "-30202"),
      QUERY(Refresh_Server_Info_Suc),
      SDK(Refresh_Server_Info_Fail),
      SDK(Game_Res_Unzip_Suc, "-30301"),
      SDK(Game_Res_Unzip_Start, "-30300"),
      SDK(Game_Res_Unzip_Fail, "-30302"),
      SDK(Game_Res_Unzip_Ing),
      QUERY(Get_Init_Extra_Data_Suc),
      SDK(Get_Init_Extra_Data_Fail),
      QUERY(Get_Recent_Server_And_Role_Suc, "", KeepServerList),
      SDK(Get_Recent_Server_And_Role_Fail),
      QUERY(Unbind_Char_Suc),
      SDK(Unbind_Char_Fail),
      QUERY(Get_CharNum_Of_Server_Suc),
      SDK(Get_CharNum_Of_Server_Fail),
      QUERY(Delete_Account_Suc),
      SDK(Delete_Account_Fail),
      SDK(Net_Type_Change),
  });
}();
#undef TOOL
#undef SDK
#undef QUERY

constexpr const ResultCode* FindResultCode(int code) {  // null when there is none
  const auto found = std::ranges::find(kResultCodes, code, &ResultCode::code);
  return found == kResultCodes.end() ? nullptr : found;
}

}  // namespace VandSpace

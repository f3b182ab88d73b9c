// Every outcome of the SDK is one of these codes with a text. The game's scripts know a code by its name, so
// the names are part of the interface. Both sets share one space of numbers.
#pragma once

#include <span>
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
  LogIn,  // to the SDK server, with the channel's login data
  LoggedIn,  // the game hears Login_Suc
  Quit,
  ForgetUser,  // and then to the game
  KeepServerList,  // and then to the game
  PriceProducts  // the channel does, and answers itself
};

struct ResultCode {
  int code;
  std::string_view name;
  std::string_view step;  // that analytics report for it; most have none
  ResultRoute route = ResultRoute::ToGame;
};

std::span<const ResultCode> ResultCodes();  // the tools' first
const ResultCode* FindResultCode(int code);

}  // namespace VandSpace

/*
 * Keeps a fixed table of result codes with their names and looks codes up in it. The rows are
 * written through two macros, one for each enum, and both enums share one table, so a single
 * search serves them. The table is built at compile time and does not change, so callers can hold
 * on to the span or the pointers they get.
 */
#include "sdk/client/result_codes.h"

#include <algorithm>

namespace VandSpace {
namespace {

using enum ResultRoute;

// The name is written once and gives both the enumerator and its text, so the two cannot drift
// apart: TOOL(PUSH_TOKEN) becomes {ToolCode::PUSH_TOKEN, "PUSH_TOKEN"}. Renaming an enumerator
// therefore changes the text too.
#define TOOL(name) {ToolCode::name, #name}
// Without further arguments a comma is left before the closing brace, which a braced list allows.
#define SDK(name, ...) {VandSDKCode::name, #name, __VA_ARGS__}
// An enumerator without a row here is unknown to the lookup below.
constexpr ResultCode kCodes[] = {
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
    SDK(Get_Server_List_Suc, "-60101", KeepServerList),
    SDK(Get_Server_List_Fail, "-60102"),
    SDK(Get_Game_Notices_Suc, "-50201"),
    SDK(Get_Game_Notices_Fail, "-50202"),
    SDK(Login_Game_Server_Suc, "-60201"),
    SDK(Login_Game_Server_Fail, "-60202"),
    SDK(Get_Product_List_Suc, "-60601"),
    SDK(Get_Product_List_Fail, "-60602"),
    SDK(Get_Product_List_To_Native, "", PriceProducts),
    SDK(Report_Game_Role_Info_Suc),
    SDK(Report_Game_Role_Info_Fail),
    SDK(Get_App_Info_Suc, "-60501"),
    SDK(Get_App_Info_Fail, "-60502"),
    SDK(Get_Game_Res_Info_Suc, "-30101"),
    SDK(Get_Game_Res_Info_Fail, "-30102"),
    SDK(Game_Res_Download_Suc, "-30201"),
    SDK(Game_Res_Downloading),
    SDK(Game_Res_Download_Fail, "-30202"),
    SDK(Refresh_Server_Info_Suc),
    SDK(Refresh_Server_Info_Fail),
    SDK(Game_Res_Unzip_Suc, "-30301"),
    SDK(Game_Res_Unzip_Start, "-30300"),
    SDK(Game_Res_Unzip_Fail, "-30302"),
    SDK(Game_Res_Unzip_Ing),
    SDK(Get_Init_Extra_Data_Suc),
    SDK(Get_Init_Extra_Data_Fail),
    SDK(Get_Recent_Server_And_Role_Suc, "", KeepServerList),
    SDK(Get_Recent_Server_And_Role_Fail),
    SDK(Unbind_Char_Suc),
    SDK(Unbind_Char_Fail),
    SDK(Get_CharNum_Of_Server_Suc),
    SDK(Get_CharNum_Of_Server_Fail),
    SDK(Delete_Account_Suc),
    SDK(Delete_Account_Fail),
    SDK(Net_Type_Change),
};
#undef TOOL
#undef SDK

}  // namespace

std::span<const ResultCode> ResultCodes() { return kCodes; }

const ResultCode* FindResultCode(int code) {
  // Searches from the top, so 500 is found in the first row, and of two rows with the same code
  // the first would win. A number without a row, such as 999, gives null, which callers have to
  // check for.
  const ResultCode* found = std::ranges::find(kCodes, code, &ResultCode::code);
  return found == std::end(kCodes) ? nullptr : found;
}

}  // namespace VandSpace

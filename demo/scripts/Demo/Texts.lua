-- Translates the demo's texts. Each Chinese text is the key of its English form.
local Texts = {}

local Localization, Language = CS.LocalizationUtility, CS.eLanguageEnum

local english = {
  ["先锋军"] = "Vanguard", ["弓箭营"] = "Archers", ["重甲步兵"] = "Heavy infantry", ["轻骑兵"] = "Light cavalry",
  ["攻城车队"] = "Siege train", ["后勤辎重"] = "Supply train", ["守备军"] = "Garrison", ["斥候小队"] = "Scouts",
  ["长枪阵"] = "Pikemen", ["预备队"] = "Reserve",
  ["空闲"] = "Idle", ["行军中"] = "Marching", ["战斗中"] = "Fighting", ["Lv.%d  兵力 %d"] = "Lv.%d  Troops %d",
  ["北城"] = "Northgate", ["铁矿城"] = "Ironhold", ["石料城"] = "Stonefield",
  ["青"] = "Green", ["白"] = "White", ["云"] = "Cloud", ["柳"] = "Willow", ["石"] = "Flint", ["金"] = "Gold",
  ["松"] = "Pine", ["河"] = "River", ["鹿"] = "Deer", ["霜"] = "Frost", ["枫"] = "Maple", ["雁"] = "Swan",
  ["城"] = "burg", ["关"] = "gate", ["堡"] = "keep", ["州"] = "shire", ["村"] = "ton", ["庄"] = "stead", ["屯"] = "by",
  ["侦察"] = "Scout", ["行军"] = "Go", ["封锁"] = "Block", ["解封"] = "Unblock",
  ["%s 驻军 %d"] = "%s has %d troops", ["部队已抵达 %s"] = "Our army has reached %s",
  ["第 <color=#ffdc8c>3</color> 赛季 · 春"] = "Season <color=#ffdc8c>3</color> · Spring",
  ["部队列表"] = "Armies",
  ["赵长风 <size=16><color=#a8c0dc>Lv.36</color></size>"] = "Zhao <size=16><color=#a8c0dc>Lv.36</color></size>",
  ["自动守城"] = "Guard the town", ["说点什么……"] = "Say something...", ["聊天"] = "Chat", ["English"] = "中文",
  ["征兵"] = "Draft", ["出征"] = "March", ["没有空闲的部队"] = "No army is idle",
  ["%s 已在 %s 集结"] = "%s has gathered at %s", ["%s 从 %s 出发"] = "%s sets out from %s",
  ["明日卯时在铁矿城 %s 会合"] = "We meet at Ironhold %s at dawn",
  ["武将"] = "Heroes", ["新加入"] = "New", ["韩铁衣"] = "Han Tieyi", ["沈秋水"] = "Shen Qiushui", ["陆千帆"] = "Lu Qianfan",
  ["顾青山"] = "Gu Qingshan", ["白望舒"] = "Bai Wangshu", ["秦无咎"] = "Qin Wujiu", ["叶知寒"] = "Ye Zhihan",
  ["孟广陵"] = "Meng Guangling", ["楚云归"] = "Chu Yungui", ["萧定远"] = "Xiao Dingyuan",
  ["撤退"] = "Retreat", ["重新开始"] = "Restart", ["再战一次"] = "Fight again", ["观看回放"] = "Replay", ["返回城池"] = "To town",
  ["胜 利"] = "Victory", ["失 败"] = "Defeat", ["阵亡"] = "Fallen", ["大军开赴战场"] = "The army takes the field",
  ["商店"] = "Shop", ["登录"] = "Login", ["登录账号"] = "Log in", ["账号"] = "Account", ["退出登录"] = "Log out", ["游客没有账号。"] = "Guests have no account.",
  ["这是演示，不会真的扣款。"] = "This is a demo: no money is taken.", ["正在支付……"] = "Paying...", ["已购买："] = "Bought: ",
  ["选择服务器"] = "Choose a server", ["你的王国将在哪里兴起？"] = "Where shall your kingdom rise?",
  ["登录成功"] = "Logged in", ["正在进入"] = "Entering", ["退出游戏"] = "Quit", ["游客不能购买。"] = "Guests cannot buy.",
  ["该服务器正在维护，请另选一个。"] = "That server is closed. Please choose another.",
  ["重试"] = "Retry", ["取消"] = "Cancel", ["正在等待服务器……"] = "Waiting for the server...",
  ["登录失败"] = "The login failed", ["无法获取服务器列表"] = "No list of servers", ["无法进入服务器"] = "Cannot enter the server",
  ["无法获取商品"] = "The shop cannot be reached", ["购买未完成"] = "Nothing was bought", ["无法退出登录"] = "Cannot log out",
  ["消息未能发出"] = "Your line was not sent", ["无法获取资源"] = "The download failed", ["无法获取回放"] = "The replay cannot be loaded",
  ["服务器没有响应。"] = "The server does not answer.", ["服务器拒绝了请求。"] = "The server has refused.",
  ["维护中"] = "Closed", ["新服"] = "New", ["火爆"] = "Busy", ["流畅"] = "Open", ["zh-CN"] = "en",
  ["铁马冰河"] = "Frozen River", ["烽火连城"] = "Beacon Walls", ["长河落日"] = "Long Sunset", ["群雄逐鹿"] = "Great Hunt",
  ["第 %d/%d 波"] = "Wave %d/%d", ["用时 %d:%02d"] = "Time %d:%02d",
  ["自动：开"] = "Auto: on", ["自动：关"] = "Auto: off", ["回放"] = "Replay", ["暂停"] = "Pause", ["继续"] = "Resume",
  ["战斗中止"] = "The battle was broken off", ["游戏出错了。"] = "There was an error in the game.",
  ["赵长风"] = "Zhao", ["山岭巨人"] = "Mountain giant", ["石敢当"] = "Shi Gandang",
  ["旋风斩"] = "Whirlwind", ["惊雷枪"] = "Thunder lance", ["铁骑践踏"] = "Trample", ["箭雨"] = "Arrow rain",
  ["春风化雨"] = "Spring rain", ["山崩"] = "Landslide",
  ["冲阵"] = "Charge", ["横扫千军"] = "Sweep", ["破阵雷"] = "Breaker bolt", ["寒冰箭"] = "Ice arrow", ["石化术"] = "Petrify",
  ["要退出游戏吗？"] = "Quit the game?", ["退出"] = "Quit",
  ["序章"] = "Prologue", ["长夜将尽。"] = "The long night is ending.", ["天亮了，大军出发。"] = "At dawn the army sets out.",
}

local function isEnglish()
  return Localization.currectLanguage == Language.En
end

function Texts.Get(key)
  return isEnglish() and english[key] or key
end

-- Cleans players' texts and names, which a changed client could fill with markup. Add our own markup afterwards. An
-- invisible joiner after each "<" keeps it from beginning a tag.
function Texts.Plain(text)
  return (text:gsub("<", "<\u{2060}"):gsub("%c+", " "))
end

CS.VandSpace.VandSDK.SetLanguage(Texts.Get("zh-CN")) -- for the SDK's own forms

-- Templates' labels call this.
CS.LocalizationText.TextChangeEvent = function(key, label)
  label.text = Texts.Get(key)
end

function Texts.SwitchLanguage()
  Localization.SavePrefsLanguage(isEnglish() and Language.Cn or Language.En)
  CS.AppStartUp.Instance:ResetApp(false)
end

return Texts

/*
 * Compares the texts of a sample window with the words expected in it. For each row, the test
 * opens a new stage, shows the sample in the given state, joins its non-empty texts with bars and
 * looks for the row's words in the result. A row therefore checks values and their order at once:
 * a name followed by another player's score doesn't match. Only neighbouring texts can stand in
 * one row, so places that lie far apart in the same window need a row each.
 */
namespace Client.Tests;

/// <summary>
/// Each window of the gallery tells the right thing of the right one: who, how many, in which order, and whose. A row has the words that
/// stand one after the other there; those that the window always has are only in it where they tell what the others mean.
/// </summary>
public sealed class SampleWordsTests
{
    /// <summary>
    /// A name of 16 characters, for places where a long one could be cut or mixed up. Rows with it
    /// expect the whole name, so a window that shortens it in its text value fails there. Where
    /// shortening is wanted, the row spells out the result: the five characters of 一颗小星星 become
    /// 一颗小星... in the game for four. It has to be a constant, because attributes accept only
    /// constant strings, also within an interpolated one.
    /// </summary>
    private const string LongName = "爱看日落的猫咪船长和他的小伙伴们";

    /// <summary>
    /// The row holds the sample's type, the name of its state and the words, with a bar between two
    /// texts. The same type and state may appear again to check another place. The two rows for the
    /// park guide's tasks are an example: with 4 of 6 stamps the task is still in progress (进行中),
    /// while with 4 of 3 its prize can be collected (领取). When a window gains a text between two
    /// others, the rows that span this place need it as well, unless it is empty.
    /// </summary>
    [Theory]
    // In the woods.
    [InlineData(typeof(ActivityBaseUISample), "Apples", "红苹果: |13|🧺|我的队伍: |12|🍎|我: |5")]
    [InlineData(typeof(ActivityBaseUISample), "Ghosts", "2|存活|4|红苹果队:8|队伍积分:7|我的积分:4")]
    [InlineData(typeof(ActivityBaseUISample), "Stars", "冠军：红苹果队    39分|队伍积分:38|我的积分:16")]
    [InlineData(typeof(ActivityBaseUISample), "Show", "🏆|红苹果|星星|小岛|棉花糖|🐢|青柠|我自己")]
    [InlineData(typeof(ActivityBaseUISample), "Start", "9秒后开始游戏")]
    [InlineData(typeof(ActivityBaseUISample), "Result", "8秒后开始接收惩罚，即将进入全局语音")]
    [InlineData(typeof(AppleContestSendWormControllerSample), "Usual", "红苹果|🍎|13|送出|青柠|🍎|12")]
    [InlineData(typeof(AppleContestTeamsInfoControllerSample), "Host", "蓝莓|解散|增加队伍|开始活动")]
    [InlineData(typeof(AppleContestTeamsInfoControllerSample), "Player", $"青柠|✏️|{LongName}|阿橘|Momo|晚风|我自己|离开|蓝莓|加入")]
    [InlineData(typeof(ContestDetailControllerSample), "Apples", "红苹果|🍎|13|🐛|1|🪱|2|星星|小岛|棉花糖|青柠|🍎|12|🐛|2|🪱|2")]
    [InlineData(typeof(ContestDetailControllerSample), "Ghosts", "红苹果|队伍存活2人|积分:8|捉到3人|星星|小岛|棉花糖|青柠")]
    [InlineData(typeof(ContestDetailControllerSample), "Result", "恭喜队伍[红苹果]获得摘苹果比赛第一名。|您的队伍惨遭垫底，请准备接受惩罚。")]
    [InlineData(typeof(ContestDetailControllerSample), "Stars", "红苹果|积分:39|星星|小岛|棉花糖|青柠|积分:38")]
    [InlineData(typeof(ContestTeamDetailControllerSample), "Stars", "青柠|×|积分:38|我自己|积分:16|晚风|积分:12|Momo|积分:8")]
    [InlineData(typeof(ContestTeamDetailControllerSample), "Apples", "我自己|🍎|5|🐛|0|晚风|🍎|4|🐛|1|Momo|🍎|3")]
    [InlineData(typeof(ContestTeamDetailControllerSample), "Ghosts", $"阿橘|积分:1|捉到0人|{LongName}|👻|积分:0")]
    [InlineData(typeof(StagePlayersPanelSample), "Vote", "剩余票数 9|星星|✅|小岛|棉花糖")]
    [InlineData(typeof(StagePlayersPanelSample), "Details", "小岛|当前票数1|烟花0|花束0|88分|星星|当前票数0")]
    // In the park.
    [InlineData(typeof(ChoosePropsControllerSample), "OnSomebody", $"对TA使用|{LongName}|充气大锤|20金币|弹簧拳套|30金币")]
    [InlineData(typeof(CommonTeamInviteeControllerSample), "Usual", "邀请你参与 默契对决|加入")]
    [InlineData(typeof(DuelInviteeControllerSample), "Usual", "15|棉花糖 对你发出决斗邀请")]
    [InlineData(typeof(UIDuelPanelSample), "Choosing", "🎈|🪙|2|🎈|🎈|🎈|🎈|🎈|🎈|🎈|🎈|🎈|🎈|🪙|5|拥有 : 2")]
    [InlineData(typeof(GoodsBuyConfirmControllerSample), "ForOneself", "消耗金币:99|🪙|1280|🎁|66")]
    [InlineData(typeof(GoodsReceivedControllerSample), "Usual", $"收到{LongName}给您购买的商品: |X1")]
    [InlineData(typeof(JewelBoxResultSample), "Coins", "恭喜你开启了宝箱， 里边竟然有188枚金币")]
    [InlineData(typeof(ParkFacilityInviteeControllerSample), "Usual", $"星星 邀请你参与 摩天轮|加入|{LongName} 邀请你参与 爱情小火车")]
    [InlineData(typeof(ParkMegaDropCountdownSample), "Usual", "比赛即将开始|9")]
    [InlineData(typeof(ParkOnVergePanelSample), "Turn", "9|⏱️|选一个洞插剑，小心机关！|1|2|3|4|5|6|7|8|9|10|11|12")]
    [InlineData(typeof(SendCarriageGiftControllerSample), "Usual", $"{LongName}|花海车厢|消耗99金币|赠送|🪙|1280|🎁|66")]
    [InlineData(typeof(SendGiftControllerSample), "ForSomebody", $"送给TA|{LongName}|小红花|1金币|棒棒糖|5金币|热奶茶|9金币")]
    [InlineData(typeof(UIEliminateWinSample), "Mate", "是否继续挑战难度LV4|等待队友进行选择")]
    [InlineData(typeof(UIMatchConfirmSample), "Usual", "8秒后没有进入比赛将自动取消")]
    [InlineData(typeof(UIMatchGameSample), "Choices", "(关卡进度3)|匹配模式|私人比赛|🪙|X20")]
    [InlineData(typeof(UIMatchModelSample), "Owner", "队伍1|?|小满|?|邀请|队伍2|?|?|邀请")]
    [InlineData(typeof(UIParkGuideSample), "Pages", "4/12|4/10|🎁")]
    [InlineData(typeof(UIParkGuideSample), "Tasks", "岛上熟客：收集银印章 4/6|看看奖品|进行中")]
    [InlineData(typeof(UIParkGuideSample), "Tasks", "游园新星：收集金印章 4/3|看看奖品|领取")]
    [InlineData(typeof(UIPlayerInfoSample), "Usual", "小岛|👧")]
    [InlineData(typeof(WaitingSelectLevelSample), "Usual", "您当前的游戏进度为LV5，您的队友游戏进度为LV3,如果选择继续挑战将会从LV3开始游戏。")]
    // Among friends.
    [InlineData(typeof(CPDogMainUISample), "Watching", "🍖|饱食|45%|🛁|清洁|72%|💗|心情|100%")]
    [InlineData(typeof(UIConfirmDogSample), "Choosing", "星星|未选择|小岛|同意")]
    [InlineData(typeof(UICpInviteSample), "ForFree", "请TA准备戒指|🪙|X0")]
    [InlineData(typeof(UICpSuccessSample), "Usual", $"星星|往后的每一趟摩天轮，都想和你一起坐。|{LongName}|你负责发光")]
    [InlineData(typeof(UIDogInfoSample), "Usual", "主人：星星|小岛|亲密度|🍖|饱食|45%|🛁|清洁|72%|💗|心情|100%")]
    [InlineData(typeof(UIDogTrainSample), "Usual", "坐下|您的指令已录入|CP的指令未录入|🔄|转圈|您的指令未录入|CP的指令未录入")]
    [InlineData(typeof(UIFriendListControllerSample), "Usual", $"星星|✅|小岛|棉花糖|{LongName}")]
    [InlineData(typeof(UIParkDogInfoSample), "Usual", "握手|已掌握|🤸|倒立|未掌握|🌀|翻跟头|未掌握")]
    [InlineData(typeof(UIParkourSendBoxSample), "Away", "42/100|你的CP不在乐园，快邀请TA一起来吧")]
    [InlineData(typeof(UIParkourSendBoxSample), "HalfFull", "42/100|活跃值满100点，两个人各得1个福袋")]
    [InlineData(typeof(UIParkourSendBoxSample), "ToSend", "许愿流星|91金币|131金币|7折|星空钢琴|442金币|520金币|8.5折")]
    [InlineData(typeof(UIParkourSendBoxSample), "Waiting", "你的CP还没送出福袋，再等等TA吧")]
    [InlineData(typeof(UISocializeSample), "Friends", $"老船长|星屿游苑在线|7|⋯|{LongName}|在线|42|⋯|米朵|离线|99+|⋯|豆花|离线|⋯")]
    [InlineData(typeof(UIWishingTreeItemDetailSample), "Usual", $"{LongName}|希望明年还能一起看海。|晚风|愿所有的晴天都有你。")]
    [InlineData(typeof(UIWishingTreeSample), "Several", $"星星|♥|{LongName}|2026/05/28|小岛|♥|阿橘|2026/05/27")]
    [InlineData(typeof(UIWorldChatPanelSample), "Talk", "小满|4分钟|今天天气真好！|老船长|3分钟|有人一起坐摩天轮吗？|未知用户|2分钟|咦？")]
    [InlineData(typeof(VoiceBannerControllerSample), "Usual", "小满|老船长|米朵朵朵朵|豆花")]
    // Before a game, in it and after it.
    [InlineData(typeof(UIFormTeamSample), "Ready", "小满|👑|＋|坐这里|准备")]
    [InlineData(typeof(UIFormTeamSample), "CanStart", "小满|👑|已准备|💌|大熊|已准备|×|开始游戏")]
    [InlineData(typeof(UILobbyInviteSample), "Usual", "安娜|邀请|本|正在玩五子棋|小鹿|正在忙")]
    [InlineData(typeof(UIBilliardFormTeamSample), "Versus", "大熊|雷神权杖|小满|樱花粉")]
    [InlineData(typeof(SubGameMainUIBombCatSample), "OwnTurn", "18张|💣|16%|小满|5|大熊|5|🎁")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "Next", "第一张|透视|第二张|炸弹|第三张|跳过")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "Places", "🥇|小满|🥈|大熊|🥉|一颗小星星|4|阿月")]
    [InlineData(typeof(SubGameGobangMainUISample), "Decided", "大熊|🏆|小满")]
    [InlineData(typeof(UIBilliardEndGiftPopSample), "Two", "三杆连进|416金币|520金币|8折")]
    [InlineData(typeof(UIBridgeRaceGiftPopSample), "Cheaper", "大熊|搬砖头盔|56金币|66金币|8.5折")]
    [InlineData(typeof(UIBridgeRaceResultPopSample), "Won", "🥇|小满|大熊|🧱|930|🥈|阿柚|星星糖|🧱|760|🥉|南瓜")]
    [InlineData(typeof(UIFishIOSettleSample), "Won", "🥇|小满|大熊|41|分|🥈|糖糖|老船长|30|分|🥉|青柠")]
    [InlineData(typeof(UISubGameBridgeRaceMainSample), "Ending", "一个名字特别特别长的人和小满率先到达终点 比赛将在18秒后结束|🥇|小满|大熊|930")]
    [InlineData(typeof(UISubGameEliminateSample), "Two", "我方|小满|❤️|82%|敌方|大熊|❤️|47%|⏰|14|本回合步数|1|2")]
    [InlineData(typeof(UISubGameEliminateSample), "Four", "我方|小满|一颗小星...|❤️|82%|敌方|大熊|阿月|❤️|31%|敌方回合|⏰|14")]
    [InlineData(typeof(UISubGameEliminateSettleSample), "Won", "1|小满|🏆|640|2|大熊|已离开|570")]
    [InlineData(typeof(UITankSample), "Won", "小满|x4|0分|住在星屿的大熊先生|x4|0分|总分|1200分|x5|总分|1200分|x6")]
    [InlineData(typeof(UIRankWindowsSample), "Matched", "小满|💗|大熊|这一局玩火眼金睛！|5s后自动进入比赛")]
    [InlineData(typeof(UIRankWindowsSample), "Won", "小满|大熊|胜点|131|<color=#23E510>+12</color>|白银1|→|白银2")]
    [InlineData(typeof(UIRankWindowsSample), "Lost", "小满|大熊|胜点|116|<color=#FF1F23>-4</color>")]
    [InlineData(typeof(UIRankWindowsSample), "Grades", "段位：白银3|胜点：160|还差20胜点可到达白银4|白银3|160胜点|🏵️|2张A级CP奖券|✅|白银4")]
    [InlineData(typeof(UIRankWindowsSample), "LastSeason", "🥇|小满|大熊|860胜点|60胜/7负|🥈|小满|大熊|820胜点")]
    [InlineData(typeof(UIRankTicketsSample), "Bag", "C级|X2|🎟️|B级|X0|🏵️|A级|X1")]
    public void A_window_tells_who_and_how_many(Type sample, string state, string words)
    {
        // Each row gets a stage of its own, so no text of an earlier window can be found by
        // mistake.
        using var stage = new Stage();
        Sample.Show(stage, sample, state);
        // The texts come in the order in which FindAll returns them, which need not be their order
        // on the screen, so moving objects within the scene can break a row. A line break becomes
        // one space, so rows stay on one line: a text with the lines "a" and "b" is read as "a b".
        // Empty texts are dropped, otherwise "a", "" and "b" would give two bars in a row. Colour
        // tags are part of the value and remain, as the rows for won and lost points show.
        var read = stage.World.FindAll<Text>().Select(text => text.Value.ReplaceLineEndings(" ")).Where(text => text.Length > 0);
        // This is a plain search for a part of the joined string. The words between two bars must
        // be whole texts, but the first and last words of a row may be just the end or the
        // beginning of a longer text. The window's other texts before and after are ignored. On
        // failure, the assertion shows the joined string, from which the right words for a row can
        // be read.
        Assert.Contains(words, string.Join('|', read));
    }
}

/*
 * Checks what players see and hear by turning a screen into one line of parts joined with "|" and
 * matching it against a hand-written row. The first theory shows one window sample on a stage and
 * compares it. The second plays a real game between two players: it starts listening to both
 * worlds, polls FindMover until one of the two has the turn, runs on for the row's seconds, then
 * reads both screens and both lists of sounds. Rows there are written as if anna moves first, so
 * Read swaps the two names when ben does.
 */
using System.Text.RegularExpressions;
using EliminateState = DefProto.MatchThree.Types.State;
using GobangPhase = DefProto.Gobang.Types.Phase;

namespace Client.Tests.MiniGames;

/// <summary>
/// What players see before, in and after a mini-game: whose picture, whose colour, which medal, how many stars, and which buttons. The
/// words alone are in <see cref="SampleWordsTests"/>. Whoever changes a window on purpose changes its row.
/// </summary>
public sealed class SightTests
{
    /// <summary>
    /// A row holds the sample's type, the name of the state to show, and the expected line in the
    /// order Sight.Of lists it. Texts stand as words, pictures as names such as head-gold. A window
    /// lying under another is still listed: the cue shop's Give row repeats the whole Owned row and
    /// then adds the gift window. Numbers within a row have to agree, as in Grades, where 160
    /// points with 20 missing lead to the 180 of the next grade. Long rows are glued with +, which
    /// adds no separator, so one "|" must stand at the seam.
    /// </summary>
    [Theory]
    [InlineData(typeof(SubGameBombCatWindowsSample), "Drawn", "💣|你抽到了炸弹！|0|✂️ 拆除炸弹")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "PutBack", "把炸弹放回去|只有你知道它在哪里|第一张")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "Next", "*第一张|See|透视|第二张|Bomb|炸弹|第三张|Skip|跳过")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "End",
        "*head-gold|🏆|head_300001|第1名|🥇|不玩了|再来一局|换个游戏|请先选择一个好友|赠送礼物|card-chosen|gift_100070|猫爪点赞|9金币|gift_100071|招财猫|150金币|188金币|8折")]
    [InlineData(typeof(SubGameBombCatWindowsSample), "Places",
        "*head-gold|本局名次|×|row|🥇|head_300001|小满|row|🥈|head_300002|大熊|row|🥉|head_300003|一颗小星星|row|4|head_300004|阿月")]
    [InlineData(typeof(SubGameGobangEndGiftSample), "Won",
        "head-gold|🏆|head_300001|你获得了胜利！|×|不玩了|再来一局|head_300004|大熊|送对方一份小礼物吧|赠送礼物|gift_100002|棒棒糖|5金币|gift_100005|玫瑰花束|52金币|🎀")]
    [InlineData(typeof(SubGameGobangEndGiftSample), "Lost",
        "head-blue|head_300001|你遗憾落败|×|不玩了|再来一局|head_300004|大熊|送对方一份小礼物吧|赠送礼物|gift_100002|棒棒糖|5金币|gift_100005|玫瑰花束|44金币|52金币|8折|🎀")]
    [InlineData(typeof(SubGameGobangMainUISample), "Usual",
        "frame|time|head_300004|大熊|stone-white|time|head_300001|小满|stone-black|3D|对方思考中……|👀 观战中*")]
    [InlineData(typeof(SubGameGobangMainUISample), "Decided", "time|head_300004|大熊|stone-white|🏆|time|head_300001|小满|stone-black|👀 观战中*")]
    [InlineData(typeof(SubGameMainUIBombCatSample), "OwnTurn",
        "🃏|18张|💣|16%|time|head_300001|小满|5|head_300002|大熊|5|🎁|head_300003|一颗小星...|5|🎁|head_300004|阿月|5|🎁|Defuse|拆除|See|透视|Detect|探测|Rob|"
            + "索取|Force|甩锅|轮到你了|抽牌|出牌*")]
    [InlineData(typeof(SubGameMainUIBombCatSample), "Dealt",
        "🃏|18张|💣|16%|time|head_300001|小满|5|head_300002|大熊|5|head_300003|一颗小星...|5|head_300004|阿月|5|Defuse|拆除|See|透视|Detect|探测|Rob|索取|"
            + "Force|甩锅|是否花费50金币更换手牌？|更换(3S)*")]
    [InlineData(typeof(SubGameMainUIBombCatSample), "Chosen",
        "🃏|18张|💣|16%|time|head_300001|小满|5|head_300002|大熊|5|🎁|head_300003|一颗小星...|5|🎁|head_300004|阿月|5|🎁|Defuse|拆除|See|透视|Detect|探测|Rob|"
            + "索取|Force|甩锅|甩锅：跳过抽牌，指定一个人替你走一回合。|轮到你了|抽牌|出牌*")]
    [InlineData(typeof(UIBilliardCueShopSample), "Owned", "*🪙|0|◀|▶|永久|使用中|🎁 赠送")]
    [InlineData(typeof(UIBilliardCueShopSample), "Give",
        "*🪙|0|◀|▶|永久|使用中|🎁 赠送|head|赠送球杆|×|是否要赠送<color=#BC37D8>樱花粉</color>给TA？|head_300003|head_300004|豆花|送给TA（188金币）")]
    [InlineData(typeof(UIBilliardEndGiftPopSample), "Two",
        "head-gold|🏆|head_300001|对局结束|限时出现一杆清台特别礼物！|继续|送一份小礼物吧|赠送礼物|gift_100002|棒棒糖|5金币|gift_100030|三杆连进|416金币|520金币|8折|(今日剩余3个)")]
    [InlineData(typeof(UIBilliardEndGiftPopSample), "One", "head-gold|🏆|head_300001|对局结束|继续|送一份小礼物吧|赠送礼物|gift_100002|棒棒糖|5金币")]
    [InlineData(typeof(UIBilliardEndGiftPopSample), "Settlement", "head-gold|🏆|head_300001|对局结束|由于对方退出游戏，即将回到组队界面|返回组队")]
    [InlineData(typeof(UIBilliardFormTeamSample), "Four",
        "*head_300001|小满|👑|已准备|head_300002|💌|大熊|已准备|×|head_300003|💌|豆花|已准备|×|head_300004|💌|云朵|已准备|×|开始游戏|换个游戏|离开座位|2V2房间|切换模式|row|樱花粉|"
            + "换球杆|row|雷神权杖|VS")]
    [InlineData(typeof(UIBilliardFormTeamSample), "Searching",
        "*head_300001|小满|👑|已准备|head_300002|💌|大熊|已准备|×|正在寻找对手……|2V2匹配|row|樱花粉|换球杆|正在寻找对手……|*|取消匹配")]
    [InlineData(typeof(UIBilliardFormTeamSample), "Versus",
        "head-blue|head_300002|大熊|quality_SS|雷神权杖|head|head_300001|小满|quality_A|樱花粉|VS")]
    [InlineData(typeof(UIBridgeRaceGiftPopSample), "Cheaper", "*谢谢你，好队友|head_300004|大熊|gift_100060|搬砖头盔|56金币|66金币|8.5折|队友专享折扣|送礼物")]
    [InlineData(typeof(UIBridgeRaceResultPopSample), "Won",
        "head-gold|🏆|head_300001|站上领奖台啦！|card-chosen|🥇|head_300001|小满|head_300002|大熊|🧱|930|row|🥈|head_300003|阿柚|head_300004|星星糖|🧱|760|"
            + "row|🥉|head_300001|南瓜|head_300002|一个名字特别特别长的人|🧱|590|row|4|head_300003|泡泡|head_300004|团子|🧱|420|返回")]
    [InlineData(typeof(UIBridgeRaceResultPopSample), "Lost",
        "head-blue|head_300001|下次一定赢回来！|card-chosen|🥇|head_300001|小满|head_300002|大熊|🧱|930|row|🥈|head_300003|阿柚|head_300004|星星糖|🧱|760|"
            + "row|🥉|head_300001|南瓜|head_300002|一个名字特别特别长的人|🧱|590|row|4|head_300003|泡泡|head_300004|团子|🧱|420|返回")]
    [InlineData(typeof(UIFishIOMainSample), "Waiting", "🌊|正在潜入海底……")]
    [InlineData(typeof(UIFishIOMainSample), "Eaten", "boss|🍴|???|🐙|章鱼海怪来了！|5|time|5|马上回到海里")]
    [InlineData(typeof(UIFishIOMainSample), "Watching", "比赛就要结束了！|5|👀 观战中|看下一条鱼")]
    [InlineData(typeof(UIFishIOMainSample), "Over", "比赛结束|等其他人也准备好……")]
    [InlineData(typeof(UIFishIOSettleSample), "Won",
        "head-gold|🏆|head_300001|海里的大赢家！|前三名的队伍获胜|row|🥇|head_300001|小满|head_300002|大熊|41|分|row|🥈|head_300003|糖糖|head_300004|老船长|30|分|"
            + "row|🥉|head_300005|青柠|head_300006|乐乐|19|分|row|4|head_300007|云朵|head_300008|阿舟|8|分|返回|再来一局")]
    [InlineData(typeof(UIFishIOSettleSample), "Lost",
        "head-blue|head_300001|再接再厉|前三名的队伍获胜，下次加油！|row|🥇|head_300001|小满|head_300002|大熊|41|分|row|🥈|head_300003|糖糖|head_300004|老船长|30|分|"
            + "row|🥉|head_300005|青柠|head_300006|乐乐|19|分|row|4|head_300007|云朵|head_300008|阿舟|8|分|返回|再来一局")]
    [InlineData(typeof(UIFormTeamSample), "CanStart", "*head_300001|小满|👑|已准备|head_300004|💌|大熊|已准备|×|开始游戏|换个游戏|离开座位")]
    [InlineData(typeof(UIFormTeamSample), "Eight",
        "*head_300001|小满|👑|已准备|head_300004|💌|大熊|已准备|×|＋|坐这里|＋|坐这里|＋|坐这里|＋|坐这里|＋|坐这里|＋|坐这里|开始游戏|邀请好友|换个游戏|离开座位")]
    [InlineData(typeof(UILobbyInviteSample), "Usual", "*head_300001|安娜|邀请|head_300002|本|正在玩五子棋|head_300003|小鹿|正在忙")]
    [InlineData(typeof(UIMatchModelSample), "Searching", "*队伍1|?|head_300001|小满|?|邀请|01:15|取消匹配")]
    [InlineData(typeof(UIParkourEndGiftSample), "Quick", "*赠送礼物|card-chosen|gift_100002|棒棒糖|5金币|gift_100005|玫瑰花束|52金币|继续")]
    [InlineData(typeof(UIParkourEndGiftSample), "Slow",
        "*赠送礼物|card-chosen|gift_100002|棒棒糖|5金币|gift_100005|玫瑰花束|<color=#F51111FF>10分钟内赢得比赛可赠送</color>|继续")]
    [InlineData(typeof(UIParkourIntroduceSample), "Second", "*img_explain_Parkour2|◀|▶|比赛期间两名玩家需要协力通过各种机关，抢在另一队玩家前率先到达终点!")]
    [InlineData(typeof(UIParkourWinSample), "Won", "head-gold|🏆|head_300001|恭喜！|×|您的队伍获得了胜利|太好了！")]
    [InlineData(typeof(UIRankTicketsSample), "Bag", "*🎫|C级|X2|🎟️|B级|X0|card-chosen|🏵️|A级|X1|使用|中奖概率|最近中奖|还没有人中奖")]
    [InlineData(typeof(UIRankTicketsSample), "Numbers",
        "C级CP奖券|×|刮出和中奖号码一样的数字，就能得到奖金|card-chosen|中奖号码|11|12|cover|11|66|12|66|13|66|14|66|cover|15|66|cover|16|66|cover")]
    [InlineData(typeof(UIRankTicketsSample), "Sevens",
        "*刮出7、77或777就中奖；上面那格刮出奖金，也归你|card-chosen|Pattern2|11|66|12|66|13|66|cover|14|66|cover|15|66|cover|77|188")]
    [InlineData(typeof(UIRankTicketsSample), "Regions",
        "*一 · 三个图案一样，得到右边的奖金|Pattern1|Pattern2|Pattern3|cover|66|cover|二 · 找到藏起来的奖金|Pattern1|Pattern2|Pattern3|cover|Pattern4|cover|"
            + "三 · 有中奖号码的那一行，得到行末的奖金|page-chosen|11|page-chosen|12|cover|11|12|13|66|15|cover|16|cover|17|cover|66|cover")]
    [InlineData(typeof(UIRankWindowsSample), "Matched",
        "head-gold|匹配成功！|head_300001|frame_2|小满|💗|head_300004|frame_2|大熊|这一局玩火眼金睛！|card-chosen|icon_game|icon_game|5s后自动进入比赛")]
    [InlineData(typeof(UIRankWindowsSample), "Grades",
        "head-gold|段位|×|dan_2|star_on|star_on|star_on|star_off|star_off|段位：白银3|胜点：160|还差20胜点可到达白银4|row|dan_2|白银3|star_on|star_on|"
            + "star_on|star_off|star_off|160胜点|🏵️|2张A级CP奖券|✅|row|dan_2|白银4|star_on|star_on|star_on|star_on|star_off|180胜点|🎫|2张C级CP奖券|row|"
            + "dan_2|白银5|star_on|star_on|star_on|star_on|star_on|200胜点|🎟️|2张B级CP奖券|row|dan_3|黄金1|star_on|star_off|star_off|star_off|star_off|"
            + "220胜点|🏵️|2张A级CP奖券|玫瑰*")]
    [InlineData(typeof(UIRankWindowsSample), "Records",
        "head-blue|战绩|×|row|icon_game|<color=#FA4A6F>失败</color>|<color=#FA4A6F>-4胜点</color>|row|icon_game|<color=#00CA20>胜利</color>|"
            + "<color=#00CA20>+12胜点</color>*")]
    [InlineData(typeof(UIRankWindowsSample), "LastSeason",
        "head-gold|第7赛季百强榜|×|card-chosen|未上榜|head_300001|0胜点|0胜/0负|row|🥇|head_300001|frame_6|小满|head_300004|frame_6|大熊|860胜点|60胜/7负|row|"
            + "🥈|head_300001|frame_6|小满|head_300004|frame_6|大熊|820胜点|60胜/7负|row|🥉|head_300001|frame_6|小满|head_300004|frame_6|大熊|780胜点|60胜/7负|"
            + "row|4|head_300001|frame_6|小满|head_300004|frame_6|大熊|740胜点|60胜/7负*")]
    [InlineData(typeof(UIRankWindowsSample), "Won",
        "head-gold|🏆|head_300001|胜利！|head_300001|frame_2|小满|head_300004|frame_2|大熊|胜点|131|<color=#23E510>+12</color>|白银1|→|白银2|"
            + "再获得<color=#FF1F23>8</color>胜点提升至<color=#FF1F23>白银3</color>段位 可获得<color=#FF1F23>2张C级CP奖券</color>奖励|回到大厅")]
    [InlineData(typeof(UIRankWindowsSample), "Lost",
        "head-blue|head_300001|惜败|head_300001|frame_2|小满|head_300004|frame_2|大熊|胜点|116|<color=#FF1F23>-4</color>|白银1|→|白银1|"
            + "再获得<color=#FF1F23>24</color>胜点提升至<color=#FF1F23>白银3</color>段位 可获得<color=#FF1F23>2张C级CP奖券</color>奖励|回到大厅")]
    [InlineData(typeof(UIRankWindowsSample), "Promoted", "*head-gold|段位提升！|dan_2|★|⭐|★|★|★|★|上赛季|青铜5一白银1|获得2张C级CP奖券|收下")]
    [InlineData(typeof(UIRankWindowsSample), "SpecialGift", "*head|钻石1特殊礼物|×|card-chosen|玫瑰|16金币|20金币|8折|送给搭子")]
    [InlineData(typeof(UISeekWInSample), "Won", "head-gold|🏆|head_300001|过关啦|返回|20秒后关闭")]
    [InlineData(typeof(UISeekWInSample), "Lost", "head-blue|时间到|返回|20秒后关闭")]
    [InlineData(typeof(UISubGameBridgeRaceMainSample), "Running",
        "收集砖块前往终点|card-chosen|🥇|小满|大熊|930|🥈|阿柚|星星糖|760|🥉|南瓜|一个名字特别特别长的...|590|4|泡泡|团子|420|W A S D 移动")]
    [InlineData(typeof(UISubGameBridgeRaceMainSample), "Ending",
        "🏁|一个名字特别特别长的人和小满率先到达终点 比赛将在18秒后结束|card-chosen|🥇|小满|大熊|930|🥈|阿柚|星星糖|760|🥉|南瓜|一个名字特别特别长的...|590|4|泡泡|团子|420|W A S D 移动")]
    [InlineData(typeof(UISubGameEliminateSample), "Two",
        "head|我方|head_300001|小满|time|❤️|82%|head-blue|敌方|head_300002|大熊|time|❤️|47%|⏰|14|本回合步数|1|2|还有一步*")]
    [InlineData(typeof(UISubGameEliminateSample), "Four",
        "敌方消除中|head|我方|head_300001|小满|head_300003|一颗小星...|time|❤️|82%|head-blue|敌方|head_300002|大熊|head_300004|阿月|time|❤️|31%|minus|"
            + "num_2|num_7|敌方回合|⏰|14|本回合步数|1|2|还有一步|连击|3|先看看*")]
    [InlineData(typeof(UISubGameEliminateSample), "Loading",
        "head|我方|head_300001|小满|time|❤️|82%|head-blue|敌方|head_300002|大熊|time|❤️|47%|还有一步|⏳|等待其他玩家进入……*")]
    [InlineData(typeof(UISubGameEliminateSettleSample), "Won",
        "*head-gold|🏆|head_300001|胜利|row|card-chosen|1|小满|🏆|640|row|2|大熊|已离开|570|row|3|一颗小星星|🏆|已离开|500|row|4|阿月|已离开|430|回到大厅|再来一局")]
    [InlineData(typeof(UISubGameEliminateSettleSample), "Lost",
        "*head-blue|head_300001|惜败|row|card-chosen|1|小满|🏆|640|row|2|大熊|已离开|570|回到大厅|再来一局")]
    [InlineData(typeof(UISubGameEliminateSettleSample), "Watched",
        "*对局结束|×|row|card-chosen|1|小满|🏆|640|row|2|大熊|已离开|570|row|3|一颗小星星|🏆|已离开|500|row|4|阿月|已离开|430|等待玩家决定要不要再来一局……")]
    [InlineData(typeof(UISubGameEliminateStartSample), "Four",
        "*head|head_300001|小满|num_1|shine|head-blue|head_300002|大熊|num_2|head|head_300003|一颗小星星|head-blue|head_300004|阿月|▲|⚔️|VS")]
    [InlineData(typeof(UISubGameEliminateTeamSample), "Four",
        "*side-red|head_300001|小满|👑|已准备|side-blue|head_300004|💌|大熊|已准备|×|side-red|＋|坐这里|side-blue|＋|坐这里|开始游戏|邀请好友|换个游戏|离开座位|2V2房间|换模式|VS")]
    [InlineData(typeof(UISubGameEliminateTeamSample), "Searching",
        "*side-red|head_300001|小满|👑|已准备|side-blue|head_300004|💌|大熊|已准备|×|正在寻找对手……|2V2匹配|换模式|🔍|寻找对手|00:00:03|取消匹配")]
    [InlineData(typeof(UISubGameEliminateTeamSample), "Modes",
        "*side-red|head_300001|小满|👑|已准备|side-blue|head_300004|💌|大熊|已准备|×|开始游戏|换个游戏|离开座位|1V1|换模式|VS|1V1|2V2房间|×")]
    [InlineData(typeof(UISubGameSelectSample), "Usual",
        "*icon_game|默契对决|icon_game|火眼金睛|icon_game|消消乐对战|icon_game|台球|icon_game|五子棋|icon_game|炸弹猫|icon_game|坦克大战|icon_game|搭桥竞速|"
            + "icon_game|大鱼吃小鱼|icon_game|CP排位赛")]
    [InlineData(typeof(UITankSample), "Main", "tank_1|X3|tank_2|X3|Monster|*W A S D 移动 空格 开火")]
    [InlineData(typeof(UITankSample), "FriendGone", "tank_2|X3|Monster|*W A S D 移动 空格 开火")]
    [InlineData(typeof(UITankSample), "Out", "tank_1|X3|tank_2|X3|W A S D 移动 空格 开火|坦克用完啦，队友还在守护基地！")]
    [InlineData(typeof(UITankSample), "Watched", "tank_1|X3|tank_2|X3|Monster|*👀 观战中")]
    [InlineData(typeof(UITankSample), "Won",
        "head-gold|🏆|head_300001|关卡3胜利|head_300001|小满|row|tank_1|x4|0分|head_300004|住在星屿的大熊先生|row|tank_2|x4|0分|总分|1200分|star|x5|总分|1200分|"
            + "star|x6|返回|下一关")]
    [InlineData(typeof(UITankSample), "TwoGifts", "*×|谢谢队友|gift_100002|棒棒糖|5金币|gift_100005|玫瑰花束|41金币|52金币|8折|限时出现玫瑰花束特别礼物！|送礼物")]
    public void A_window_shows_everything_at_its_place_and_nothing_else(Type sample, string state, string expected)
    {
        // A row gets a stage of its own, so nothing shown by one row can end up in the line of
        // another. The using also disposes it when the comparison below throws.
        using var stage = new Stage();
        // The sample type is checked by the compiler, but the state is plain text: renaming a
        // state in a sample means renaming it in the rows too.
        Sample.Show(stage, sample, state);
        // The expected line goes first and the seen one second. Rows may hold a star where a part
        // is left open; a row without one, such as UISeekWInSample's Lost, spells out the whole
        // screen.
        Sight.Matches(expected, Sight.Of(stage.World));
    }

    /// <summary>Anna has the first turn of the two, or is the first where there are no turns.</summary>
    /// <param name="seconds">After the first turn has begun.</param>
    /// <param name="anna">What she sees.</param>
    /// <param name="ben">What the other one sees.</param>
    /// <param name="heard">What she hears until then, and the other one; steps and cards of others don't count.</param>
    [Theory]
    [InlineData(SubGameType.Billiard, 0.5, "*|time|head_300001|anna|time|head_300001|ben|由您开球，祝您好运|轮到你：点桌面瞄准，往左拉上面的球杆再松手",
        "*|time|head_300001|ben|time|head_300001|anna|由【anna】开球|anna的回合", "turn", "")]
    [InlineData(SubGameType.Gobang, 0.5, "time|head_300001|ben|stone-white|frame|轮到你了|time|head_300001|anna|stone-black|3D|你执黑棋，请先落子|*",
        "frame|time|head_300001|anna|stone-black|time|head_300001|ben|stone-white|3D|对方思考中……|*", "", "")]
    [InlineData(SubGameType.BombCat, 1, "*|time|head_300001|anna|*|轮到你了|抽牌|出牌|*", "*|time|head_300001|anna|*", "Prompt", "")]
    [InlineData(SubGameType.Eliminate, 5,
        "*|我方|head_300001|anna|time|❤️|100%|*|敌方|head_300001|ben|time|❤️|100%|你的回合|⏰|*|本回合步数|1|2|轮到你啦！|*",
        "敌方消除中|*|我方|head_300001|ben|time|❤️|100%|*|敌方|head_300001|anna|time|❤️|100%|敌方回合|⏰|*|本回合步数|1|2|*",
        "*Prompt", "*Prompt")]
    [InlineData(SubGameType.FindSomething, 4, "关卡1|01:2*|🔍|3|ground|*|找一找|*", "关卡1|01:2*|🔍|3|ground|*|找一找|*",
        "Time1 Time2 LooksLikeSuccess", "Time1 Time2 LooksLikeSuccess")]
    [InlineData(SubGameType.Tank, 1, "tank_1|X2|tank_2|X2|Monster|*|W A S D 移动 空格 开火|*", "tank_1|X2|tank_2|X2|Monster|*", "", "")]
    [InlineData(SubGameType.BridgeRace, 4.5, "*|收集砖块前往终点|card-chosen|🥇|anna|ben|*", "*|收集砖块前往终点|card-chosen|🥇|anna|ben|*",
        "tick begin*", "tick begin*")]
    [InlineData(SubGameType.FishIO, 3.5, "*|💚|*|row|*|head_300001|anna|head_300001|ben|*", "*|💚|*|row|*|head_300001|anna|head_300001|ben|*",
        "splash*", "splash*")]
    public void Each_of_two_reads_whose_turn_it_is_and_hears_it(
        SubGameType game, double seconds, string anna, string ben, string heard, string heardByBen)
    {
        // Both players live in this one park, so a single run moves both worlds on together, and
        // leaving the test disposes it even after a failed check.
        using var park = new TestPark();
        // The order and the names both matter. Index 0 is anna, the one FindMover is asked
        // through, and the same index picks a player's sounds later. Read swaps exactly these two
        // names, so a renamed player must be renamed there and in the rows.
        var players = new[] { park.Join("anna"), park.Join("ben") };
        // The game has to be anna's current one by the first check of the wait below. The last arm
        // of FindMover takes null as well, and would then answer with a uid as if this were a game
        // without turns, ending the wait too early.
        park.Play(game, players);
        // ToArray attaches the listeners now and once. Left as a lazy query, every later pass over
        // it would attach new handlers and hand back fresh, empty lists. The array keeps the order
        // of the players, so sounds[1] belongs to ben.
        var sounds = players.Select(player => Listen(player.World)).ToArray();
        // Declared outside the lambda because the value found there is needed after the wait. It
        // starts at 0, the same answer FindMover gives while the turn is still open.
        var mover = 0L;
        // The condition does work besides answering: it stores the mover and throws away what was
        // heard before the first turn. The row's seconds therefore count from the check that finds
        // a mover, not from the start of the game.
        park.RunUntil(() =>
        {
            // FindMover reads the singletons, so it is run through anna, whose uid is the answer
            // for games without turns; these stop waiting at once with anna as first. Gobang and
            // Eliminate have a second arm giving 0 outside their running state. Without it, such a
            // game would fall through to the last arm and pass for one without turns.
            mover = players[0].Do(FindMover);
            // Returning before the lists are cleared keeps the sounds that came with the turn
            // itself, such as the "turn" expected in Billiard. A uid of neither player, 0
            // included, keeps the wait going.
            if (players.Any(player => player.Uid == mover)) return true;
            // The lists are emptied, not replaced, since the handlers made by Listen hold on to
            // these same objects. Clearing also lets a name heard before the turn be noted again
            // after it.
            foreach (var names in sounds) names.Clear();
            return false;
        });
        // The moment is part of the row: hints and clocks change with time. FindSomething, for
        // example, expects a clock of 01:2* after 4 seconds, where the star leaves the last digit
        // open.
        park.Run(seconds);
        // Either player may get the first turn, so this is found out for the run and not assumed.
        var hasFirst = mover == players[0].Uid;
        // These are indexes into both players and sounds. When ben moves first they are 1 and 0,
        // so the row's anna column is checked against ben's screen and its ben column against
        // anna's.
        var (first, second) = hasFirst ? (0, 1) : (1, 0);
        Sight.Matches(anna, Read(first));
        Sight.Matches(ben, Read(second));
        // The row for the second player may leave parts open with a star, as BombCat's does, and a
        // wrong prompt could hide there. The short text covers all the wordings used for the first
        // player: 轮到你了, 轮到你啦 and 轮到你：.
        Assert.DoesNotContain("轮到你", Read(second));
        // Names are joined by blanks in the order in which they were first heard, so "Time1 Time2
        // LooksLikeSuccess" checks the order as well as the names.
        Sight.Matches(heard, string.Join(' ', sounds[first]));
        Sight.Matches(heardByBen, string.Join(' ', sounds[second]));

        // Gives a player's screen in the row's terms, where the one who moves first is called
        // anna.
        string Read(int index)
        {
            // The screen is taken at the moment of the call, so this must come after the park has
            // run for the row's seconds.
            var seen = Sight.Of(players[index].World);
            // Both names are swapped in one pass. Two replacements in a row would turn anna into
            // ben and then both into anna. If ben starts in Gobang, his screen lists anna with the
            // white stone and himself with the black one; swapped, it reads ben white and anna
            // black, as the row says. The heads need no swap, as both players have head_300001.
            return hasFirst ? seen : Regex.Replace(seen, "anna|ben", name => name.Value == "anna" ? "ben" : "anna");
        }
    }

    /// <summary>
    /// The list comes back empty and fills while the world runs, because the handler goes on adding
    /// to it. Sounds that began before this call are missing from it.
    /// </summary>
    private static List<string> Listen(World world)
    {
        var heard = new List<string>();
        world.Sounds.Began += source =>
        {
            // Folder and extension are dropped, so rows carry the bare name and stay valid when a
            // clip moves or changes its format. A source is expected to have its clip by the time
            // it begins; without one this line throws.
            var name = Path.GetFileNameWithoutExtension(source.Clip!.Name);
            // Steps and cards are left out by the start of their name, whoever caused them, so a
            // player's own cards are missing too. A name is noted the first time only: a Prompt
            // that sounds twice stands once in the list, at its first place.
            if (!Regex.IsMatch(name, "^(step_|PlayingCards)") && !heard.Contains(name)) heard.Add(name);
        };
        return heard;
    }

    /// <summary>Whose turn it is; 0 when that is still open.</summary>
    private static long FindMover() => SubGameManager.Instance.GetCurrentSubGame() switch
    {
        SubGameBilliard game => game.CurrentRoundState?.CurPlayerUid ?? 0,
        SubGameGobang { GobangInfo: { Phase: GobangPhase.Running } info } => info.CurrentTurnUid,
        SubGameGobang => 0,
        SubGameEliminate { SCMatchThreeInfoData: { State: EliminateState.SRunning } info } => info.CurrentPlayerUid,
        SubGameEliminate => 0,
        SubGameBombCat game => game.BombCatInfoData?.CurrentPlayerUid ?? 0,
        _ => DataManager.Instance.uid,
    };
}

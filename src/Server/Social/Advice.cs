/*
 * Turns a player's chat text into a ready answer by testing it against an ordered list of
 * patterns, where the first hit wins. Narrow topics must therefore stand before broad ones:
 * "消消乐对战怎么玩？" reaches the versus game only because that entry precedes plain "消消乐". A second
 * lookup covers mini-games whose names match no entry and builds a topic for them on the spot,
 * while a third goes the other way, from a ride to its topic. The list is built once and only read
 * afterwards. Picking one of several answers is left to the caller.
 */
using DefProto;

namespace Server;

/// <summary>What residents answer when players ask about the park, in the chat or in private messages.</summary>
public static class Advice
{
    /// <summary>
    /// Ends in the middle of a sentence, so the text appended to it must name what to pick: with
    /// "“台球”。" it reads "点右上角的“小游戏”，选“台球”。" It is also a marker, because IsGame recognizes a
    /// mini-game by a first answer that starts with exactly this text and by the lack of a ride. An
    /// answer that spells the hint out by hand in other words, or puts something before it, would
    /// no longer count as a game. The topics that FindNewGameTopic creates start with it as well,
    /// so they count as games without further settings.
    /// </summary>
    private const string GamesMenuHint = "点右上角的“小游戏”，选";

    /// <summary>All topics that residents know. If a message matches several, the first one counts.</summary>
    public static IReadOnlyList<Topic> All { get; } =
    [
        new("保存|存档|(退出|关掉|下线).{0,6}(还在|没了|丢)", ["不用管，乐园会自己记住的！"], "怎么保存", "退出以后金币还在吗"),
        new("多少(钱(?!买)|金币)|[要花]{1,2}钱|金币.{0,4}少了|免费[坐玩]|收费|扣钱|充[值钱]|白嫖|氪金|太贵", ["价钱都写在按钮上，金币不够就点左上角的“＋”，不会真的扣钱！"], "坐船要钱吗", "衣服多少钱"),
        new("小游戏|(什么|哪些|多少|几个|几种).{0,3}游戏|游戏.{0,4}(在哪|哪里|有哪些|有什么)",
            [GamesMenuHint + "一个就能玩！位子空着的话，我们会来陪你。"],
            "小游戏在哪里？", "有哪些游戏可以玩？", "这里有什么游戏呀", "你们有几个游戏"),
        new("(?<!邀请)好友.{0,4}(列表|名单|在哪|哪里)", ["点右上角的“💌”，好友都在那里！"], "好友列表在哪看"),
        new("(写|发|寄|看).{0,3}(信|消息)|私聊", ["点右上角的“💌”，选一个好友就能写，TA不在的话，下次来这座乐园就能看到！"], "怎么写信给别人", "在哪里看信"),
        new("排位|段位|胜点|奖券|赛季",
            [GamesMenuHint + "“CP排位赛”，两个人一起比。你们是CP或者好友，胜点才算数；段位升上去，还有奖券可以刮！"],
            "排位赛怎么玩", "怎么升段位？", "奖券怎么来的"),
        new("台球|桌球|黑八", [GamesMenuHint + "“台球”。先打完自己的七颗，再把黑八打进就赢啦！"], "台球在哪里打", "桌球怎么玩？"),
        new("炸弹猫", [GamesMenuHint + "“炸弹猫”。轮流抽牌，别抽到炸弹；手里有拆除牌就不怕！"], "炸弹猫怎么玩", "炸弹猫在哪？"),
        new("坦克", [GamesMenuHint + "“坦克大战”。守住基地的星星，小心别打到队友！"], "坦克大战在哪里玩？", "怎么开坦克"),
        new("消消乐对战|对战消消乐", [GamesMenuHint + "“消消乐对战”。三个以上连成一线就会打向对方，先把对方的体力打光就赢！"], "消消乐对战怎么玩？"),
        new("火眼金睛|找东西|找一找", [GamesMenuHint + "“火眼金睛”。照着“找一找”后面写的，在画面里点中它们就行！"], "火眼金睛在哪里？", "那个找东西的游戏叫什么"),
        new("搭桥", [GamesMenuHint + "“搭桥竞速”。捡起砖块铺楼梯，两个人铺得快，先冲过终点的赢！"], "搭桥竞速怎么玩"),
        new("大鱼|小鱼", [GamesMenuHint + "“大鱼吃小鱼”。用武器碰到别的鱼就能吃掉它，吃得越多个头越大！"], "大鱼吃小鱼在哪玩？"),
        new("五子棋|下棋|棋盘|下.{0,2}盘棋",
            ["露天棋盘坐下来就能下，没有对手的话等一会儿，我们会来。" + GamesMenuHint + "“五子棋”也行！"],
            "五子棋在哪里下？", "哪里可以下棋", "棋盘怎么走") { Ride = FacilityType.Tchessboard, Activity = "下棋", PlaceName = "棋盘", JoinHint = "你先坐下，我坐你对面～" },
        new("默契对决|跑酷|赛跑",
            ["两个人一队：红的不能碰蓝色，蓝的不能碰红色，全队先到终点就赢！"],
            "默契对决在哪？", "跑酷怎么玩") { Ride = FacilityType.Tparkour, Activity = "跑默契对决", PlaceName = "游戏屋", JoinHint = "走进游戏屋，点“邀请好友”选我就行。" },
        new("消消乐", ["找出三个一样的，搬到中间就会消掉。要两个人一起玩，叫上我也行！"], "消消乐在哪里？", "立体消消乐怎么玩") { Ride = FacilityType.Tpuzzle, Activity = "玩立体消消乐",
            PlaceName = "游戏屋", JoinHint = "走进游戏屋，点“邀请好友”选我就行。" },
        new("开放乐园|联机|[他她].{0,3}进不来|(朋友|好友|别人|同学|同事).{0,8}(进来|进不来|加入|进我|来我|来玩|来\\W*$|怎么叫|一起联|连)|(去|进).{0,3}(朋友|别人).{0,3}乐园",
            ["点右上角的“传送”，再点“开放乐园”，把地址发给朋友。TA点“传送”里的“去朋友的乐园”，填上地址就进来啦！"],
            "怎么让朋友进来？", "怎么叫朋友来", "可以联机吗", "怎么去朋友的乐园"),
        new("(加|交|成为|当|做|认识).{0,5}(好友|朋友)|好友.{0,3}怎么",
            ["点一下TA，再点TA的头像，按“💌 好友”，等TA答应就行！"],
            "怎么加好友？", "怎么交朋友呀", "怎么认识新朋友"),
        new("邀请|叫上|拉.{0,2}(朋友|好友)|(和|跟|带).{0,2}(朋友|好友).{0,6}(玩|坐|去)",
            ["先站到一起，等语音连上，再走进项目的入口，点“邀请好友”选TA。小游戏的大厅里也有“邀请好友”。"],
            "怎么邀请朋友一起玩？", "怎么和朋友一起坐", "邀请好友在哪里"),
        new("烟花|礼花", ["点一下朋友，再点“🎁 送礼”，挑“烟花”就放起来啦！"], "怎么放烟花"),
        new("(送|给).{0,5}(礼|花|东西)|礼物", ["点一下TA，再点“🎁 送礼”，挑一件就送出去啦！"], "怎么送礼物？", "在哪里送花", "礼物怎么给别人"),
        new("拉黑|屏蔽|骚扰|举报|捣乱|有人.{0,4}(骂|欺负|跟)|一直打我", ["点一下TA，再点TA的头像，里面有“拉黑”。不知道是谁，就请乐园主人点“传送”里的“只留朋友”。"],
            "怎么拉黑一个人"),
        new("福袋", ["和CP一起坐项目、开着麦聊天，福袋就会一点点装满，满了可以送TA礼物！"], "福袋是什么？"),
        new("分手|离婚|和.{0,3}CP.{0,3}分开", ["点左上角的福袋，里面可以分开。先好好想一想哦。"], "怎么离婚"),
        new("(成为|当|做|结|找|有).{0,4}(CP|情侣|对象)|CP.{0,4}(怎么|是什么|是啥|有什么|干)|结婚|求婚|脱单|永恒誓约",
            ["想和喜欢的人成为CP，先站到一起聊上天，再点许愿树上的“我要许愿”选TA。之后就能一起养狗、一起攒福袋～"],
            "怎么成为CP？", "在哪里结婚", "CP是干嘛的", "怎么找对象") { Ride = FacilityType.TbecomeCouple, Activity = "办CP仪式" },
        new("许愿|愿望", ["和CP一起来，两个人都写好，愿望就挂到树上去啦！"], "许愿树在哪？", "怎么许愿") { Ride = FacilityType.TwishTree, Activity = "许愿", PlaceName = "许愿树" },
        new("公告栏|公告牌|新鲜事|活动", ["公告栏就在广场上，一进乐园就看得见，地图上点📢也行。今天有什么好玩的都写着呢！"], "公告栏在哪里？", "今天有什么活动"),
        new("空投|宝箱|飞机.{0,4}[丢扔掉]", ["飞机经过的时候抬头看，它丢下的宝箱，谁先打开就归谁！"], "空投宝箱怎么抢"),
        new("金币.{0,3}(干[嘛吗什]|有什么用|能买|怎么用)", ["坐项目、钓鱼、换新形象都用得上！"], "金币干嘛用的", "金币有什么用"),
        new("金币|赚钱|没钱|好穷|钱.{0,2}(不够|没了|花光|花完|用完)",
            ["点左上角金币旁边的“＋”就有！乐园里的金币是送的，不会真的扣钱。", "去湖边钓鱼碰碰运气吧！一次10枚金币，有时能钓上来66枚，有时是只旧靴子。", "飞机经过的时候抬头看，它丢下的宝箱，谁先打开就归谁！"],
            "没钱了怎么办", "钱不够了怎么办", "金币在哪里赚？"),
        new("印章|集章|盖章|图鉴|礼包|签到", ["走到三个项目的入口看一看，就有3枚银印章，能免费挑一套新形象！打开图鉴，点“带我去”，它会领你过去。", "看过盖银印章，玩过盖金印章。图鉴里的礼盒记着还差几枚。"], "印章怎么拿", "图鉴是什么？"),
        new("改名|名字.{0,6}(改|换)|(改|换).{0,3}(名字|昵称)", ["点右上角的“形象”，在那里也能改名字。"], "怎么改名字？"),
        new("镜头|视角|放大|缩小", ["按住鼠标右键拖一拖就能四处看，滚轮能拉近拉远。"], "怎么转镜头"),
        new("全屏|(窗口|画面|屏幕).{0,5}大|字.{0,2}小|看不清", ["按 F11 就是全屏，再按一次就回来。"], "怎么全屏？", "画面能不能大一点"),
        new("爆米花|小吃|棉花糖|糖炒栗子|冰淇淋|奶茶|吃的.{0,3}哪|哪.{0,5}吃", ["五家小吃摊都在路边，闻着香味走就到啦！"], "哪家爆米花最脆？", "哪里有吃的", "糖炒栗子在哪"),
        new("形[象像]|头像|这身|衣服|换装|皮肤|打扮|发型", ["点右上角的“形象”就能换。新形象不一定要买：集齐3枚银印章，免费挑一套！"], "在哪里换衣服？", "怎么换形象"),
        new("宠物|(养|领|有|买).{0,4}狗|狗.{0,4}(怎么|哪)", ["和CP一起去宠物之家，就能领养一只小狗。点右上角的“传送”就能过去。"], "怎么养狗？", "宠物之家在哪里"),
        new("舞台|唱歌|表演", ["点“传送”去森林广场，跟主持人说一声“上舞台”，灯就亮啦，谁都可以上去唱！"], "舞台在哪？", "哪里可以唱歌"),
        new("主持|比赛", ["比赛都在森林广场。点右上角的“传送”过去，想当主持人就说一声“我来主持”！"], "比赛什么时候开始", "怎么当主持人"),
        new("森林|树林|林子|篝火|木屋", ["点右上角的“传送”，选“森林广场”就到了，那边有比赛！"], "森林广场怎么去"),
        new("(?<!森林)广场|大星星", ["广场在地图正中间，有一颗大星星的地方！"], "广场在哪？", "大星星在哪里"),
        new("喷泉", ["喷泉在湖中间，从摩天轮上看最漂亮。"], "喷泉在哪"),
        new("[关调].{0,6}(音乐|声音)|(音乐|声音).{0,3}[大吵小]|太吵", ["把电脑的音量调小一点就好～"], "怎么关音乐"),
        new("麦克风|语音|开麦|没有?声音|打招呼|打.{0,3}字|听不到|说话.{0,4}(怎么|不)|怎么.{0,3}(说话|聊天)", ["站到别人旁边，再点左上角的麦克风，就能聊上啦！想打字就按回车。"], "怎么开语音？", "怎么和别人说话"),
        new("决斗|单挑|PK", ["点一下TA，再点“⚔️ 决斗”，TA答应就开打！"], "怎么决斗？"),
        new("锤子|大锤|道具|怎么敲", ["点一下TA，再点“🔨 道具”。充气大锤打人不疼！"], "锤子怎么用"),
        new("迷路|(找不到|不认识?)路|卡[住墙在]|[动走]不了|没反应|掉水|出不去|看不见|地图|^我.{0,2}在哪|(?<!大)怎么(走路|移动|跳|跑)|按哪个键",
            ["按住 W A S D 就能走，空格键是跳。不认识路，就点右上角的“🗺️ 地图”，点想去的地方，再点“带我去”，它会领你过去！"],
            "我迷路了", "找不到路", "我卡住了", "怎么走路", "怎么跳", "怎么跑快点？"),
        new("传送|回乐园|怎么回去", ["点右上角的“🏠 传送”，想去哪里点哪里。"], "传送在哪里"),
        new("返航|上岸|船.{0,3}回", ["点右上角的“返航”，船就自己开回码头啦！"], "怎么上岸", "船怎么往回开"),
        new("(怎么|不会)开船|船怎么开|船.{0,2}开不动|船.{0,3}转弯", ["W 和 S 前进后退，A 和 D 转弯。两个人开，就一人管一台引擎！"], "怎么开船", "船开不动"),
        new("海战|冒险|坐船|上.{0,2}船|开船|划船|出海|码头|船在",
            ["海上冒险在码头。两个人先站到一起，点一下船，再点“邀请好友”。图鉴里点“带我去”，它会领你过去。"],
            "海上冒险怎么玩", "码头在哪里？", "哪里可以开船") { Ride = FacilityType.Tboat, Activity = "开船", PlaceName = "码头",
            JoinHint = "点一下船，再点“邀请好友”选我就行。" },
        new("摩天轮|大轮子|哪.{0,4}(好看|漂亮|拍照)", ["摩天轮是乐园里最高的，坐上去整片湖都看得见！走进入口就能坐。", "摩天轮一个人也可以坐，不过两个人更有意思。"], "摩天轮在哪？",
            "摩天轮怎么坐") { Ride = FacilityType.TferrisWheel, Activity = "坐摩天轮", PlaceName = "摩天轮" },
        new("火车|站台", ["小火车绕乐园一圈，坐第一节看得最清楚。", "坐小火车记得看镜头，转弯的时候会拍照！"], "小火车在哪里坐？", "火车站怎么走") { Ride = FacilityType.TtrainStation,
            Activity = "坐小火车", PlaceName = "火车站" },
        new("木马", ["旋转木马不用预约，走进去就能骑～想下来就往外迈一步。"], "旋转木马在哪里？", "木马怎么下来") { Ride = FacilityType.Tcarousel, Activity = "骑旋转木马",
            PlaceName = "旋转木马" },
        new("大炮|炮筒", ["一炮就能让你飞过半个乐园，第一次玩记得深呼吸。"], "大炮在哪？") { Ride = FacilityType.TmanCannon, Activity = "钻大炮", PlaceName = "大炮" },
        new("跳楼机|刺激", ["跳楼机掉下来的那一秒，心都留在上面了！走进入口就能坐。"], "跳楼机在哪里？", "有没有刺激一点的") { Ride = FacilityType.TturboDrop, Activity = "坐跳楼机",
            PlaceName = "跳楼机" },
        new("木桶|一触即发|海盗|插剑", ["一触即发，就是大家轮流往木桶里插剑，看谁把船长弹飞！"], "一触即发怎么玩", "木桶在哪？") { Ride = FacilityType.TpopUpBucket, Activity = "玩一触即发",
            PlaceName = "一触即发", JoinHint = "你先坐下，我坐你旁边～" },
        new("钓|鱼竿|湖边", ["湖边找个空位就能钓，慢慢来，别急着收线。", "钓鱼的事可以问阿舟，他是行家。"], "在哪里钓鱼？", "钓鱼怎么收线") { Ride = FacilityType.Tfishing, Activity = "钓鱼",
            PlaceName = "湖边" },
        new("投篮|篮球", ["光标停在红色那一格再出手，就能空心入网！"], "投篮机在哪里？", "怎么投篮才准") { Ride = FacilityType.TbasketballMachine, Activity = "投篮",
            PlaceName = "投篮机" },
        new("跳跳乐|奖杯", ["一路往上蹦，最高处有座奖杯！掉下来也没关系，再来一次。"], "跳跳乐在哪？", "奖杯怎么拿") { Ride = FacilityType.Tmaze, Activity = "玩跳跳乐",
            PlaceName = "跳跳乐" },
        new("怎么[上下进出][去来]|[进下上]不[去来]", ["走进项目的入口就能玩；想下来就往外迈一步，摩天轮和小火车到了会自己停。"], "怎么下来", "进不去"),
        new("[照相]片.{0,3}(哪|呢|看)|看.{0,2}[照相]片|怎么.{0,12}(拍.{0,3}照|合影)", ["小火车上拍的照片，在火车站的拍照亭里看！"], "照片在哪里看", "怎么给我和我孙子拍一张照片？"),
        new("退出|出口|关掉|怎么离开|怎么走人", ["点右上角的“🚪 离开”就行，按 Esc 也可以。"], "怎么退出游戏？"),
        new("一个人.{0,3}[玩坐能]", ["当然能！位子空着的话，我们会来陪你。"], "一个人能玩吗"),
        new("手机.{0,3}(玩|版)", ["现在只能在电脑上玩哦。"], "手机能玩吗"),
        new("两个人.{0,3}[玩坐能]|双人", ["两个人玩的可多啦：摩天轮、小火车、海上冒险、立体消消乐，还有好多小游戏！"], "有没有两个人玩的"),
        new("好玩|第一次[来玩进]|新来|新手|萌新|不会玩|咋玩|哪个.{0,4}好玩|喜欢哪个(项目|游戏)?\\W*$|怎么(玩|弄|搞)|怎么开始|玩什么|玩点什么|(能|可以)[干玩做](嘛|吗|啥|什么)|推荐(?!.*[歌剧书番影])|(?<!真|很|好)有意思|去哪里?玩|有什么.{0,2}项目",
            ["第一次来的话，先坐一趟摩天轮，再坐小火车绕一圈！图鉴里每个项目都有一页，点“带我去”就行。"],
            "这里有什么好玩的？", "这里怎么玩啊？我第一次来", "我该玩什么呢", "推荐一个项目吧"),
        new("长椅|秋千|躺椅|怎么(坐下|站起来|起来)", ["走过去点一下就能坐，想走的时候动一动就行。"], "秋千怎么坐") { Ride = FacilityType.Tbench, Activity = "坐着歇会儿" },
    ];

    /// <summary>Returns the topic that a message mentions, or null.</summary>
    internal static Topic? FindTopic(string text) => All.FirstOrDefault(topic => topic.IsMentionedIn(text));

    /// <summary>Creates a simple topic if the message mentions a mini-game that has none of its own. Otherwise, returns null.</summary>
    /// <param name="games">The names of all mini-games.</param>
    internal static Topic? FindNewGameTopic(string text, IEnumerable<string> games) =>
        games.FirstOrDefault(game => text.Contains(game, StringComparison.OrdinalIgnoreCase) && FindTopic(game) is null) is { } name
            ? new Topic(name, [GamesMenuHint + $"“{name}”就能玩！"])
            : null;

    /// <summary>Returns the topic about a ride, or null if there is none.</summary>
    internal static Topic? FindRideTopic(FacilityType ride) => All.FirstOrDefault(topic => topic.Ride == ride);

    /// <summary>Returns whether a player asks where something or someone is.</summary>
    internal static bool IsWhereQuestion(string text) => TextFilter.Matches(text, "在哪|在什么地方|哪里|哪儿|哪边|怎么(去|走|到)|找不到|去哪|往哪|远[吗不]");

    /// <summary>A topic that players ask residents about.</summary>
    /// <param name="Answers">Possible answers, one of which is chosen.</param>
    /// <param name="Examples">Sentences that mention the topic. Only tests use them.</param>
    public sealed record Topic(string Pattern, string[] Answers, params string[] Examples)
    {
        /// <summary>The ride that the topic is about, or Tidle if there is none.</summary>
        public FacilityType Ride { get; init; }

        /// <summary>The name of the place where the ride is.</summary>
        public string PlaceName { get; init; } = "";

        /// <summary>What players do on the ride, as a phrase such as "钓鱼" ("go fishing").</summary>
        public string Activity { get; init; } = "";

        /// <summary>What a resident says to tell the player how they can ride together.</summary>
        public string JoinHint { get; init; } = "";

        /// <summary>Whether the topic is a mini-game that players start from a lobby.</summary>
        internal bool IsGame => Ride == FacilityType.Tidle && Answers[0].StartsWith(GamesMenuHint, StringComparison.Ordinal);

        /// <summary>
        /// Looks only at this topic's own pattern, so several topics can return true for the same
        /// text, and FindTopic settles it by list order. "金币有什么用" matches both the topic on what
        /// coins are for and the later one on getting coins; the earlier one answers. Where order
        /// alone isn't enough, patterns exclude phrases with lookarounds: "邀请好友在哪里" would hit the
        /// friend list topic, but its "(?&lt;!邀请)" rejects the text, so the search goes on to the
        /// topic on invitations. FindNewGameTopic also gets here, with a game's name instead of a
        /// message, to learn whether an entry covers that game. A wider pattern can thus suppress
        /// the topic created for a game.
        /// </summary>
        public bool IsMentionedIn(string text) => TextFilter.Matches(text, Pattern);
    }
}

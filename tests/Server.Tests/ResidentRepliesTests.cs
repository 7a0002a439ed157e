using System.Text.RegularExpressions;
using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;

namespace Server.Tests;

public sealed class ResidentRepliesTests : IDisposable
{
    private const long Fu = 800_002;
    private const string Account = "resident:阿福";

    /// <summary>A player's name that looks like a placeholder. Residents must say it unchanged.</summary>
    private const string Other = "Ben{1}";

    private readonly TestServer test = new(residents: 12);
    private readonly TestPlayer anna;
    private readonly List<ImMessage> letters;
    private readonly List<SCSceneChatUpdate> heard;

    public ResidentRepliesTests()
    {
        anna = test.Connect();
        anna.Enter("Anna");
        anna.Join();
        (letters, heard) = (anna.Hear<ImMessage>("im.message.coming"), anna.Hear<SCSceneChatUpdate>("room.chat.update"));
        anna.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = Fu });
        test.Run(8);
    }

    private Resident Friend => test.Park.Get<Residents>().Find(Fu)!;

    private Player Player => test.Park.Players.Single(player => player.Account.Name == "Anna");

    public void Dispose() => test.Dispose();

    /// <summary>Every topic has example sentences, which residents must not confuse with other topics or small talk.</summary>
    [Fact]
    public void Each_topic_is_known_by_the_words_of_players()
    {
        var others = new List<string>();
        test.Park.Invoke(() => others.AddRange(
            from topic in Advice.All
            from said in topic.Examples
            let answers = test.Park.Get<ResidentReplies>().FindAnswers(Player, Friend, said)
            where !answers.SequenceEqual(topic.Answers) && !(topic.PlaceName.Length > 0 && answers[0].Contains($"{topic.PlaceName}，就在广场的"))
                && !answers[0].Contains($"{topic.PlaceName}就在广场的")
            select $"{said}: {string.Join('|', answers)}"));
        Assert.Empty(others);
    }

    [Fact]
    public void Residents_know_a_new_game_by_its_name()
    {
        test.Park.Tables.Get<TableSceneInfo>()!.Rows.Add(new TableSceneInfo { ID = 999, UName = "打地鼠" });
        test.Park.Tables.Get<TableSubGame>()!.Rows.Add(new TableSubGame { ID = 999, SceneID = 999 });
        test.Park.Invoke(() => Assert.Contains("“打地鼠”", test.Park.Get<ResidentReplies>().FindAnswers(Player, Friend, "打地鼠怎么玩？").Single()));
    }

    [Theory]
    [InlineData("许愿树在哪？", "广场的南边")]
    [InlineData("码头怎么走", "广场的东南边")]
    [InlineData("默契对决在哪里玩", "游戏屋")]
    [InlineData("小游戏在哪里？", "右上角的“小游戏”")]
    [InlineData("有什么好玩的", "图鉴")]
    [InlineData("怎么叫我朋友进来", "开放乐园")]
    [InlineData("我孙子不见了，怎么找到他呀", "找人")]
    [InlineData("怎么和朋友一起坐摩天轮", "邀请好友")]
    [InlineData("我们是CP啦！", "好朋友")]
    [InlineData("小满的CP是谁？", "小满的CP不就是你")]
    [InlineData("你有对象吗", "没有CP")]
    [InlineData("你结婚了吗？", "没有CP")]
    [InlineData("嫁给我吧", "你的CP是小满")]
    [InlineData("你觉得小满怎么样", "逛一圈")]
    [InlineData("阿福去哪了", "我在|在你旁边|歇着")]
    [InlineData("我的CP是谁？", "小满")]
    [InlineData("我刚才坐了摩天轮", "下次")]
    [InlineData("刚坐完小火车，真好玩！", "我也")]
    [InlineData("我钓到一条大鱼！", "厉害|恭喜")]
    [InlineData("我失恋了，好想哭", "抱抱|难受")]
    [InlineData("我家狗狗昨天走了", "抱抱|难受")]
    [InlineData("我家狗狗昨天走了，陪了我十年", "抱抱|难受")]
    [InlineData("狗狗吃什么呀", "饭盆")]
    [InlineData("跟我去看看我的狗", "等你回来")]
    [InlineData("快来看，这里有只小狗", "找你|来啦|走")]
    [InlineData("鱼饵没了，怎么办", "办法")]
    [InlineData("明天晚上一起去划船好不好", "陪你去")]
    [InlineData("给我朋友发地址了，他说连不上", "开放乐园")]
    [InlineData("现在不难过了", "太好了")]
    [InlineData("不想活了", "信得过的人")]
    [InlineData("你喜欢什么颜色", "你呢|说说你")]
    [InlineData("你好，请问在哪里换衣服？", "形象")]
    [InlineData("下棋吗？", "好[呀嘞]")]
    [InlineData("我想去钓鱼，你去吗？", "好[呀嘞]")]
    [InlineData("今天股票涨了吗", "问住|答不上来")]
    [InlineData("好啊，走吧", "好[呀嘞]")]
    [InlineData("走了走了", "拜拜|慢走")]
    [InlineData("你赢了", "运气|承让")]
    [InlineData("我差点就赢了", "没关系|不要紧")]
    [InlineData("你长得好丑", "不好吗|难过")]
    [InlineData("第一次见面就觉得你好亲切", "听|这样")]
    [InlineData("他不要我了", "抱抱|难受")]
    [InlineData("如何换衣服", "形象")]
    [InlineData("周末去看电影吧", "好呀")]
    [InlineData("他是不是不在乎我", "顺其自然")]
    [InlineData("我们结婚三年了", "恭喜")]
    [InlineData("我同桌喜欢我怎么办", "总会有办法")]
    [InlineData("我带我妹妹来玩的", "有人一起玩")]
    [InlineData("烟花好好看啊", "听|这样")]
    [InlineData("你怎么不开麦", "你呢")]
    [InlineData("坐到最高点可以许愿吗", "许愿树|愿望")]
    public void Friends_answer_what_they_were_asked(string question, string answer)
    {
        Marry(800_001);
        Assert.Matches(answer, Write(question));
        // The resident has to stay on the topic when the player asks the same question again.
        var last = Write(question);
        Assert.Matches(answer, last);
        // The resident must give the same kind of answer when the player asks aloud in the park.
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = Friend.Position });
        heard.Clear();
        anna.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "阿福，" + question, Type = CSSceneChat.Types.Type.Scene });
        test.Run(4);
        Assert.Contains(
            heard.SelectMany(update => update.SceneMsg), line => line.Uid == Fu && line.Text != last && Regex.IsMatch(line.Text, answer));
    }

    [Theory]
    [InlineData("我们是CP啦！", "你是我的CP")]
    [InlineData("你的CP是谁？", "就是你")]
    [InlineData("老婆", "喜欢|在一起|有你在")]
    [InlineData("老公老公我爱你", "喜欢|在一起|有你在")]
    [InlineData("宝贝怎么换衣服", "形象")]
    [InlineData("晚安亲爱的", "晚安")]
    [InlineData("我们结婚几天了", "喜欢|在一起|有你在")]
    [InlineData("老公，我们的狗狗叫什么", "汤圆")]
    [InlineData("汤圆饿了吗", "肚子圆滚滚")]
    public void Partners_know_each_other(string said, string answer)
    {
        Marry(Fu);
        var dog = new SCPetHouseInfoPush { Pet = new Pet { Name = "汤圆", FoodValue = 90 }, LastUpdate = test.Park.Clock.Milliseconds };
        test.Park.Invoke(() => test.Park.Accounts.Save(Player.Uid, $"dog with {Fu}", dog));
        Assert.Matches(answer, Write(said));
    }

    [Fact]
    public void Friends_know_what_they_have_just_done_together()
    {
        Marry(Fu);
        anna.Join("pet_home");
        test.Run(2);
        anna.Join();
        Assert.Contains("和你在家陪狗狗", Write("你刚才在干嘛？"));
    }

    /// <summary>Two residents stand side by side, and both could answer the player.</summary>
    [Fact]
    public void Whoever_has_answered_goes_on_listening()
    {
        var one = test.Park.Get<Residents>().All.Single(resident => resident.Name == "方方");
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = one.Position });
        var listener = Say("今天被老师骂了").Uid;
        foreach (var line in (string[])["当着全班的面", "就在刚上课的时候", "我一句话都没说", "站了一节课", "外面还下着雪"])
            Assert.Equal(listener, Say(line).Uid);
    }

    /// <summary>
    /// A resident who is available comes from anywhere and invites the player to the ride. A busy one says why they can't come.
    /// </summary>
    [Theory]
    [InlineData("park", true)]
    [InlineData("main", true)]
    [InlineData("park", false)]
    public void Who_says_that_they_come_comes(string place, bool hasTime)
    {
        anna.Join(place);
        // The resident may already be on a ride when the player enters the park, so make them leave it.
        if (Friend.Scene is { } scene)
            test.Park.Invoke(() => test.Park.Get<Facilities>().FindRide(scene, Friend)?.RemovePlayer(scene, Friend));
        test.Park.Invoke(
            () => Player.Transform = new PlayerTransform { Position = Player.Scene!.Players.OfType<Resident>().First().Position });
        // Wait, because the resident may just have got on a ride.
        for (var i = 0; i < 60 && !test.Park.Get<Residents>().IsAvailable(Friend, Player); i++) Wait(5);
        if (!hasTime) Talk();
        var asked = anna.Hear<SCFacilityInvitePush>("room.facility.invite_push");
        Assert.Contains(hasTime ? "这就来" : $"陪着{Other}", Write(place == "park" ? "一起去坐摩天轮吧" : "来找我玩"));
        for (var i = 0; i < 8; i++) Wait(5);
        Assert.Equal(hasTime, Friend.Scene == Player.Scene && System.Numerics.Vector3.Distance(Friend.Position, Player.Position) < 8);
        if (place == "park") Assert.Equal(hasTime, asked.Exists(push => push.InviterUid == Fu && push.Type == FacilityType.TferrisWheel));
    }

    [Fact]
    public void Who_came_along_follows_until_the_player_thinks_better_of_it()
    {
        Write("跟我来");
        test.Run(10);
        for (var i = 0; i < 2; i++)
        {
            var place = Friend.Position + new System.Numerics.Vector3(0, 0, 15);
            test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = place });
            test.Run(8);
            Assert.Equal(i == 0, System.Numerics.Vector3.Distance(Friend.Position, place) < 5);
            if (i == 0) Assert.Contains("下次", Write("算了，我不去了"));
        }
    }

    /// <summary>
    /// The player and a resident share a ride. Other residents stand nearer to its entrance, but must not answer in that resident's place.
    /// </summary>
    [Fact]
    public void Who_shares_a_ride_answers_and_knows_with_whom()
    {
        Ask(FacilityType.TferrisWheel, 2001, Fu);
        Assert.Equal(Fu, Say("你结婚了吗？").Uid);
        Assert.Contains("和你坐摩天轮", Say("你刚才在干嘛？").Text);
        Assert.Matches("正和你坐摩天轮呢.*就去", Say("一起去坐小火车吧").Text);
        var asked = anna.Hear<SCFacilityInvitePush>("room.facility.invite_push");
        for (var i = 0; i < 18 && asked.Count == 0; i++) Wait(5);
        Assert.Equal((Fu, FacilityType.TtrainStation), (asked.Single().InviterUid, asked.Single().Type));
    }

    [Theory]
    [InlineData("一起去坐小火车吧")]
    [InlineData("一起玩炸弹猫吧")]
    public void Who_says_at_the_chessboard_that_they_come_after_the_game_does(string call)
    {
        const int Board = 13001;
        foreach (var (seat, player) in new[] { Player, Friend }.Index())
            test.Park.Invoke(() => test.Park.Get<Facilities>().Start(
                player, player.Scene!, new CSFacilityStart { Type = FacilityType.Tchessboard, Id = Board, SlotsId = seat }));
        Assert.Contains("玩完就去", Write(call));
        Wait(5);
        var asked = anna.Hear<SCFacilityInvitePush>("room.facility.invite_push");
        anna.Ask<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.Tchessboard, Id = Board });
        test.Run(2);
        if (call.Contains("炸弹猫"))
            anna.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)HouseGame.Types.Type.BombCat });
        for (var i = 0; i < 6; i++) Wait(5);
        Assert.True(asked.Exists(push => push.InviterUid == Fu)
            || test.Park.Get<Lobbies>().Find(Player)?.Seats.Values.Any(seat => seat.Player == Friend) == true);
    }

    [Fact]
    public void Who_is_called_to_a_swing_sits_down_there()
    {
        var swing = Player.Scene!.Map.FindNumberedObjects("ParkChairControl", "m_BuildingId")
            .First(chair => chair.Value.Name.Contains("Swing"));
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = swing.Value.Find("Exit")!.Transform.Position });
        anna.Ask<SCFacilityStart>(
            "room.facility.start", new CSFacilityStart { Type = FacilityType.Tbench, Id = swing.Key, MaxSlotsCount = 2 });
        Write("来坐我旁边");
        for (var i = 0; i < 8; i++) Wait(5);
        Assert.Contains(Friend, test.Park.Get<PlayerInteractions>().SharingActivityWith(Player));
        anna.Ask<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.Tbench, Id = swing.Key });
        Wait(5);
        Assert.False(Friend.IsOccupied);
    }

    [Fact]
    public void Who_is_called_twice_comes_once()
    {
        foreach (var _ in "12")
        {
            anna.Ask<ImSent>("im.message.send", new ImSend { Account = Account, Text = "一起去坐摩天轮吧", Kind = ImMessage.Types.Kind.Text });
            test.Run(0.5);
        }
        test.Run(40);
        Assert.Single(heard.SelectMany(update => update.SceneMsg), line => line.Uid == Fu);
    }

    [Fact]
    public void Who_says_that_they_play_along_sits_down_there()
    {
        Assert.Contains("好呀", Write("要不要一起玩炸弹猫？"));
        anna.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)HouseGame.Types.Type.BombCat });
        test.Run(5);
        Assert.Contains(test.Park.Get<Lobbies>().Find(Player)!.Seats.Values, seat => seat.Player == Friend);
    }

    [Fact]
    public void A_letter_sent_just_before_the_power_went_is_answered()
    {
        test.Park.Invoke(() => test.Park.Accounts.AddMessage(Player.Uid, Fu, new ImMessage { Text = "你是谁？" }));
        letters.Clear();
        anna.Enter("Anna");
        test.Run(6);
        Assert.Contains("我叫阿福", letters.Single().Text);
    }

    private void Ask(FacilityType ride, int id, long guest)
    {
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = Friend.Position });
        anna.Ask<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = ride, Id = id, InviteUid = guest });
        test.Run(5);
    }

    /// <summary>Says something aloud in the park, and returns the only answer.</summary>
    private SceneChatMessageBody Say(string text)
    {
        heard.Clear();
        anna.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
        test.Run(4);
        return heard.SelectMany(update => update.SceneMsg).Single(line => line.Uid != Player.Uid);
    }

    /// <summary>Lets time pass while the player does nothing, without losing the connection.</summary>
    private void Wait(int seconds)
    {
        test.Run(seconds);
        anna.Ask<SCPing>("gateway.connector.ping", new CSPing());
    }

    private string Write(string text)
    {
        letters.Clear();
        anna.Ask<ImSent>("im.message.send", new ImSend { Account = Account, Text = text, Kind = ImMessage.Types.Kind.Text });
        test.Run(6);
        return letters.Single().Text;
    }

    private void Talk()
    {
        var ben = test.Connect();
        ben.Enter(Other);
        ben.Join();
        var friend = test.Park.Players.Single(player => player.Account.Name == Other);
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = Friend.Position });
        ben.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = Fu });
        test.Run(2);
    }

    private void Marry(long resident) => test.Park.Invoke(() =>
    {
        test.Park.Accounts.Save(resident, "couple", new Couple { Uid = Player.Uid });
        var name = test.Park.Get<Residents>().Find(resident)!.Profile.Name;
        test.Park.Accounts.Save(Player.Uid, "couple", new Couple { Uid = resident, NickName = name });
    });
}

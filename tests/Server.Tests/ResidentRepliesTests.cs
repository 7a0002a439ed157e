/*
 * Checks what residents answer to players and whether they then do what they have said. The
 * constructor logs in Anna, records her private messages and the scene chat, and asks the resident
 * with FuUid to be her friend. Tests talk to residents by private message, aloud in the scene or
 * by a direct call of FindAnswers, let time pass, and then look at the text, the resident's place,
 * rides, lobbies or invitations. The two recorded lists live as long as the test, so the reply
 * helpers clear them before they send anything.
 */
using System.Text.RegularExpressions;
using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;

namespace Server.Tests;

public sealed class ResidentRepliesTests : IDisposable
{
    /// <summary>
    /// This uid and the account below belong to the same resident: lookups and most requests take
    /// the uid, while im.message.send takes the account.
    /// </summary>
    private const long FuUid = 800_002;
    private const string FuAccount = "resident:阿福";

    /// <summary>A player's name that looks like a placeholder. Residents must say it unchanged.</summary>
    private const string OtherPlayerName = "Ben{1}";

    private readonly TestServer test = new(residents: 12);
    private readonly TestPlayer anna;
    private readonly List<ImMessage> messages;
    private readonly List<SCSceneChatUpdate> chatUpdates;

    public ResidentRepliesTests()
    {
        anna = test.Connect();
        anna.LogIn("Anna");
        anna.JoinScene();
        (messages, chatUpdates) = (
            anna.RecordPushes<ImMessage>("im.message.coming"), anna.RecordPushes<SCSceneChatUpdate>("room.chat.update"));
        anna.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = FuUid });
        test.Run(8);
    }

    private Resident Friend => test.Park.Get<Residents>().Find(FuUid)!;

    /// <summary>
    /// Looked up on each use, so it is current after a new login. Throws if Anna isn't in the park,
    /// or if two players have her account name.
    /// </summary>
    private Player Player => test.Park.Players.Single(player => player.Account.Name == "Anna");

    public void Dispose() => test.Dispose();

    [Fact]
    public void Resident_recognizes_every_topic_by_its_example_sentences()
    {
        var others = new List<string>();
        // Collects the mismatches instead of stopping at the first, so a failure lists all the
        // sentences with a wrong answer. An answer also passes when it says where on the square
        // the topic's place is, with or without a comma after the name. The query is lazy, and
        // AddRange enumerates it inside Invoke.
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
    public void Resident_can_answer_questions_about_a_new_game()
    {
        // The name stands in the scene row, and the game row points to it by SceneID, so the two
        // numbers have to match.
        test.Park.Tables.Get<TableSceneInfo>()!.Rows.Add(new TableSceneInfo { ID = 999, UName = "打地鼠" });
        test.Park.Tables.Get<TableSubGame>()!.Rows.Add(new TableSubGame { ID = 999, SceneID = 999 });
        test.Park.Invoke(() => Assert.Contains("“打地鼠”", test.Park.Get<ResidentReplies>().FindAnswers(Player, Friend, "打地鼠怎么玩？").Single()));
    }

    /// <summary>
    /// Each answer is a regular expression, and each question is asked three times: twice by
    /// private message and once aloud.
    /// </summary>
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
    [InlineData("我想和你结婚", "你的CP是小满")]
    [InlineData("我不想结婚", "许愿树")]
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
    public void Resident_gives_a_fitting_answer_to_a_player(string question, string answer)
    {
        // Gives Anna another resident, 小满, as her partner, which the expected answers about
        // couples rely on.
        MarryResident(800_001);
        Assert.Matches(answer, SendMessageAndGetReply(question));
        // The resident has to stay on the topic when the player asks the same question again.
        var last = SendMessageAndGetReply(question);
        Assert.Matches(answer, last);
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = Friend.Position });
        chatUpdates.Clear();
        anna.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "阿福，" + question, Type = CSSceneChat.Types.Type.Scene });
        test.Run(4);
        // The answer given aloud has to fit the topic too, but must differ from the last private
        // one, so a topic needs more than one fitting wording.
        Assert.Contains(
            chatUpdates.SelectMany(update => update.SceneMsg), line =>
                line.Uid == FuUid && line.Text != last && Regex.IsMatch(line.Text, answer));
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
    public void Resident_answers_differently_when_the_player_is_their_partner(string message, string answer)
    {
        MarryResident(FuUid);
        // The dog is stored with the player under a key that contains the partner's uid. Its food
        // value is 90 as of now, which fits the expected answer that its belly is round and full.
        var dog = new SCPetHouseInfoPush { Pet = new Pet { Name = "汤圆", FoodValue = 90 }, LastUpdate = test.Park.Clock.Milliseconds };
        test.Park.Invoke(() => test.Park.Accounts.Save(Player.Uid, $"dog with {FuUid}", dog));
        Assert.Matches(answer, SendMessageAndGetReply(message));
    }

    [Fact]
    public void Resident_remembers_what_they_have_just_done_with_the_player()
    {
        MarryResident(FuUid);
        // These two seconds in pet_home are what the resident has to remember once Anna is back in
        // the default scene.
        anna.JoinScene("pet_home");
        test.Run(2);
        anna.JoinScene();
        Assert.Contains("和你在家陪狗狗", SendMessageAndGetReply("你刚才在干嘛？"));
    }

    /// <summary>Two residents stand side by side, and both could answer the player.</summary>
    [Fact]
    public void Resident_who_answered_first_continues_the_conversation()
    {
        // Anna stands right beside 方方, but the test doesn't demand that 方方 answers. Whoever
        // replies to the first sentence must also reply to the five that follow, though none of
        // them names a resident.
        var firstListener = test.Park.Get<Residents>().All.Single(resident => resident.Name == "方方");
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = firstListener.Position });
        var listener = SayAloudAndGetReply("今天被老师骂了").Uid;
        foreach (var line in (string[])["当着全班的面", "就在刚上课的时候", "我一句话都没说", "站了一节课", "外面还下着雪"])
            Assert.Equal(listener, SayAloudAndGetReply(line).Uid);
    }

    [Theory]
    [InlineData("park", true)]
    [InlineData("main", true)]
    [InlineData("park", false)]
    public void Invited_resident_comes_only_when_available(string sceneType, bool isAvailable)
    {
        anna.JoinScene(sceneType);
        // The resident may already be on a ride when the player enters the park, so make them leave it.
        if (Friend.Scene is { } scene)
            test.Park.Invoke(() => test.Park.Get<Facilities>().FindRide(scene, Friend)?.RemovePlayer(scene, Friend));
        test.Park.Invoke(
            () => Player.Transform = new PlayerTransform { Position = Player.Scene!.Players.OfType<Resident>().First().Position });
        // The resident may have got on another ride, so wait until they are available.
        for (var i = 0; i < 60 && !test.Park.Get<Residents>().IsAvailable(Friend, Player); i++) Wait(5);
        if (!isAvailable) KeepResidentBusy();
        var invitations = anna.RecordPushes<SCFacilityInvitePush>("room.facility.invite_push");
        Assert.Contains(isAvailable ? "这就来" : $"陪着{OtherPlayerName}", SendMessageAndGetReply(sceneType == "park" ? "一起去坐摩天轮吧" : "来找我玩"));
        for (var i = 0; i < 8; i++) Wait(5);
        // Coming means being in the player's scene and less than 8 units away after 40 seconds. A
        // busy resident must not meet both conditions.
        Assert.Equal(isAvailable, Friend.Scene == Player.Scene && System.Numerics.Vector3.Distance(Friend.Position, Player.Position) < 8);
        if (sceneType == "park")
            Assert.Equal(isAvailable, invitations.Exists(push => push.InviterUid == FuUid && push.Type == FacilityType.TferrisWheel));
    }

    [Fact]
    public void Resident_follows_the_player_until_the_player_changes_their_mind()
    {
        SendMessageAndGetReply("跟我来");
        test.Run(10);
        for (var i = 0; i < 2; i++)
        {
            // The player is placed 15 units from the resident in both rounds. In the first, the
            // resident follows to within 5. Then Anna says that she isn't going after all, and in
            // the second round the resident must not come that close.
            var place = Friend.Position + new System.Numerics.Vector3(0, 0, 15);
            test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = place });
            test.Run(8);
            Assert.Equal(i == 0, System.Numerics.Vector3.Distance(Friend.Position, place) < 5);
            if (i == 0) Assert.Contains("下次", SendMessageAndGetReply("算了，我不去了"));
        }
    }

    /// <summary>Other residents stand near the ride, but must not answer the player.</summary>
    [Fact]
    public void Resident_on_a_ride_answers_the_player_beside_them()
    {
        StartRide(FacilityType.TferrisWheel, 2001, FuUid);
        Assert.Equal(FuUid, SayAloudAndGetReply("你结婚了吗？").Uid);
        Assert.Contains("和你坐摩天轮", SayAloudAndGetReply("你刚才在干嘛？").Text);
        // During the ride the resident promises to come afterwards. The loop below gives them up
        // to 18 times 5 seconds to send the invitation to the train, and stops when the first one
        // arrives.
        Assert.Matches("正和你坐摩天轮呢.*就去", SayAloudAndGetReply("一起去坐小火车吧").Text);
        var invitations = anna.RecordPushes<SCFacilityInvitePush>("room.facility.invite_push");
        for (var i = 0; i < 18 && invitations.Count == 0; i++) Wait(5);
        Assert.Equal((FuUid, FacilityType.TtrainStation), (invitations.Single().InviterUid, invitations.Single().Type));
    }

    [Theory]
    [InlineData("一起去坐小火车吧")]
    [InlineData("一起玩炸弹猫吧")]
    public void Resident_keeps_their_promise_to_come_after_a_chess_game(string invitation)
    {
        const int Board = 13001;
        // Anna takes seat 0 and the resident seat 1. Both are seated by a direct call, since the
        // resident has no client that could send the request.
        foreach (var (seat, player) in new[] { Player, Friend }.Index())
            test.Park.Invoke(() => test.Park.Get<Facilities>().StartRideOrInvite(
                player, player.Scene!, new CSFacilityStart { Type = FacilityType.Tchessboard, Id = Board, SlotsId = seat }));
        Assert.Contains("玩完就去", SendMessageAndGetReply(invitation));
        Wait(5);
        var rideInvitations = anna.RecordPushes<SCFacilityInvitePush>("room.facility.invite_push");
        anna.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.Tchessboard, Id = Board });
        test.Run(2);
        // The promise is kept in one of two ways: by an invitation to the train, or by taking a
        // seat in the lobby for 炸弹猫, which Anna has to join first.
        if (invitation.Contains("炸弹猫"))
            anna.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)HouseGame.Types.Type.BombCat });
        for (var i = 0; i < 6; i++) Wait(5);
        Assert.True(rideInvitations.Exists(push => push.InviterUid == FuUid)
            || test.Park.Get<Lobbies>().Find(Player)?.Seats.Values.Any(seat => seat.Player == Friend) == true);
    }

    [Fact]
    public void Resident_sits_down_on_the_swing_when_the_player_asks_them_to()
    {
        // The swing's key serves as the facility id of the bench, and its Exit object marks the
        // place where Anna stands before she sits down.
        var swing = Player.Scene!.Map.FindNumberedObjects("ParkChairControl", "m_BuildingId")
            .First(chair => chair.Value.Name.Contains("Swing"));
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = swing.Value.Find("Exit")!.Transform.Position });
        anna.SendRequest<SCFacilityStart>(
            "room.facility.start", new CSFacilityStart { Type = FacilityType.Tbench, Id = swing.Key, MaxSlotsCount = 2 });
        SendMessageAndGetReply("来坐我旁边");
        for (var i = 0; i < 8; i++) Wait(5);
        Assert.Contains(Friend, test.Park.Get<PlayerInteractions>().FindPlayersSharingActivity(Player));
        // Once Anna gets up, the resident has to become free as well within five seconds.
        anna.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.Tbench, Id = swing.Key });
        Wait(5);
        Assert.False(Friend.IsOccupied);
    }

    [Fact]
    public void Contest_host_and_teams_are_in_the_woods_even_after_players_have_called_all_residents_away()
    {
        var ben = test.Connect();
        ben.LogIn("Ben");
        ben.JoinScene();
        var residents = test.Park.Get<Residents>().All;
        var woodsResidents = residents.Where(
            resident => resident.Name is "松果" or "栗子" or "小鹿" or "青苔" or "蘑菇" or "溪溪" or "阿布" or "橡子" or "团子").ToList();
        // Each player can have five companions.
        Assert.Equal(5, CountCompanions("Anna", woodsResidents));
        // Nine residents were asked and five have agreed to join Anna, so four are left for Ben.
        Assert.Equal(4, CountCompanions("Ben", woodsResidents));
        test.Run(10);
        Assert.Equal(9, woodsResidents.Count(resident => resident.Scene?.Type == "park"));
        var carl = test.Connect();
        carl.LogIn("Carl");
        carl.JoinScene("main");
        test.Run(1);
        // Although nine residents have been called to the park, six must be in main a second after
        // Carl enters, and none of them may agree to be his companion.
        var newcomers = residents.Where(resident => resident.Scene?.Type == "main").ToList();
        Assert.Equal(6, newcomers.Count);
        Assert.Equal(0, CountCompanions("Carl", newcomers));
        foreach (var name in (string[])["Anna", "Ben"]) Ask(name, woodsResidents, "算了，不用来了");
        test.Run(40);
        Assert.Equal(0, woodsResidents.Count(resident => resident.Scene?.Type == "park"));

        // A yes begins with 好, so counting such answers gives the number of companions gained.
        int CountCompanions(string name, IEnumerable<Resident> asked) =>
            Ask(name, asked, "来陪我玩吧").Count(answer => answer.StartsWith('好'));

        // Calls FindAnswers directly instead of sending messages. This is more than a lookup: the
        // test expects the residents to come or go according to what was said. The query is
        // enumerated inside Invoke.
        List<string> Ask(string name, IEnumerable<Resident> asked, string text)
        {
            var answers = new List<string>();
            var player = test.Park.Players.Single(player => player.Name == name);
            test.Park.Invoke(() => answers.AddRange(
                asked.ToList().SelectMany(resident => test.Park.Get<ResidentReplies>().FindAnswers(player, resident, text))));
            return answers;
        }
    }

    [Fact]
    public void Resident_comes_only_once_when_invited_twice()
    {
        foreach (var _ in "12")
        {
            // The second invitation follows half a second after the first, so the helper that
            // waits six seconds for a reply can't be used here.
            anna.SendRequest<ImSent>(
                "im.message.send", new ImSend { Account = FuAccount, Text = "一起去坐摩天轮吧", Kind = ImMessage.Types.Kind.Text });
            test.Run(0.5);
        }
        test.Run(40);
        // The list hasn't been cleared, so the resident may have said just one line aloud since
        // Anna entered the scene.
        Assert.Single(chatUpdates.SelectMany(update => update.SceneMsg), line => line.Uid == FuUid);
    }

    [Fact]
    public void Resident_joins_the_lobby_when_they_have_agreed_to_play()
    {
        // The agreement has to come before Anna joins the lobby, where the resident must have a
        // seat five seconds later.
        Assert.Contains("好呀", SendMessageAndGetReply("要不要一起玩炸弹猫？"));
        anna.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)HouseGame.Types.Type.BombCat });
        test.Run(5);
        Assert.Contains(test.Park.Get<Lobbies>().Find(Player)!.Seats.Values, seat => seat.Player == Friend);
    }

    [Fact]
    public void Resident_answers_a_message_that_was_sent_just_before_a_power_cut()
    {
        // Stores the message directly instead of sending it, so it is the new login that has to
        // make the resident answer it.
        test.Park.Invoke(() => test.Park.Accounts.AddMessage(Player.Uid, FuUid, new ImMessage { Text = "你是谁？" }));
        messages.Clear();
        anna.LogIn("Anna");
        test.Run(6);
        Assert.Contains("我叫阿福", messages.Single().Text);
    }

    /// <summary>
    /// Anna is moved to her friend's place before the ride starts, and the invitee then has five
    /// seconds to get on.
    /// </summary>
    private void StartRide(FacilityType ride, int rideId, long inviteeUid)
    {
        test.Park.Invoke(() => Player.Transform = new PlayerTransform { Position = Friend.Position });
        anna.SendRequest<SCFacilityStart>("room.facility.start", new CSFacilityStart { Type = ride, Id = rideId, InviteUid = inviteeUid });
        test.Run(5);
    }

    /// <summary>Says something aloud in the park, and returns the resident's answer. The test fails if several residents answer.</summary>
    private SceneChatMessageBody SayAloudAndGetReply(string text)
    {
        chatUpdates.Clear();
        anna.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = text, Type = CSSceneChat.Types.Type.Scene });
        test.Run(4);
        // The updates can contain Anna's own line, so it is left out before Single checks that
        // there is one answer.
        return chatUpdates.SelectMany(update => update.SceneMsg).Single(line => line.Uid != Player.Uid);
    }

    /// <summary>Lets time pass while the player does nothing, without losing the connection.</summary>
    private void Wait(int seconds)
    {
        // The ping comes after the wait, so callers split long waits into short steps, such as 8
        // times 5 seconds.
        test.Run(seconds);
        anna.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
    }

    /// <summary>
    /// Returns the one private message that arrives within six seconds. Single throws if there is
    /// none or more than one, so a test also fails when the resident stays silent or answers twice.
    /// </summary>
    private string SendMessageAndGetReply(string text)
    {
        messages.Clear();
        anna.SendRequest<ImSent>("im.message.send", new ImSend { Account = FuAccount, Text = text, Kind = ImMessage.Types.Kind.Text });
        test.Run(6);
        return messages.Single().Text;
    }

    /// <summary>
    /// Occupies the resident with another player, who is moved to the resident's place and then
    /// asks to talk to them by voice. The move comes first, because a voice request from far away
    /// is refused.
    /// </summary>
    private void KeepResidentBusy()
    {
        var ben = test.Connect();
        ben.LogIn(OtherPlayerName);
        ben.JoinScene();
        var friend = test.Park.Players.Single(player => player.Account.Name == OtherPlayerName);
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = Friend.Position });
        ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = FuUid });
        test.Run(2);
    }

    private void MarryResident(long residentUid) => test.Park.Invoke(() =>
    {
        // A couple is stored on both sides, each record holding the other's uid, and the player's
        // record also has the partner's name. Anna has to be logged in, since her uid is looked up
        // here.
        test.Park.Accounts.Save(residentUid, "couple", new Couple { Uid = Player.Uid });
        var name = test.Park.Get<Residents>().Find(residentUid)!.Profile.Name;
        test.Park.Accounts.Save(Player.Uid, "couple", new Couple { Uid = residentUid, NickName = name });
    });
}

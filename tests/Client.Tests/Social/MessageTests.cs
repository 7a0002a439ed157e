using DefProto;
using Platform;
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;

namespace Client.Tests.Social;

public sealed class MessageTests
{
    private const string Host = "resident:小满";

    [Fact]
    public void A_new_player_has_a_friend_who_answers()
    {
        using var park = new TestPark(residents: 2);
        var anna = park.Join("anna");
        park.Wait(40);
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        park.Wait(20);
        park.RunUntil(() => anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        var window = (UISocialize)anna.Window!;
        anna.Press(window.sessionList.Rows[0].Get<SessionItem>()!.OnClickSelect);
        park.Run(1);
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        Assert.Equal("小满", window.header.nameText.Value);
        Assert.Single(Texts(anna, Host));

        anna.Do(() =>
        {
            window.input.Value = "你叫什么名字？";
            window.OnClickSendMsg();
        });
        Assert.Equal("你叫什么名字？", Texts(anna, Host).Last());
        park.RunUntil(() => Texts(anna, Host).Last().StartsWith("我是小满", StringComparison.Ordinal));
        park.Run(0.2);
        // The player's own messages are on the right.
        var atRight = anna.Do(() => window.chatList.Rows.Values.Select(row => row.Get<ChatMsgItem>()).OfType<ChatMsgItem>()
            .Where(item => item.head.Transform.Position.X > window.chatList.Transform.Position.X).Select(item => item.text.Value).ToList());
        Assert.Equal(["你叫什么名字？"], atRight);

        // Messages that the player has read stay read, even if the player ends the game while the window is open.
        park.Run(0.5);
        park.Leave(anna);
        anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession(Host)));
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
    }

    [Fact]
    public void Who_plays_a_game_hears_in_the_park_who_wants_to_be_their_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, ben);
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        park.Run(1);
        ben.Do(SubGameNavigation.ReturnToPark);
        ben.Answer("接受");
        park.RunUntil(() => ben.Do(() => SocialSessionDataManager.Instance.IsContainsSession("anna")));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_sets_out_before_a_friend_could_ask_them_is_asked_on_arrival(bool isForGame)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Press("传送");
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        park.Run(1);
        if (isForGame)
        {
            park.Play(SubGameType.Gobang, ben);
            ben.Do(SubGameNavigation.ReturnToPark);
        }
        else
        {
            ben.Press(Assert.IsType<TransferSceneController>(ben.Window).OnClickMain);
        }
        ben.Answer("接受");
        park.RunUntil(() => ben.Do(() => SocialSessionDataManager.Instance.IsContainsSession("anna")));
    }

    [Fact]
    public void Who_writes_to_one_friend_sees_what_another_has_sent()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo }) Partners.Befriend(park, anna, friend);
        anna.Do(() => UISocialize.Open("ben"));
        park.RunUntil(() => anna.Window is UISocialize { input.IsFocused: true });
        Send(ben, "anna", "在吗");
        Send(cleo, "anna", "快来");
        park.RunUntil(() => anna.Read().Contains("cleo：快来"));
        Assert.DoesNotContain("ben：在吗", anna.Read());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_is_elsewhere_answers_a_friend_and_reads_who_calls(bool isAtHome)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.3));
        Partners.Befriend(park, anna, ben);
        if (isAtHome) ben.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        else park.Play(SubGameType.Gobang, ben);
        park.Run(1);
        Send(anna, "ben", "快来");
        Reads("anna：快来");
        ben.Press("回信");
        park.RunUntil(() => ben.Window is UISocialize { input.IsFocused: true });
        ben.Hand.Type("好");
        ben.Hand.Press(Key.Enter);
        park.RunUntil(() => Texts(anna, "ben").SequenceEqual(["快来", "好"]));
        ben.Press("close");
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "park" }, "ben"));
        Reads("anna邀请你一起玩，回到乐园就能找到TA");
        // If the player has already returned to the park by themselves, they must not be asked any more.
        if (!isAtHome) return;
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(1);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());

        void Reads(string words) => park.RunUntil(
            () => ben.Do(() => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == words)));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_is_called_while_they_ride_or_write_reads_it_at_once_and_is_asked_afterwards(bool rides)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        if (rides)
        {
            ben.WalkInto("ParkCarouselCollider");
            ben.Answer("出发！");
        }
        else
        {
            ben.Do(() => MainUI.Instance!.OnClickSocialize());
        }
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.Self!.IsPlayRideAnim == rides && ben.See(anna) is null);
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.RunUntil(() => ben.Do(
            () => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == "anna邀请你一起玩，忙完就能去找TA")));
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
        if (rides) ben.Do(() => SceneParkController.SelfLeaveCarousel());
        else ben.Do(Assert.IsType<UISocialize>(ben.Window).Close);
        ben.Answer("立即前往");
    }

    [Fact]
    public void Who_writes_hears_that_a_friend_beside_them_waits_for_an_answer()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => MainUI.Instance!.OnClickSocialize());
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(Hears);
        ben.Do(Assert.IsType<UISocialize>(ben.Window).Close);
        park.RunUntil(() => ben.Window is DuelInviteeController);
        // The notice disappears when the player sees the invitation itself.
        park.Run(0.6);
        Assert.False(Hears());

        bool Hears() => ben.Do(
            () => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == "anna邀请你一起玩，正在等你回答"));
    }

    [Fact]
    public void Who_is_called_need_not_answer_once_the_friend_has_come()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => ben.See(anna) is not null);
        park.Run(1);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_called_to_a_friend_who_is_not_there_any_more(bool isAsked)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.See(anna) is null);
        if (!isAsked) ben.Do(() => MainUI.Instance!.OnClickSocialize());
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.Run(3);
        Assert.Equal(isAsked, ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        park.Leave(anna);
        park.Run(1);
        if (!isAsked) ben.Do(ben.Window!.Close);
        park.Run(3);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
    }

    [Fact]
    public void Who_gets_a_gift_in_a_game_need_not_look_for_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.Answer("接受");
        park.Play(SubGameType.Gobang, anna, ben);
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna 送给 你 一个 小红花"));
        Assert.DoesNotContain(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("信", StringComparison.Ordinal));
    }

    [Fact]
    public void Who_is_asked_by_several_at_once_answers_one_after_the_other()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { ben, carl }) player.Do(() => ImManager.Instance.Meet(anna.Uid));
        park.Run(1);
        Assert.Single(anna.World.FindAll<UIMsgSecondaryConfirm>());
        anna.Answer("接受");
        park.RunUntil(() => Knows("ben") || Knows("carl"));
        anna.Answer("接受");
        park.RunUntil(() => Knows("ben") && Knows("carl"));

        bool Knows(string name) => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession(name));
    }

    [Fact]
    public void Two_who_ask_each_other_are_friends_and_nobody_asks_any_more()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var (one, other) in new[] { (anna, ben), (ben, anna) }) one.Do(() => ImManager.Instance.Meet(other.Uid));
        park.RunUntil(() => ben.Window is UISocialize || anna.Window is UISocialize);
        park.Run(1);
        (ben.Window is null ? anna : ben).Press("close");
        park.Run(1);
        Assert.All([anna, ben], player => Assert.Empty(player.World.FindAll<UIMsgSecondaryBtnItem>()));
    }

    [Fact]
    public void Everybody_who_lives_here_becomes_a_friend()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var people = MeetAll();
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        people.AddRange(MeetAll());
        var sessions = anna.Do(() => SocialSessionDataManager.Instance);
        anna.Do(() => sessions.GetSessionDataList(""));
        Assert.Equal(people.Order(), Enumerable.Range(0, sessions.GetSessionDataCount()).Select(i => sessions.GetData(i)!.Name).Order());

        List<string> MeetAll()
        {
            park.Run(1);
            var here = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Select(player => player.playerData).ToList());
            foreach (var one in here) anna.Do(() => ImManager.Instance.Meet(one.uid));
            park.Run(8);
            return here.ConvertAll(one => one.nick_name);
        }
    }

    [Fact]
    public void Friends_write_each_other_also_while_one_is_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // A player can't send messages to someone who isn't a friend.
        Send(anna, "ben", "在吗");
        park.Run(1);
        Assert.Empty(Texts(ben, "anna"));

        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.Answer("接受");
        park.Run(1);
        Send(anna, "ben", "你好");
        park.Run(1);
        Assert.Equal(["你好"], Texts(ben, "anna"));
        Assert.True(ben.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));

        ben.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        Send(anna, "ben", "你去哪里了？");
        park.Run(1);
        var again = park.Join("ben");
        park.RunUntil(() => again.Do(() => SocialSessionDataManager.Instance.GetChatRedNum("anna")) == 2);
        again.Do(() => ImManager.Instance.PullMessageHistory("anna", "", 3));
        park.Run(1);
        Assert.Equal(["你好", "你去哪里了？"], Texts(again, "anna"));
    }

    [Fact]
    public void Whoever_is_blocked_is_told_that_nothing_arrives()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        ben.Do(() => ImManager.Instance.AddToBlack("anna", Assert.True));
        park.Run(1);
        Send(anna, "ben", "喂");
        park.Run(1);
        Assert.True(anna.Do(() => SocialChatMsgDataManager.Instance.GetData("ben").Single().isNotSend));
        Assert.Empty(Texts(ben, "anna"));
    }

    [Fact]
    public void A_voice_is_heard_for_its_time_and_by_nobody_else()
    {
        using var park = new TestPark();
        var sound = new TestSound(park.Clock);
        var (anna, ben, cleo) =
            (park.Join("anna"), park.Join("ben", equip: settings => settings with { Voice = sound }), park.Join("cleo"));
        Partners.Befriend(park, anna, ben);
        var note = new MemoryStream();
        var codec = new VoiceCodec();
        for (var i = 0; i < 100; i++) VoiceNote.Add(note, codec.Encode(new short[IVoiceDevice.FrameLength]));
        anna.Do(() => ImManager.Instance.SendVoice("ben", note.ToArray(), 1));
        park.Run(1);
        var message = ben.Do(() => SocialChatMsgDataManager.Instance.GetData("anna").Single());
        Assert.Equal(2000, message.audioDuration);

        Assert.InRange(Play(ben), 1.9, 2.3);
        Assert.InRange(Play(cleo), 0, 1);

        // Voice messages can play at the same time without cutting each other off.
        Start(ben);
        park.Run(1);
        Start(ben);
        park.Run(1.5);
        Start(ben);
        park.Run(0.5);
        Assert.Equal(4, sound.VoiceCount);

        double Play(ParkPlayer listener)
        {
            var began = park.Clock.GetUtcNow();
            var hasEnded = false;
            Start(listener, _ => hasEnded = true);
            park.RunUntil(() => hasEnded);
            return (park.Clock.GetUtcNow() - began).TotalSeconds;
        }

        void Start(ParkPlayer listener, Action<string>? ended = null) => listener.Do(() =>
        {
            var player = MediaPlayer.Instance.Create(message.voiceUrl)!;
            if (ended is not null) player.SetListenComple(ended);
            player.Start();
        });
    }

    [Fact]
    public void A_gift_to_a_friend_stands_among_their_letters()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        var gift = anna.Do(() => TableManager.Instance.GetGiftByID(100001)!);
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(gift.ID, 1, ben.Uid, DefProto.Type.Egift, null));
        park.Run(1);
        foreach (var (player, other) in new[] { (anna, "ben"), (ben, "anna") })
            Assert.Equal(gift.Name, player.Do(() => SocialChatMsgDataManager.Instance.GetData(other).Single().giftName));
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
        Assert.True(ben.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
    }

    [Fact]
    public void A_friend_is_called_once_and_looked_for_where_they_are()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        anna.Do(() => UISocialize.Open());
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        // The server sends the friend's location with its next answer.
        park.Run(0.5);
        Assert.Equal("该玩家已在星屿游苑中", Choose(menu => menu.OnClickInvite()));

        ben.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        Assert.Equal("目标玩家不在线", Choose(menu => menu.OnClickFindPath()));
        Assert.Equal("当前玩家并未在线", Choose(menu => menu.OnClickInvite()));
        Assert.Equal("请勿短时间内重复邀请", Choose(menu => menu.OnClickInvite()));
        park.Wait(61);
        Assert.Equal("当前玩家并未在线", Choose(menu => menu.OnClickInvite()));

        string Choose(Action<SocialSessionTip> entry)
        {
            anna.Do(() =>
            {
                var window = (UISocialize)anna.Window!;
                window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip();
                entry(window.sessionTip);
            });
            park.Run(0.3);
            return Hint(anna);
        }
    }

    [Fact]
    public void Escape_leaves_the_menu_beside_a_friend_and_then_the_window()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        var window = (UISocialize)anna.Window!;
        anna.Press(window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip);
        anna.Hand.Press(Key.Escape);
        Assert.False(window.sessionTip.Object.IsActive);
        park.Run(0.5);
        Assert.Equal(window, anna.Window);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Who_lives_in_the_park_is_there_for_a_friend_in_the_woods_too()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        park.Wait(70);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        anna.Do(() => UISocialize.Open());
        park.Run(1);
        Assert.Equal(
            SocialSessionDataManager.PlayerState.VMOnLine, anna.Do(() => SocialSessionDataManager.Instance.GetDataUid(Host)!.State));
    }

    [Fact]
    public void A_friend_can_be_given_another_name()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        Assert.Equal("修改成功", Rename("小本"));
        Assert.Equal("小本", anna.Do(() => SocialSessionDataManager.Instance.GetDataUid("ben")!.RemarkName));
        Assert.Equal("不可使用违禁词汇！", Rename("去死"));

        string Rename(string notes)
        {
            anna.Do(() =>
            {
                UISocialize.Open();
                UIManager.Instance.ShowSubPopWindow(UIDef.UIRenamePanel, window =>
                {
                    ((UIRenamePanel)window).input.Value = notes;
                    ((UIRenamePanel)window).OnClickEnsure();
                }, args: new UIRenamePanel.RenameData { Account = "ben" });
            });
            park.Run(0.3);
            return Hint(anna);
        }
    }

    [Fact]
    public void A_message_that_is_taken_back_is_gone_for_both()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        Send(anna, "ben", "写错了");
        park.Run(1);
        anna.Do(() => ImManager.Instance.RevokeMessage(SocialChatMsgDataManager.Instance.GetData("ben").Single()));
        park.Run(1);
        Assert.Empty(Texts(anna, "ben"));
        Assert.Empty(Texts(ben, "anna"));
    }

    /// <summary>The message may also have arrived while the player was offline.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_letter_that_is_taken_back_unread_leaves_no_mark(bool isAway)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        if (isAway) park.Leave(anna);
        Send(ben, "anna", "写错了");
        park.Run(1);
        if (isAway) anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        ben.Do(() => ImManager.Instance.RevokeMessage(SocialChatMsgDataManager.Instance.GetData("anna").Single()));
        park.RunUntil(() => anna.Do(() => !MainUI.Instance!.m_ChatRedObj.IsActive));
    }

    [Fact]
    public void A_letter_that_comes_as_the_window_closes_is_still_unread()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.3, jitter: 0), park.Join("ben", delay: 0));
        Partners.Befriend(park, anna, ben);
        Send(ben, "anna", "在吗");
        park.Run(1);
        OpenLetters(park, anna, "ben");
        Send(ben, "anna", "我在摩天轮下面");
        park.Run(0.1);
        anna.Do(() => anna.Window!.Close());
        park.Run(2);
        park.Leave(anna);
        anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.GetChatRedNum("ben")) == 1);
    }

    /// <summary>The first friend has never written anything. The client must still load the messages of the second one.</summary>
    [Fact]
    public void Older_letters_come_whoever_was_looked_at_before()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo }) Partners.Befriend(park, anna, friend);
        for (var i = 0; i < 6; i++)
        {
            Send(cleo, "anna", $"{i}");
            park.Run(0.5);
        }
        park.Leave(anna);
        anna = park.Join("anna", delay: 0.3, jitter: 0);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 2 });
        var window = (UISocialize)anna.Window!;
        foreach (var friend in new[] { "ben", "cleo" })
        {
            anna.Do(() => window.Select(friend));
            park.Run(0.1);
        }
        // A few messages don't fill the window, so older ones are loaded automatically.
        park.RunUntil(() => Texts(anna, "cleo").Length == 6);
    }

    /// <summary>The list shows the time between some messages. These lines move when older messages are added above.</summary>
    [Fact]
    public void What_is_read_stays_in_view_while_older_letters_come()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        for (var i = 0; i < 20; i++)
        {
            Send(ben, "anna", string.Concat(Enumerable.Repeat($"{i}好", i % 3 == 0 ? 60 : 1)));
            park.Wait(i % 4 == 3 ? 70 : 10);
        }
        park.Leave(anna);
        anna = park.Join("anna", delay: 0.1, jitter: 0.05);
        var window = OpenLetters(park, anna, "ben");
        park.Run(1);
        var list = window.chatList;
        for (var page = 0; page < 3; page++)
        {
            anna.Do(() => list.View.Scrolled = 0);
            park.Run();
            var (read, place) = First();
            var count = Texts(anna, "ben").Length;
            anna.Do(() => list.View.Scrolled = -5);
            park.RunUntil(() => Texts(anna, "ben").Length > count);
            park.Run(0.5);
            var row = list.Rows.Values.Single(row => row.Get<ChatMsgItem>()?.text.Value == read);
            Assert.InRange(place - PlaceOf(row), -10, 10);
        }

        (string Text, float Place) First()
        {
            var row = list.Rows.Values.First(row => row.Get<ChatMsgItem>() is not null);
            return (row.Get<ChatMsgItem>()!.text.Value, PlaceOf(row));
        }

        float PlaceOf(Engine.SceneObject row) => row.Get<UIRect>()!.Offset.Y + list.View.Scrolled;
    }

    [Fact]
    public void An_open_conversation_shows_the_friend_and_the_last_letter_as_they_are()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        Send(ben, "anna", "在吗");
        park.Run(1);
        var window = OpenLetters(park, anna, "ben");
        park.RunUntil(() => window.header.state.stateText.Value == "星屿游苑在线");
        anna.Hand.Write(window.input, "在");
        anna.Hand.Press(Key.Enter);
        // Set the server's clock ahead of the time that the client assumes.
        park.Clock.Set = TimeSpan.FromMinutes(3);
        park.Run(1);
        Assert.Contains(window.chatList.Rows.Values, row => row.Get<ChatMsgItem>()?.text.Value == "在");

        anna.Do(() => GameService.Instance.OnCSSocialFriendNotes("ben", "小本"));
        park.Run(1);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.RunUntil(() => window.header.state.stateText.Value == "在线");
        ben.Do(() => GameService.Instance.TearDown());
        var names = new HashSet<string>();
        park.RunUntil(() =>
        {
            names.Add(window.header.nameText.Value);
            return window.header.state.stateText.Value == "不在这座乐园";
        });
        park.Run(1);
        Assert.Equal(["小本(ben)"], names);
    }

    [Fact]
    public void Two_conversations_opened_quickly_are_both_read()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna", delay: 0.2, jitter: 0.05), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo })
        {
            Partners.Befriend(park, anna, friend);
            Send(friend, "anna", "在吗");
        }
        park.Run(1);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 2 });
        Assert.Equal(2, anna.Read(((UISocialize)anna.Window!).sessionList).Count(words => words == "1"));
        for (var i = 0; i < 2; i++) anna.Press(((UISocialize)anna.Window!).sessionList.Rows[i].Get<SessionItem>()!.OnClickSelect);
        park.Run(2);
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));

        // A conversation with a new message moves to the top, but not while the pointer is on the list.
        var window = (UISocialize)anna.Window!;
        var below = anna.Do(() => SocialSessionDataManager.Instance.CurrentSelectAccount);
        Send(below == "ben" ? ben : cleo, "anna", "快来");
        park.Run(1);
        Assert.True(window.sessionList.Rows[1].Get<SessionItem>()!.selected.IsActive);
        anna.World.Input.Frame.Pointer = default;
        park.Run(0.1);
        Assert.True(window.sessionList.Rows[0].Get<SessionItem>()!.selected.IsActive);
        park.Run(1);
        park.Leave(anna);
        anna = park.Join("anna");
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession("ben")));
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
    }

    /// <summary>
    /// The text field is selected as soon as a conversation opens, but Escape must still close the window. Text that wasn't sent is kept.
    /// </summary>
    [Theory]
    [InlineData("", false)]
    [InlineData("等一下", true)]
    public void Who_has_read_a_letter_leaves_with_one_Escape(string words, bool stays)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Befriend(park, anna, ben);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        var window = Read();
        anna.Hand.Write(window.input, words);
        anna.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.Equal(stays, anna.Window is UISocialize);
        if (stays) anna.Press("close");
        park.RunUntil(() => anna.Window is null);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        Assert.Equal(words, Read().input.Value);

        UISocialize Read()
        {
            park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
            anna.Press(((UISocialize)anna.Window!).sessionList.Rows[0].Get<SessionItem>()!.OnClickSelect);
            park.Run(1);
            return (UISocialize)anna.Window!;
        }
    }

    /// <summary>
    /// The server sends older messages with the newest first, but the oldest must be on top. Messages that the client already has must not
    /// appear twice.
    /// </summary>
    [Fact]
    public void Older_messages_stand_above_and_the_time_after_a_pause()
    {
        using var client = new TestClient();
        var messages = SocialChatMsgDataManager.Instance;
        SocialSessionDataManager.Instance.CurrentSelectAccount = "ben";
        messages.AddChatMsgData("ben", [Message(4, 180_001), Message(5, 180_002)]);
        messages.InsertHistoryChatMsgData("ben", [Message(4, 180_001), Message(3, 120_000), Message(2, 60_000), Message(1, 0)]);
        Assert.Equal(["time", "1", "2", "3", "time", "4", "5"], Enumerable.Range(0, messages.GetChatMsgCount("ben"))
            .Select(i => messages.GetData(i)!).Select(row => row.ChatMsgData?.messageId ?? "time"));
        Assert.Equal("1", messages.GetUpChatMessageId("ben"));

        static ChatMsgData Message(int id, long time) => new() { messageId = $"{id}", timeStamp = time };
    }

    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    public void The_answer_to_a_message_takes_its_place(int flag)
    {
        using var client = new TestClient();
        var messages = SocialChatMsgDataManager.Instance;
        SocialSessionDataManager.Instance.CurrentSelectAccount = "ben";
        var photo = new Sprite(SkiaSharp.SKImage.Create(new SkiaSharp.SKImageInfo(1, 1)));
        messages.AddChatMsgData(
            "ben", [new ChatMsgData { messageId = "3", flag = 7, imageSprite = photo }, new ChatMsgData { messageId = "4" }]);
        messages.SetSendChatMsgData("ben", new ChatMsgData { messageId = "server's" }, flag, true);
        Assert.Equal(flag > 0 ? ["server's", "4"] : ["3", "4"], messages.GetData("ben").Select(message => message.messageId));
        Assert.Equal(flag > 0, messages.GetData("ben")[0].isNotSend);
        Assert.Equal(photo, messages.GetData("ben")[0].imageSprite);
    }

    [Fact]
    public void Friends_in_the_park_come_first_and_are_found_by_either_name()
    {
        using var client = new TestClient();
        var sessions = SocialSessionDataManager.Instance;
        sessions.UpdateAllSessionData([Session("a", "Anna", 1), Session("b", "Ben", 2), Session("c", "Cleo", 3), Session("", "?", 9)]);
        sessions.SetSocialFriendListData(new Dictionary<string, DefProto.Social.Types.PersonInfo>
        {
            ["a"] = new() { SceneId = 7, Notes = "Clever" },
            ["c"] = new(),
        });
        Assert.Equal("acb", Shown(""));
        Assert.Equal("ac", Shown("Cle"));
        Assert.Equal("", Shown("cle"));

        string Shown(string key)
        {
            sessions.GetSessionDataList(key);
            return string.Concat(Enumerable.Range(0, sessions.GetSessionDataCount()).Select(i => sessions.GetData(i)!.Account));
        }

        static SocialSessionDataManager.SessionData Session(string account, string name, long time) =>
            new() { Account = account, Name = name, NewestMsgTime = time };
    }

    private static UISocialize OpenLetters(TestPark park, ParkPlayer player, string account)
    {
        player.Press(player.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => player.Window is UISocialize { sessionList.Rows.Count: > 0 });
        var window = (UISocialize)player.Window!;
        player.Press(window.sessionList.Rows.Values.Select(row => row.Get<SessionItem>()!).First().OnClickSelect);
        park.RunUntil(() => player.Do(() => SocialChatMsgDataManager.Instance.GetChatMsgCount(account)) > 0);
        return window;
    }

    private static string Hint(ParkPlayer player) => player.Do(() => player.World.FindAll<HintText>().Last().m_Text!.Value);

    private static void Send(ParkPlayer player, string account, string text) => player.Do(() =>
    {
        var messages = SocialChatMsgDataManager.Instance;
        messages.AddChatMsgData(
            account, [new ChatMsgData { sendMessageAccount = account, textMsgInfo = text, isSendMsg = true, flag = messages.Flag }]);
        ImManager.Instance.SendIMMessage(account, text, messages.Flag++);
    });

    private static string[] Texts(ParkPlayer player, string account) =>
        player.Do(() => SocialChatMsgDataManager.Instance.GetData(account).Select(message => message.textMsgInfo).ToArray());
}

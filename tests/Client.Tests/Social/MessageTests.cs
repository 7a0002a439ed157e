/*
 * Checks messages, friend requests, invitations, gifts and voice notes between players and
 * residents, and how the message window presents them. Most tests join several clients to one
 * TestPark, act for one player, let park time pass and look at another player's client. The last
 * few use a TestClient and call the message and session managers directly, with no server
 * involved. The helpers at the end open a conversation, send a message as the window would, and
 * read texts or hints. Where a test closes a client and joins again under the same name, it checks
 * what the server has remembered.
 */
using DefProto;
using Platform;
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;

namespace Client.Tests.Social;

public sealed class MessageTests
{
    /// <summary>
    /// The part after the colon is the name that the window's header shows for this resident.
    /// </summary>
    private const string ResidentAccount = "resident:小满";

    [Fact]
    public void Resident_writes_to_a_new_player_and_answers_their_questions()
    {
        using var park = new TestPark(residents: 2);
        var anna = park.Join("anna");
        // The greeting must not come too early: there is no red dot after 40 seconds, and the wait
        // for one starts after 60.
        park.Wait(40);
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        park.Wait(20);
        park.RunUntil(() => anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        // Two residents live in the park, but only one of them may have written, so exactly one
        // row is expected.
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        var window = (UISocialize)anna.Window!;
        anna.Press(window.sessionList.Rows[0].Get<SessionItem>()!.OnClickSelect);
        park.Run(1);
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        Assert.Equal("小满", window.header.nameText.Value);
        Assert.Single(GetMessageTexts(anna, ResidentAccount));

        anna.Do(() =>
        {
            window.input.Value = "你叫什么名字？";
            window.OnClickSendMsg();
        });
        // No park time has passed since the click, so the player's own message must be listed
        // without waiting for the server.
        Assert.Equal("你叫什么名字？", GetMessageTexts(anna, ResidentAccount).Last());
        park.RunUntil(() => GetMessageTexts(anna, ResidentAccount).Last().StartsWith("我是小满", StringComparison.Ordinal));
        park.Run(0.2);
        // The player's own messages must be on the right.
        var atRight = anna.Do(() => window.chatList.Rows.Values.Select(row => row.Get<ChatMsgItem>()).OfType<ChatMsgItem>()
            .Where(item => item.head.Transform.Position.X > window.chatList.Transform.Position.X).Select(item => item.text.Value).ToList());
        Assert.Equal(["你叫什么名字？"], atRight);

        // Messages must remain marked as read, even if the player quits while the window is open.
        park.Run(0.5);
        park.CloseClient(anna);
        anna = park.Join("anna");
        // The dot is also off before the sessions have loaded, so the check below means something
        // only once this conversation is back.
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession(ResidentAccount)));
        Assert.False(anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
    }

    [Fact]
    public void Friend_request_waits_until_the_player_returns_from_a_game()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Gobang, ben);
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        // The request gets a second to arrive while Ben is still in his game, so that it really
        // has to wait for his return.
        park.Run(1);
        ben.Do(SubGameNavigation.ReturnToPark);
        ben.AnswerQuestion("接受");
        park.RunUntil(() => ben.Do(() => SocialSessionDataManager.Instance.IsContainsSession("anna")));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Friend_request_waits_until_the_player_has_finished_travelling(bool playsGame)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Press("传送");
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        park.Run(1);
        // There are two ways to end the journey: by playing a game and coming back, or by choosing
        // the park in the travel window. The request that arrived meanwhile must be asked after
        // either of them.
        if (playsGame)
        {
            park.Play(SubGameType.Gobang, ben);
            ben.Do(SubGameNavigation.ReturnToPark);
        }
        else
        {
            ben.Press(Assert.IsType<TransferSceneController>(ben.Window).OnClickMain);
        }
        ben.AnswerQuestion("接受");
        park.RunUntil(() => ben.Do(() => SocialSessionDataManager.Instance.IsContainsSession("anna")));
    }

    [Fact]
    public void Player_sees_a_new_message_while_writing_to_another_friend()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo }) Partners.MakeFriends(park, anna, friend);
        anna.Do(() => UISocialize.Open("ben"));
        // The focused input is what makes Anna count as writing to Ben.
        park.RunUntil(() => anna.Window is UISocialize { input.IsFocused: true });
        // Ben writes before Cleo, so by the time Cleo's notice is visible, a notice for Ben's
        // message would normally have appeared as well.
        SendMessage(ben, "anna", "在吗");
        SendMessage(cleo, "anna", "快来");
        park.RunUntil(() => anna.ReadTexts().Contains("cleo：快来"));
        Assert.DoesNotContain("ben：在吗", anna.ReadTexts());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_outside_the_park_can_answer_messages_and_is_told_about_invitations(bool isAtDogHome)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.3));
        Partners.MakeFriends(park, anna, ben);
        if (isAtDogHome) ben.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        else park.Play(SubGameType.Gobang, ben);
        park.Run(1);
        SendMessage(anna, "ben", "快来");
        WaitForNotice("anna：快来");
        // The reply button on the notice must open the conversation with the input focused,
        // because the text is typed below without clicking anything.
        ben.Press("回信");
        park.RunUntil(() => ben.Window is UISocialize { input.IsFocused: true });
        ben.Hand.TypeText("好");
        ben.Hand.Press(Key.Enter);
        // Anna's list holds her own message followed by the answer, so this checks the order as
        // well as the delivery.
        park.RunUntil(() => GetMessageTexts(anna, "ben").SequenceEqual(["快来", "好"]));
        ben.Press("close");
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "park" }, "ben"));
        WaitForNotice("anna邀请你一起玩，回到乐园就能找到TA");
        // After returning from the dog's home, the player must not be asked whether to go to the park.
        if (!isAtDogHome) return;
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(1);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());

        // Compares the whole text of a notice, so a notice with other wording or another sender
        // doesn't end the wait.
        void WaitForNotice(string expectedText) => park.RunUntil(
            () => ben.Do(() => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == expectedText)));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Busy_player_is_told_about_an_invitation_at_once_and_can_accept_it_later(bool isOnRide)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        if (isOnRide)
        {
            ben.WalkInto("ParkCarouselCollider");
            ben.AnswerQuestion("出发！");
        }
        else
        {
            ben.Do(() => MainUI.Instance!.OnClickSocialize());
        }
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Waits for both conditions: Ben must be busy in the intended way, and Anna must have left
        // his scene, since an invitation only makes sense from elsewhere.
        park.RunUntil(() => ben.Self!.IsPlayRideAnim == isOnRide && ben.See(anna) is null);
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.RunUntil(() => ben.Do(
            () => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == "anna邀请你一起玩，忙完就能去找TA")));
        // While Ben is busy he gets only the notice. The question itself must not open over the
        // ride or the message window.
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
        // Ending whatever kept Ben busy must bring up the question that was held back, which is
        // answered below.
        if (isOnRide) ben.Do(() => SceneParkController.SelfLeaveCarousel());
        else ben.Do(Assert.IsType<UISocialize>(ben.Window).Close);
        ben.AnswerQuestion("立即前往");
    }

    [Fact]
    public void Player_is_told_about_an_invitation_while_reading_messages()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => MainUI.Instance!.OnClickSocialize());
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(IsNoticeVisible);
        // Closing the message window is what releases the waiting invitation, so the duel window
        // must open without another request from Anna.
        ben.Do(Assert.IsType<UISocialize>(ben.Window).Close);
        park.RunUntil(() => ben.Window is DuelInviteeController);
        // The notice about an invitation must disappear when the invitation itself opens.
        park.Run(0.6);
        Assert.False(IsNoticeVisible());

        bool IsNoticeVisible() => ben.Do(
            () => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(text => text.Value == "anna邀请你一起玩，正在等你回答"));
    }

    [Fact]
    public void Invitation_closes_when_the_inviter_comes_to_the_player()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.RunUntil(() => ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        // The invitation asks Ben to come to Anna's scene. Once she is back in his, there is
        // nowhere left to go, so the open question must vanish unanswered.
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => ben.See(anna) is not null);
        park.Run(1);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Invitation_disappears_when_the_inviter_goes_offline(bool isInvitationOpen)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => ben.See(anna) is null);
        // An open message window holds the invitation back, which gives the second case: one that
        // is still waiting when Anna goes offline.
        if (!isInvitationOpen) ben.Do(() => MainUI.Instance!.OnClickSocialize());
        park.Run(1);
        anna.Do(() => GameService.Instance.CSUserSceneInvite(anna.Uid, ben.Uid, new DefProto.Scene { SceneType = "main" }, "ben"));
        park.Run(3);
        // Confirms the starting point of each case. Without this, the final check could pass
        // because no invitation had ever arrived.
        Assert.Equal(isInvitationOpen, ben.World.FindAll<UIMsgSecondaryConfirm>().Any());
        park.CloseClient(anna);
        park.Run(1);
        // Closing the window would normally bring up the waiting invitation. As the inviter is
        // gone, it must have been dropped.
        if (!isInvitationOpen) ben.Do(ben.Window!.Close);
        park.Run(3);
        Assert.Empty(ben.World.FindAll<UIMsgSecondaryConfirm>());
    }

    [Fact]
    public void Gift_during_a_game_is_announced_without_asking_the_player_to_read_messages()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.AnswerQuestion("接受");
        park.Play(SubGameType.Gobang, anna, ben);
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna 送给 你 一个 小红花"));
        // The gift also lands in the conversation, but no hint may point a playing Ben there. Any
        // hint that contains the character for a letter or message would fail this check.
        Assert.DoesNotContain(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("信", StringComparison.Ordinal));
    }

    [Fact]
    public void Friend_requests_that_arrive_together_are_shown_one_at_a_time()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { ben, carl }) player.Do(() => ImManager.Instance.Meet(anna.Uid));
        park.Run(1);
        // Both requests have had a second to arrive, yet only one question may be open.
        Assert.Single(anna.World.FindAll<UIMsgSecondaryConfirm>());
        anna.AnswerQuestion("接受");
        // Which request came first isn't fixed, so either friend will do here. The second answer
        // must then complete the other one.
        park.RunUntil(() => HasConversation("ben") || HasConversation("carl"));
        anna.AnswerQuestion("接受");
        park.RunUntil(() => HasConversation("ben") && HasConversation("carl"));

        bool HasConversation(string name) => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession(name));
    }

    [Fact]
    public void Players_who_send_each_other_friend_requests_become_friends_at_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Both requests go out before any park time is run between them, so neither player has
        // seen the other's when sending their own.
        foreach (var (sender, receiver) in new[] { (anna, ben), (ben, anna) }) sender.Do(() => ImManager.Instance.Meet(receiver.Uid));
        // The conversation may open for either player, so the test accepts both and closes it for
        // whoever has it.
        park.RunUntil(() => ben.Window is UISocialize || anna.Window is UISocialize);
        park.Run(1);
        (ben.Window is null ? anna : ben).Press("close");
        park.Run(1);
        // Crossed requests must cancel out. A question left over for either player would ask them
        // to accept someone who is already their friend.
        Assert.All([anna, ben], player => Assert.Empty(player.World.FindAll<UIMsgSecondaryBtnItem>()));
    }

    [Fact]
    public void Every_resident_accepts_a_friend_request()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var people = BefriendEveryone();
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // The scene type may change before the player exists in the new scene, so both are awaited
        // before the residents there are collected.
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        people.AddRange(BefriendEveryone());
        var sessions = anna.Do(() => SocialSessionDataManager.Instance);
        // Searching with an empty key builds the full list, which the count and the indexed reads
        // below then go through.
        anna.Do(() => sessions.GetSessionDataList(""));
        // Both sides are sorted because the list has its own order. Duplicates count too, so a
        // resident who was met in both scenes or listed twice would fail the test.
        Assert.Equal(people.Order(), Enumerable.Range(0, sessions.GetSessionDataCount()).Select(i => sessions.GetData(i)!.Name).Order());

        List<string> BefriendEveryone()
        {
            park.Run(1);
            // The residents are copied to a list first, because the set of other players can
            // change while the park runs.
            var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Select(player => player.playerData).ToList());
            foreach (var resident in residents) anna.Do(() => ImManager.Instance.Meet(resident.uid));
            // Residents don't answer at once, so they get eight seconds before their sessions are
            // expected.
            park.Run(8);
            return residents.ConvertAll(resident => resident.nick_name);
        }
    }

    [Fact]
    public void Friend_gets_messages_that_were_sent_while_they_were_offline()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // A player can't send messages to someone who isn't a friend.
        SendMessage(anna, "ben", "在吗");
        park.Run(1);
        Assert.Empty(GetMessageTexts(ben, "anna"));

        anna.Do(() => ImManager.Instance.Meet(ben.Uid));
        ben.AnswerQuestion("接受");
        park.Run(1);
        SendMessage(anna, "ben", "你好");
        park.Run(1);
        Assert.Equal(["你好"], GetMessageTexts(ben, "anna"));
        Assert.True(ben.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));

        // Only the connection is torn down. The old client object stays, which is why the new one
        // gets its own variable.
        ben.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        SendMessage(anna, "ben", "你去哪里了？");
        park.Run(1);
        var again = park.Join("ben");
        // Ben never opened the conversation, so the message from before he left still counts: one
        // from then and one sent while he was away make two.
        park.RunUntil(() => again.Do(() => SocialSessionDataManager.Instance.GetChatRedNum("anna")) == 2);
        again.Do(() => ImManager.Instance.PullMessageHistory("anna", "", 3));
        park.Run(1);
        Assert.Equal(["你好", "你去哪里了？"], GetMessageTexts(again, "anna"));
    }

    [Fact]
    public void Blocked_player_sees_that_their_message_was_not_delivered()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        // Assert.True is handed over as the callback, so the test fails if the block is reported
        // as unsuccessful.
        ben.Do(() => ImManager.Instance.AddToBlack("anna", Assert.True));
        park.Run(1);
        SendMessage(anna, "ben", "喂");
        park.Run(1);
        // Anna keeps her own copy, marked as not sent, while Ben's list stays empty.
        Assert.True(anna.Do(() => SocialChatMsgDataManager.Instance.GetData("ben").Single().isNotSend));
        Assert.Empty(GetMessageTexts(ben, "anna"));
    }

    [Fact]
    public void Voice_message_plays_in_full_but_only_for_its_recipient()
    {
        using var park = new TestPark();
        // The sound device runs on the park's clock, so playback takes park time and can be
        // measured exactly. Only Ben's client gets this device.
        var sound = new TestSound(park.Clock);
        var (anna, ben, cleo) =
            (park.Join("anna"), park.Join("ben", configure: settings => settings with { Voice = sound }), park.Join("cleo"));
        Partners.MakeFriends(park, anna, ben);
        var note = new MemoryStream();
        var codec = new VoiceCodec();
        for (var i = 0; i < 100; i++) VoiceNote.AddPacket(note, codec.Encode(new short[IVoiceDevice.FrameLength]));
        anna.Do(() => ImManager.Instance.SendVoice("ben", note.ToArray(), 1));
        park.Run(1);
        var message = ben.Do(() => SocialChatMsgDataManager.Instance.GetData("anna").Single());
        // The note has 100 packets and the duration is 2000, so each packet stands for 20
        // milliseconds of sound.
        Assert.Equal(2000, message.audioDuration);

        Assert.InRange(MeasurePlayback(ben), 1.9, 2.3);
        // Cleo isn't the recipient. Her player must still report an end, but well before the two
        // seconds of the note are over.
        Assert.InRange(MeasurePlayback(cleo), 0, 1);

        // A voice message must play each time, even if an earlier playback hasn't ended.
        StartPlayback(ben);
        park.Run(1);
        // The note lasts two seconds and this starts after one, so the first playback is still
        // going. The next start, 1.5 seconds later, overlaps with this one in the same way.
        StartPlayback(ben);
        park.Run(1.5);
        StartPlayback(ben);
        park.Run(0.5);
        // Ben's measured playback and the three overlapping ones make four. Cleo's doesn't count,
        // because it didn't use this device.
        Assert.Equal(4, sound.VoiceCount);

        double MeasurePlayback(ParkPlayer listener)
        {
            var began = park.Clock.GetUtcNow();
            var hasEnded = false;
            StartPlayback(listener, _ => hasEnded = true);
            park.RunUntil(() => hasEnded);
            return (park.Clock.GetUtcNow() - began).TotalSeconds;
        }

        void StartPlayback(ParkPlayer listener, Action<string>? ended = null) => listener.Do(() =>
        {
            var player = MediaPlayer.Instance.Create(message.voiceUrl)!;
            // The listener is added before the start, so that a playback which ends at once is
            // still noticed.
            if (ended is not null) player.AddCompletedListener(ended);
            player.Start();
        });
    }

    [Fact]
    public void Gift_to_a_friend_appears_in_their_conversation()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        var gift = anna.Do(() => TableManager.Instance.GetGiftByID(100001)!);
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(gift.ID, 1, ben.Uid, DefProto.Type.Egift, null));
        park.Run(1);
        foreach (var (player, other) in new[] { (anna, "ben"), (ben, "anna") })
            Assert.Equal(gift.Name, player.Do(() => SocialChatMsgDataManager.Instance.GetData(other).Single().giftName));
        // The gift appears for both players, but only the one who received it may have something
        // unread.
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
        Assert.True(ben.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
    }

    [Fact]
    public void Friend_can_be_invited_only_once_a_minute_from_the_message_window()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        anna.Do(() => UISocialize.Open());
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        // Wait until the server has sent the friend's location.
        park.Run(0.5);
        // Ben is in the same scene, so there is nothing to invite him to. This refusal must not
        // start the one-minute limit, or the first invitation after he goes offline would be
        // answered differently.
        Assert.Equal("该玩家已在星屿游苑中", ClickMenuItem(menu => menu.OnClickInvite()));

        ben.Do(() => GameService.Instance.TearDown());
        park.Run(1);
        // Looking for the way to an offline friend gives its own hint and doesn't use up the
        // invitation.
        Assert.Equal("目标玩家不在线", ClickMenuItem(menu => menu.OnClickFindPath()));
        // The invitation fails because Ben is offline, but it still counts: the next one, less
        // than a second later, is refused as a repeat.
        Assert.Equal("当前玩家并未在线", ClickMenuItem(menu => menu.OnClickInvite()));
        Assert.Equal("请勿短时间内重复邀请", ClickMenuItem(menu => menu.OnClickInvite()));
        // Just over a minute has to pass before the same click gives the offline hint again.
        park.Wait(61);
        Assert.Equal("当前玩家并未在线", ClickMenuItem(menu => menu.OnClickInvite()));

        string ClickMenuItem(Action<SocialSessionTip> clickItem)
        {
            anna.Do(() =>
            {
                var window = (UISocialize)anna.Window!;
                window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip();
                clickItem(window.sessionTip);
            });
            // The hint may need an answer from the server, so a moment passes before the latest
            // one is read.
            park.Run(0.3);
            return GetLastHintText(anna);
        }
    }

    /// <summary>There are several scenes of the same type if the park is crowded.</summary>
    [Fact]
    public void Player_can_go_to_a_friend_in_another_scene_of_the_same_type()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        long uid = 0;
        // Opens a second park scene on the server and keeps its Uid, because that is what tells
        // the two scenes apart when their type is the same.
        park.Server.Invoke(() => uid = park.Server.Get<Server.Scenes>().OpenScene("park", isPublic: true).Uid);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, uid, null));
        // Ben must have left Anna's sight first, or the final wait would be over before she had
        // travelled.
        park.RunUntil(() => anna.See(ben) is null);
        anna.Do(() => UISocialize.Open());
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        park.Run(0.5);
        anna.Do(() =>
        {
            var window = (UISocialize)anna.Window!;
            window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip();
            window.sessionTip.OnClickFindPath();
        });
        park.RunUntil(() => anna.See(ben) is not null);
    }

    [Fact]
    public void Escape_closes_a_friends_menu_before_it_closes_the_message_window()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
        var window = (UISocialize)anna.Window!;
        anna.Press(window.sessionList.Rows[0].Get<SessionItem>()!.ShowTip);
        // The first Escape must reach only the menu. The window is checked half a second later, in
        // case it would close with a delay.
        anna.Hand.Press(Key.Escape);
        Assert.False(window.sessionTip.Object.IsActive);
        park.Run(0.5);
        Assert.Equal(window, anna.Window);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Resident_of_the_park_is_shown_as_online_to_a_player_in_the_woods()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // The resident needs this long to write to Anna first. Without that message there would be
        // no session whose state could be read.
        park.Wait(70);
        // Anna leaves for another scene, so the resident's state can't come from seeing them
        // nearby.
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        anna.Do(() => UISocialize.Open());
        park.Run(1);
        Assert.Equal(
            SocialSessionDataManager.PlayerState.VMOnLine,
            anna.Do(() => SocialSessionDataManager.Instance.GetDataUid(ResidentAccount)!.State));
    }

    [Fact]
    public void Player_can_give_a_friend_a_nickname()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        Assert.Equal("修改成功", Rename("小本"));
        Assert.Equal("小本", anna.Do(() => SocialSessionDataManager.Instance.GetDataUid("ben")!.RemarkName));
        // A nickname with a forbidden word must be refused with its own hint.
        Assert.Equal("不可使用违禁词汇！", Rename("去死"));

        // Opens the panel over the message window, fills it in as soon as it is ready and returns
        // the hint that answers the attempt.
        string Rename(string newName)
        {
            anna.Do(() =>
            {
                UISocialize.Open();
                UIManager.Instance.ShowSubPopWindow(UIDef.UIRenamePanel, window =>
                {
                    ((UIRenamePanel)window).input.Value = newName;
                    ((UIRenamePanel)window).OnClickEnsure();
                }, args: new UIRenamePanel.RenameData { Account = "ben" });
            });
            park.Run(0.3);
            return GetLastHintText(anna);
        }
    }

    [Fact]
    public void Withdrawn_message_disappears_for_both_players()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        SendMessage(anna, "ben", "写错了");
        park.Run(1);
        // Single also checks that Anna has exactly one message, so the right one is withdrawn.
        anna.Do(() => ImManager.Instance.RevokeMessage(SocialChatMsgDataManager.Instance.GetData("ben").Single()));
        park.Run(1);
        Assert.Empty(GetMessageTexts(anna, "ben"));
        Assert.Empty(GetMessageTexts(ben, "anna"));
    }

    /// <param name="isOffline">Whether the message arrives while the player is offline.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Unread_mark_disappears_when_the_message_is_withdrawn(bool isOffline)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        if (isOffline) park.CloseClient(anna);
        SendMessage(ben, "anna", "写错了");
        park.Run(1);
        if (isOffline) anna = park.Join("anna");
        // The mark must be seen first, or the wait for its disappearance would end at once. In the
        // offline case this runs on the new client, as the lambda reads the reassigned variable.
        park.RunUntil(() => anna.Do(() => MainUI.Instance!.m_ChatRedObj.IsActive));
        ben.Do(() => ImManager.Instance.RevokeMessage(SocialChatMsgDataManager.Instance.GetData("anna").Single()));
        park.RunUntil(() => anna.Do(() => !MainUI.Instance!.m_ChatRedObj.IsActive));
    }

    [Fact]
    public void Message_stays_unread_when_it_arrives_while_the_window_is_closing()
    {
        using var park = new TestPark();
        // Without jitter the timing is predictable: a message needs 0.3 seconds on Anna's side, so
        // it is still on its way when the window closes after 0.1.
        var (anna, ben) = (park.Join("anna", delay: 0.3, jitter: 0), park.Join("ben", delay: 0));
        Partners.MakeFriends(park, anna, ben);
        SendMessage(ben, "anna", "在吗");
        park.Run(1);
        OpenConversation(park, anna, "ben");
        SendMessage(ben, "anna", "我在摩天轮下面");
        park.Run(0.1);
        anna.Do(() => anna.Window!.Close());
        park.Run(2);
        park.CloseClient(anna);
        anna = park.Join("anna");
        // Joining again shows the server's count. The first message was read in the open window
        // and the second arrived too late, so exactly one must be left.
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.GetChatRedNum("ben")) == 1);
    }

    [Fact]
    public void Older_messages_are_loaded_after_opening_an_empty_conversation()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo }) Partners.MakeFriends(park, anna, friend);
        for (var i = 0; i < 6; i++)
        {
            SendMessage(cleo, "anna", $"{i}");
            park.Run(0.5);
        }
        park.CloseClient(anna);
        // The delay makes the answer for Ben's empty conversation arrive after Cleo's has been
        // selected 0.1 seconds later. That late answer must not stop Cleo's older messages from
        // loading.
        anna = park.Join("anna", delay: 0.3, jitter: 0);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 2 });
        var window = (UISocialize)anna.Window!;
        foreach (var friend in new[] { "ben", "cleo" })
        {
            anna.Do(() => window.SelectFriend(friend));
            park.Run(0.1);
        }
        // A few messages don't fill the window, so older ones are loaded automatically.
        park.RunUntil(() => GetMessageTexts(anna, "cleo").Length == 6);
    }

    /// <summary>Rows that show the time may move when older messages are added, but messages must not.</summary>
    [Fact]
    public void Visible_messages_stay_in_place_when_older_ones_are_loaded()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        for (var i = 0; i < 20; i++)
        {
            // Every third message is repeated 60 times, so the rows differ in height. The number
            // at the front keeps the texts unique, which lets a row be found again by its text.
            SendMessage(ben, "anna", string.Concat(Enumerable.Repeat($"{i}好", i % 3 == 0 ? 60 : 1)));
            // After every fourth message the pause is 70 seconds instead of 10, which is long
            // enough for a row with the time to appear in between.
            park.Wait(i % 4 == 3 ? 70 : 10);
        }
        park.CloseClient(anna);
        anna = park.Join("anna", delay: 0.1, jitter: 0.05);
        var window = OpenConversation(park, anna, "ben");
        park.Run(1);
        var list = window.chatList;
        for (var page = 0; page < 3; page++)
        {
            anna.Do(() => list.View.Scrolled = 0);
            park.Run();
            var (read, place) = GetFirstMessage();
            var count = GetMessageTexts(anna, "ben").Length;
            // Scrolling past the top is what asks for older messages.
            anna.Do(() => list.View.Scrolled = -5);
            park.RunUntil(() => GetMessageTexts(anna, "ben").Length > count);
            park.Run(0.5);
            // Rows are looked up again by text, because adding messages above may change their
            // keys and objects.
            var row = list.Rows.Values.Single(row => row.Get<ChatMsgItem>()?.text.Value == read);
            // The position includes the scrolling, so it stays equal only if the list scrolls by
            // as much as was added above. Ten units of difference are tolerated.
            Assert.InRange(place - GetRowPosition(row), -10, 10);
        }

        (string Text, float Place) GetFirstMessage()
        {
            var row = list.Rows.Values.First(row => row.Get<ChatMsgItem>() is not null);
            return (row.Get<ChatMsgItem>()!.text.Value, GetRowPosition(row));
        }

        float GetRowPosition(Engine.SceneObject row) => row.Get<UIRect>()!.Offset.Y + list.View.Scrolled;
    }

    [Fact]
    public void Open_conversation_shows_the_friends_current_name_and_status()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        SendMessage(ben, "anna", "在吗");
        park.Run(1);
        var window = OpenConversation(park, anna, "ben");
        park.RunUntil(() => window.header.state.stateText.Value == "星屿游苑在线");
        anna.Hand.ReplaceText(window.input, "在");
        anna.Hand.Press(Key.Enter);
        // The sent message must stay in the list even if the server's clock is ahead of the client's.
        park.Clock.Offset = TimeSpan.FromMinutes(3);
        park.Run(1);
        Assert.Contains(window.chatList.Rows.Values, row => row.Get<ChatMsgItem>()?.text.Value == "在");

        // The nickname is set while the conversation is open, so the header has to pick it up
        // without being reopened.
        anna.Do(() => GameService.Instance.OnCSSocialFriendNotes("ben", "小本"));
        park.Run(1);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.RunUntil(() => window.header.state.stateText.Value == "在线");
        ben.Do(() => GameService.Instance.TearDown());
        var names = new HashSet<string>();
        // The name is collected at each poll while the status changes from online to away. A
        // single entry at the end proves that the header never fell back to another name in
        // between.
        park.RunUntil(() =>
        {
            names.Add(window.header.nameText.Value);
            return window.header.state.stateText.Value == "不在这座乐园";
        });
        park.Run(1);
        Assert.Equal(["小本(ben)"], names);
    }

    [Fact]
    public void Conversations_opened_in_quick_succession_are_both_marked_as_read()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna", delay: 0.2, jitter: 0.05), park.Join("ben"), park.Join("cleo"));
        foreach (var friend in new[] { ben, cleo })
        {
            Partners.MakeFriends(park, anna, friend);
            SendMessage(friend, "anna", "在吗");
        }
        park.Run(1);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 2 });
        // Each row shows its own number of unread messages, so two texts of "1" mean one for each
        // friend.
        Assert.Equal(2, anna.ReadTexts(((UISocialize)anna.Window!).sessionList).Count(words => words == "1"));
        // The second row is clicked without waiting for the server's reply to the first, which
        // Anna's delay of 0.2 seconds keeps on its way.
        for (var i = 0; i < 2; i++) anna.Press(((UISocialize)anna.Window!).sessionList.Rows[i].Get<SessionItem>()!.OnClickSelect);
        park.Run(2);
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));

        // A conversation with a new message must move to the top, but not while the pointer is on the list.
        var window = (UISocialize)anna.Window!;
        // The second row was clicked last, so the selected conversation is the lower one, the only
        // one that can move up.
        var below = anna.Do(() => SocialSessionDataManager.Instance.CurrentSelectAccount);
        SendMessage(below == "ben" ? ben : cleo, "anna", "快来");
        park.Run(1);
        Assert.True(window.sessionList.Rows[1].Get<SessionItem>()!.selected.IsActive);
        // The clicks left the pointer on the list, which held the order. Moving it away must let
        // the conversation rise to the top.
        anna.World.Input.Frame.PointerPosition = default;
        park.Run(0.1);
        Assert.True(window.sessionList.Rows[0].Get<SessionItem>()!.selected.IsActive);
        park.Run(1);
        park.CloseClient(anna);
        anna = park.Join("anna");
        // The session must be loaded before the check below, because an empty list has nothing
        // unread either.
        park.RunUntil(() => anna.Do(() => SocialSessionDataManager.Instance.IsContainsSession("ben")));
        Assert.False(anna.Do(() => SocialSessionDataManager.Instance.GetAllChatRedNum()));
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("等一下", true)]
    public void Escape_closes_the_message_window_only_when_nothing_is_written(string unsentText, bool staysOpen)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeFriends(park, anna, ben);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        var window = OpenFirstConversation();
        anna.Hand.ReplaceText(window.input, unsentText);
        anna.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.Equal(staysOpen, anna.Window is UISocialize);
        // With unsent text Escape has no effect on the window, so the close button is used to get
        // both cases to the same point.
        if (staysOpen) anna.Press("close");
        park.RunUntil(() => anna.Window is null);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickSocialize);
        // The unsent text must be back when the conversation is opened again, and an empty input
        // must stay empty.
        Assert.Equal(unsentText, OpenFirstConversation().input.Value);

        UISocialize OpenFirstConversation()
        {
            park.RunUntil(() => anna.Window is UISocialize { sessionList.Rows.Count: 1 });
            anna.Press(((UISocialize)anna.Window!).sessionList.Rows[0].Get<SessionItem>()!.OnClickSelect);
            park.Run(1);
            return (UISocialize)anna.Window!;
        }
    }

    /// <summary>The server sends older messages in reverse order, and may repeat some that the client already has.</summary>
    [Fact]
    public void Older_messages_are_added_at_the_top_and_the_time_is_shown_after_a_pause()
    {
        using var client = new TestClient();
        var messages = SocialChatMsgDataManager.Instance;
        SocialSessionDataManager.Instance.CurrentSelectAccount = "ben";
        messages.AddChatMsgData("ben", [CreateMessage(4, 180_001), CreateMessage(5, 180_002)]);
        // The history arrives newest first and repeats message 4, which must not be listed twice.
        messages.InsertHistoryChatMsgData(
            "ben", [CreateMessage(4, 180_001), CreateMessage(3, 120_000), CreateMessage(2, 60_000), CreateMessage(1, 0)]);
        // The first row shows the time, and so does a gap of more than a minute. From 3 to 4 it is
        // 180,001 - 120,000 = 60,001 milliseconds, which is enough, while the 60,000 between 1, 2
        // and 3 are not. Rows without message data are the ones that show the time.
        Assert.Equal(["time", "1", "2", "3", "time", "4", "5"], Enumerable.Range(0, messages.GetChatMsgCount("ben"))
            .Select(i => messages.GetData(i)!).Select(row => row.ChatMsgData?.messageId ?? "time"));
        // The oldest message must be the reference point after the insertion, not the one that was
        // at the top before.
        Assert.Equal("1", messages.GetUpChatMessageId("ben"));

        static ChatMsgData CreateMessage(int id, long time) => new() { messageId = $"{id}", timeStamp = time };
    }

    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    public void Servers_version_of_a_sent_message_replaces_the_local_one(int flag)
    {
        using var client = new TestClient();
        var messages = SocialChatMsgDataManager.Instance;
        SocialSessionDataManager.Instance.CurrentSelectAccount = "ben";
        var photo = new Sprite(SkiaSharp.SKImage.Create(new SkiaSharp.SKImageInfo(1, 1)));
        // The first message carries flag 7 and the second sets none. Flag 7 must therefore replace
        // only the first, and flag 0 must replace nothing, not even the message without a flag.
        messages.AddChatMsgData(
            "ben", [new ChatMsgData { messageId = "3", flag = 7, imageSprite = photo }, new ChatMsgData { messageId = "4" }]);
        messages.SetSendChatMsgData("ben", new ChatMsgData { messageId = "server's" }, flag, true);
        Assert.Equal(flag > 0 ? ["server's", "4"] : ["3", "4"], messages.GetData("ben").Select(message => message.messageId));
        Assert.Equal(flag > 0, messages.GetData("ben")[0].isNotSend);
        // The server's version comes without a picture, so the one from the local message must be
        // carried over.
        Assert.Equal(photo, messages.GetData("ben")[0].imageSprite);
    }

    [Fact]
    public void Friends_in_the_park_are_listed_first_and_found_by_name_or_nickname()
    {
        using var client = new TestClient();
        var sessions = SocialSessionDataManager.Instance;
        // The session with an empty account must be left out, although it has the newest message.
        sessions.UpdateAllSessionData(
            [CreateSession("a", "Anna", 1), CreateSession("b", "Ben", 2), CreateSession("c", "Cleo", 3), CreateSession("", "?", 9)]);
        sessions.SetSocialFriendListData(new Dictionary<string, DefProto.Social.Types.PersonInfo>
        {
            ["a"] = new() { SceneId = 7, Notes = "Clever" },
            ["c"] = new(),
        });
        // Anna comes first because she is in a scene, although her message is the oldest. The
        // others follow by their newest message: 3 for Cleo, then 2 for Ben.
        Assert.Equal("acb", FindAccounts(""));
        // The key matches Anna by her nickname "Clever" and Cleo by name. The lower-case key below
        // finds nobody, so case matters.
        Assert.Equal("ac", FindAccounts("Cle"));
        Assert.Equal("", FindAccounts("cle"));

        string FindAccounts(string key)
        {
            sessions.GetSessionDataList(key);
            return string.Concat(Enumerable.Range(0, sessions.GetSessionDataCount()).Select(i => sessions.GetData(i)!.Account));
        }

        static SocialSessionDataManager.SessionData CreateSession(string account, string name, long time) =>
            new() { Account = account, Name = name, NewestMsgTime = time };
    }

    /// <summary>
    /// Selects the top row of the list, so the friend must be listed first. The account only serves
    /// to wait for the messages, so there must be at least one or the wait can't succeed.
    /// </summary>
    private static UISocialize OpenConversation(TestPark park, ParkPlayer player, string friendAccount)
    {
        player.Press(player.Do(() => MainUI.Instance!).OnClickSocialize);
        park.RunUntil(() => player.Window is UISocialize { sessionList.Rows.Count: > 0 });
        var window = (UISocialize)player.Window!;
        player.Press(window.sessionList.Rows.Values.Select(row => row.Get<SessionItem>()!).First().OnClickSelect);
        park.RunUntil(() => player.Do(() => SocialChatMsgDataManager.Instance.GetChatMsgCount(friendAccount)) > 0);
        return window;
    }

    /// <summary>
    /// Last throws if no hint is present, so a missing hint fails the test instead of giving an
    /// empty text.
    /// </summary>
    private static string GetLastHintText(ParkPlayer player) => player.Do(() => player.World.FindAll<HintText>().Last().m_Text!.Value);

    /// <summary>
    /// Adds the local copy first and then sends, as both must carry the same flag for the server's
    /// version to find the copy it replaces. The flag goes up only after it has been passed on, so
    /// the next message gets a new one.
    /// </summary>
    private static void SendMessage(ParkPlayer sender, string recipientAccount, string text) => sender.Do(() =>
    {
        var messages = SocialChatMsgDataManager.Instance;
        messages.AddChatMsgData(
            recipientAccount,
            [new ChatMsgData { sendMessageAccount = recipientAccount, textMsgInfo = text, isSendMsg = true, flag = messages.Flag }]);
        ImManager.Instance.SendIMMessage(recipientAccount, text, messages.Flag++);
    });

    /// <summary>
    /// Returns the texts of both sides of the conversation in list order. The array is made inside
    /// Do, so later changes to the list don't affect it.
    /// </summary>
    private static string[] GetMessageTexts(ParkPlayer player, string friendAccount) =>
        player.Do(() => SocialChatMsgDataManager.Instance.GetData(friendAccount).Select(message => message.textMsgInfo).ToArray());
}

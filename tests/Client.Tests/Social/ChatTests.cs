/*
 * Checks the chat from both ends: what the server passes on, rejects or lets residents answer, and
 * how the chat windows handle keys, focus, scrolling and unsent text. Tests about delivery call
 * SendMessage, which goes straight to GameService, and compare the lists that GetMessages reads
 * from each client. Tests about the windows type through Hand or fill the Input frame by hand,
 * then step the park so that the client takes the input in. One test needs no park and fills
 * WorldChatDataManager directly to check its limit.
 */
using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client.Tests.Social;

public sealed class ChatTests
{
    [Fact]
    public void Players_read_each_others_messages_until_one_blocks_the_other()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        SendMessage(anna, "你好呀");
        park.Run(1);
        Assert.All([anna, ben, cleo], player => Assert.Equal(["anna:你好呀"], GetMessages(player)));
        // The folded chat shows three texts for one message: the sender, the message and its age,
        // here 刚刚 for a message sent a second ago.
        Assert.All([anna, ben, cleo], player => Assert.Equal(
            ["anna", "你好呀", "刚刚"], player.ReadTexts(player.World.FindFirst<MainWorldChatMin>()!.messageArea.GetBelow<ChatList>())));

        // One block works in both directions: Ben doesn't get Anna's next message, and Anna
        // doesn't get Ben's. Cleo, who has blocked nobody, still gets both.
        ben.Do(() => GameService.Instance.BanPlayer(anna.Uid, true, "test"));
        park.Run(1);
        SendMessage(anna, "在吗");
        // The short pause fixes the order in which the two messages reach Cleo, whose list is
        // compared in order.
        park.Run(0.2);
        SendMessage(ben, "清静了");
        park.Run(1);
        Assert.Equal(["anna:你好呀", "anna:在吗"], GetMessages(anna));
        Assert.Equal(["anna:你好呀", "ben:清静了"], GetMessages(ben));
        Assert.Equal(["anna:你好呀", "anna:在吗", "ben:清静了"], GetMessages(cleo));
    }

    [Fact]
    public void Resident_answers_a_question_but_an_insult_is_rejected()
    {
        using var park = new TestPark(residents: 3);
        var anna = park.Join("anna");
        park.Run(10);
        // Anna is the only player who joined, so the first of the other players is a resident. She
        // is placed one unit away from them before she asks.
        anna.Do(() => anna.Self!.ForceSetPosition(GameManager.Instance.OtherPlayers.Values.First().Transform.Position + Vector3.UnitX));
        park.Run(0.5);
        SendMessage(anna, "摩天轮怎么坐呀");
        park.Run(5);
        var lines = GetMessages(anna);
        // Searches only the lines after the question, so that an earlier remark by a resident
        // can't pass as the answer. Either of two phrases counts, since a resident may choose
        // between replies.
        Assert.Contains(lines[(Array.IndexOf(lines, "anna:摩天轮怎么坐呀") + 1)..], line => line.Contains("整片湖都看得见") || line.Contains("两个人更有意思"));

        var refusal = "";
        anna.Do(() => GameService.Instance.SendCSSceneChat("你去死吧", ChatType.Scene, null, (code, _) => refusal = code));
        park.Run(1);
        Assert.Equal("OBE-019", refusal);
    }

    [Fact]
    public void Residents_do_not_interrupt_a_conversation_between_friends()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(20);
        // Each line must still be the newest after 60 seconds, for both friends. A single remark
        // from any of the twelve residents would take its place. EndsWith is used because
        // GetMessages puts the sender's name in front.
        foreach (var (speaker, line) in new[] { (anna, "你在哪里？"), (ben, "摩天轮那里"), (anna, "你吃了吗？") })
        {
            SendMessage(speaker, line);
            park.Run(60);
            Assert.All([anna, ben], player => Assert.EndsWith(line, GetMessages(player)[^1]));
        }

        // Residents must still answer a player who addresses them by name.
        var resident = anna.Do(() => GameManager.Instance.OtherPlayers.Values.First(
            other => other.playerData.uid != ben.Uid && !other.IsCarried));
        anna.Do(() => anna.Self!.ForceSetPosition(resident.Transform.Position + Vector3.UnitX));
        park.Run(0.5);
        SendMessage(anna, $"{resident.playerData.nick_name}你好");
        // The answer is recognised by its sender: the newest line must begin with the resident's
        // name, whatever the text says.
        park.RunUntil(() => GetMessages(anna)[^1].StartsWith(resident.playerData.nick_name));
    }

    [Fact]
    public void Resident_greets_a_new_player_only_after_they_have_chosen_a_name()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // While the saved data says that the avatar is still to be chosen, 20 seconds must pass
        // without a greeting. The name is changed before the flag is cleared, so the greeting has
        // to contain 小星 and not anna.
        SetChoosing(true);
        park.Wait(20);
        Assert.Empty(GetMessages(anna));
        anna.Do(() => GameManager.Instance.ChangeName("小星"));
        SetChoosing(false);
        // FirstOrDefault gives null for an empty chat, so the wait goes on instead of failing.
        park.RunUntil(() => GetMessages(anna).FirstOrDefault() == "小满:小星你好呀！今天想去哪里玩？");

        void SetChoosing(bool isChoosing) =>
            anna.Do(() => GameService.Instance.SaveUserData(new DefProto.ClientSave { IsToChooseAvatar = isChoosing }));
    }

    [Fact]
    public void Resident_does_not_greet_a_player_again_when_they_return_to_the_park()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Run(20);
        foreach (var scene in new[] { SceneType.MainScene, SceneType.ParkScene })
        {
            anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.Run(15);
        }
        // Counted on Ben's client, because he stays in the park while Anna travels to the woods
        // and back. Single fails both when the greeting is missing and when it is repeated.
        Assert.Single(GetMessages(ben), line => line.StartsWith("小满:anna你好呀"));
    }

    [Fact]
    public void Enter_sends_a_message_and_closes_the_chat_so_that_the_player_can_walk()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var folded = anna.World.FindFirst<MainWorldChatMin>()!;
        anna.Press(folded.SetShowWorldChatObj);
        anna.Hand.Press(Key.Enter);
        var chat = anna.World.FindFirst<MainWorldChat>()!;
        anna.Hand.ReplaceText(chat.input, "你好呀");
        anna.Hand.Press(Key.Enter);
        var start = anna.Self!.Transform.Position;
        // Holding W for a second must move the character by more than one unit, which shows that
        // the key no longer goes to the input field.
        anna.Hand.Press(Key.W, 1);
        Assert.True(Vector3.Distance(start, anna.Self.Transform.Position) > 1);
        Assert.Equal(["anna:你好呀"], GetMessages(anna));
        Assert.False(chat.Object.IsActive);

        // With no text, Enter only opens the chat with the field focused, and a second Enter
        // closes it again. The player's own message must not leave a mark for unread news.
        anna.Hand.Press(Key.Enter);
        Assert.Equal(chat.input, anna.World.Input.Focus);
        anna.Hand.Press(Key.Enter);
        Assert.False(chat.Object.IsActive);
        Assert.False(folded.newsMark.IsActive);
    }

    /// <summary>
    /// After a message is sent, the next one may be typed either straight away or after another
    /// Enter. The lines contain letters such as w, which also makes the character walk, so no
    /// letter may be lost to movement.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Messages_typed_in_quick_succession_are_all_sent(bool pressesEnterFirst)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Hand.Press(Key.Enter);
        foreach (var line in new[] { "wow", "a", "say" })
        {
            // The first line needs no extra Enter, because the chat was opened before the loop.
            if (pressesEnterFirst && line != "wow") anna.Hand.Press(Key.Enter);
            Type(line);
            anna.Hand.Press(Key.Enter);
        }
        park.Run(1);
        Assert.Equal(["anna:wow", "anna:a", "anna:say"], GetMessages(anna));

        void Type(string line)
        {
            // Imitates one keystroke: the letter's text arrives together with its held key, the
            // text is cleared while the key stays down for 0.1 seconds, and then the key is
            // released. Leaving the text in the frame would enter the letter again in later steps.
            foreach (var letter in line)
            {
                anna.World.Input.Frame.Text = $"{letter}";
                anna.World.Input.Frame.HeldKeys.Add(Enum.Parse<Key>($"{letter}", ignoreCase: true));
                park.Run(0);
                anna.World.Input.Frame.Text = "";
                park.Run(0.1);
                anna.World.Input.Frame.HeldKeys.Clear();
                park.Run(0);
            }
        }
    }

    /// <summary>An open chat without text doesn't count as typing.</summary>
    [Fact]
    public void Invitation_waits_while_the_player_is_typing_or_walking()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The invitation is held back twice, first by the unsent text and then by three seconds of
        // walking. Enter sends the text in between.
        anna.Hand.Press(Key.Enter);
        var chat = anna.World.FindFirst<MainWorldChat>()!;
        anna.World.Input.Frame.Text = "马上";
        park.Run(0);
        anna.World.Input.Frame.Text = "";
        ben.Do(() => DuelDataManager.Instance.InvitePlayerDuel(anna.Uid));
        park.Run(4);
        Assert.Null(anna.Window);

        anna.Hand.Press(Key.Enter);
        anna.Hand.Press(Key.W, 3);
        Assert.Null(anna.Window);
        // Opens the chat again, now empty. After one second the invitation hasn't appeared yet,
        // but it must come while the field still has the focus.
        anna.Hand.Press(Key.Enter);
        park.Run(1);
        Assert.Equal((null, chat.input), (anna.Window, anna.World.Input.Focus));
        park.RunUntil(() => anna.Window is DuelInviteeController);
    }

    [Fact]
    public void Chat_stays_at_the_bottom_when_its_messages_become_longer()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Sends 40 messages of 20 to 59 characters, enough to make the list longer than its view.
        for (var length = 20; length < 60; length++)
        {
            SendMessage(anna, new string('1', length));
            park.Run(0.3);
        }
        park.Run(3);
        var view = anna.World.FindFirst<MainWorldChatMin>()!.messageArea.GetBelow<ScrollView>()!;
        var most = view.Most;
        // Nothing is sent during these 65 seconds, so a larger Most can only come from rows that
        // are already there, which also show their age. The view must follow the bottom as it
        // moves down.
        park.Run(65);
        Assert.True(view.Most > most);
        Assert.Equal(view.Most, view.Scrolled);
    }

    [Fact]
    public void Chat_does_not_scroll_when_a_message_arrives_while_the_player_reads_older_ones()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Hand.Press(Key.Enter);
        var chat = anna.World.FindFirst<MainWorldChat>()!;
        var view = chat.Object.GetBelow<ScrollView>()!;
        for (var i = 0; i < 12; i++)
        {
            SendMessage(ben, $"{i}");
            park.Run(1);
        }
        Assert.Equal(view.Most, view.Scrolled);
        var place = view.Object.Get<UIRect>()!;
        // The wheel acts on what is under the pointer, so the pointer goes to the middle of the
        // list: its corner plus half of its size, converted to surface coordinates.
        anna.World.Input.Frame.PointerPosition = place.ToSurface(place.Corner + place.Actual / 2);
        anna.World.Input.Frame.Wheel = 1;
        park.Run();
        // The wheel value stays in the frame until it is reset, and would keep scrolling the list.
        anna.World.Input.Frame.Wheel = 0;
        park.Run(1);
        var read = view.Scrolled;
        SendMessage(ben, "快来");
        park.Run(1);
        Assert.Equal(read, view.Scrolled);
        // A message from someone else left the position alone, but the player's own message must
        // bring the list back to the bottom.
        anna.Hand.ReplaceText(chat.input, "来了");
        anna.Hand.Press(Key.Enter);
        park.Run(1);
        Assert.Equal(view.Most, view.Scrolled);
    }

    [Fact]
    public void Chat_shows_only_the_messages_of_the_current_scene()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Hand.Press(Key.Enter);
        SendMessage(anna, "你好呀");
        park.Run(1);
        Assert.True(IsMessageVisible());
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(3);
        Assert.False(IsMessageVisible());
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(IsMessageVisible);

        // A text may still exist while one of its parents is hidden, so the whole tree above it
        // must be active.
        bool IsMessageVisible() => anna.World.FindAll<Text>().Any(text => text.Value == "你好呀" && text.Object.IsActiveInTree);
    }

    [Fact]
    public void Player_can_shorten_a_comment_at_once_when_it_is_too_long_to_send()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIBarrage));
        park.RunUntil(() => anna.World.FindFirst<BarrageUI>() is not null);
        var field = anna.World.FindFirst<BarrageUI>()!.input;
        // 31 characters are one too many. Backspace follows Enter directly, so the field must have
        // kept both its text and its focus for the length to become 30.
        anna.Hand.ReplaceText(field, new string('好', 31));
        anna.Hand.Press(Key.Enter);
        anna.Hand.Press(Key.Backspace);
        Assert.Equal(30, field.Value.Length);
    }

    [Fact]
    public void Player_is_told_when_their_comment_is_rejected()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIBarrage));
        park.RunUntil(() => anna.World.FindFirst<BarrageUI>() is not null);
        anna.Hand.ReplaceText(anna.World.FindFirst<BarrageUI>()!.input, "去死");
        anna.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "不可发送违禁词汇！"));
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("等一下", true)]
    public void Escape_closes_the_chat_only_when_nothing_is_written(string text, bool staysOpen)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.ShowSubPopWindow(UIDef.UIWorldChat));
        // Waits until the panel has finished opening before Escape is pressed. A missing panel
        // gives null, which isn't equal to true, so the wait covers that case too.
        park.RunUntil(() => anna.World.FindFirst<UIWorldChatPanel>()?.IsShowOver() == true);
        anna.Hand.ReplaceText(anna.World.FindFirst<UIWorldChatPanel>()!.input, text);
        anna.Hand.Press(Key.Escape);
        park.Run(1);
        Assert.Equal(staysOpen, anna.World.FindFirst<UIWorldChatPanel>() is not null);
    }

    /// <summary>An interruption must not delete the text in the input field.</summary>
    [Fact]
    public void Messages_sent_during_an_interruption_arrive_in_order()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        anna.Do(() => UIManager.Instance.ShowSubPopWindow(UIDef.UIWorldChat));
        park.RunUntil(() => anna.World.FindFirst<UIWorldChatPanel>() is not null);
        var field = anna.World.FindFirst<UIWorldChatPanel>()!.input;
        string[] lines = ["在吗", "我到了", "你在哪里", "快来"];
        // The four messages take 2 seconds to send, so all of them fall within the interruption of
        // 3 seconds. They have to be kept and delivered in order after the connection returns.
        anna.Connection!.Interrupt(3);
        foreach (var line in lines)
        {
            anna.Hand.ReplaceText(field, line);
            anna.Hand.Press(Key.Enter);
            park.Run(0.5);
        }
        anna.Hand.ReplaceText(field, "去死");
        // Together with the 2 seconds above, this goes beyond the end of the interruption. The
        // text that was written but not sent must survive the reconnection.
        park.Run(3);
        Assert.Equal(lines.Select(line => "anna:" + line), GetMessages(ben));
        Assert.Equal("去死", field.Value);
        // The server rejects this message, which must return to the input field.
        anna.Hand.Press(Key.Enter);
        // The field is emptied at once, before the server has answered, and gets its text back
        // only after the refusal. Backspace then shows that the player can go on editing at the
        // end.
        Assert.Equal("", field.Value);
        park.RunUntil(() => field.Value == "去死");
        anna.Hand.Press(Key.Backspace);
        Assert.Equal("去", field.Value);

        // Sends 60 messages without a pause. Some must arrive, but no more than 35, so the flood
        // has to be limited without silencing Ben completely.
        for (var i = 0; i < 60; i++) SendMessage(ben, "a");
        park.Run(1);
        Assert.InRange(GetMessages(anna).Count(line => line == "ben:a"), 1, 35);
    }

    [Fact]
    public void Dice_stop_even_when_the_player_who_threw_them_cannot_see_them()
    {
        const int Dice = 31;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Brings the camera so close that Anna's client doesn't show her own emoji. The test
        // checks this below, because the dice must stop even when nothing is drawn for her.
        anna.Do(() => CameraController.Instance!.SetCameraDistance(0.5f));
        anna.Press("表情");
        park.RunUntil(() => anna.Window is SendEmojiController);
        var faces = (SendEmojiController)anna.Window!;
        anna.Do(() => faces.OnClickEmoji(Dice));
        anna.Press(faces.OnConfirm);
        park.RunUntil(() => ben.See(anna)!.playerData.emoji == Dice);
        Assert.DoesNotContain(anna.World.FindAll<PlayerTip>(), tip => tip.imageEmoji.Object.IsActiveInTree);
        // Ben first sees the value 31 itself. A later value above 100 is what counts here as dice
        // that have stopped.
        park.RunUntil(() => ben.See(anna)!.playerData.emoji > 100);
    }

    /// <summary>
    /// In the first case 45 + 10 = 55 messages, so the oldest 5 go and the list starts with "5". In
    /// the second, one batch of 60 exceeds the limit by itself and the list starts with "10". Index
    /// 50 is just past the end and gives null.
    /// </summary>
    [Theory]
    [InlineData(45, 10, "5")]
    [InlineData(0, 60, "10")]
    public void Chat_keeps_only_the_newest_50_messages(int oldCount, int newCount, string expectedFirst)
    {
        using var client = new TestClient();
        var chat = WorldChatDataManager.Instance;
        chat.AddWorldChatData(ChatType.Scene, CreateMessages(0, oldCount));
        chat.AddWorldChatData(ChatType.Scene, CreateMessages(oldCount, newCount));
        Assert.Equal(50, chat.GetWorldChatCount(ChatType.Scene));
        Assert.Equal(expectedFirst, chat.GetWorldChatData(ChatType.Scene, 0)!.Text);
        Assert.Null(chat.GetWorldChatData(ChatType.Scene, 50));

        static IEnumerable<DefProto.SceneChatMessageBody> CreateMessages(int from, int count) =>
            Enumerable.Range(from, count).Select(i => new DefProto.SceneChatMessageBody { Text = $"{i}" });
    }

    private static void SendMessage(ParkPlayer player, string text) =>
        player.Do(() => GameService.Instance.SendCSSceneChat(text, ChatType.Scene));

    /// <summary>
    /// Formats each stored line as name:text, from index 0, the oldest. ToArray runs the query at
    /// once, so the result is a snapshot that later messages don't change.
    /// </summary>
    private static string[] GetMessages(ParkPlayer player) => player.Do(() =>
    {
        var chat = WorldChatDataManager.Instance;
        return Enumerable.Range(0, chat.GetWorldChatCount(ChatType.Scene))
            .Select(i => chat.GetWorldChatData(ChatType.Scene, i)!)
            .Select(line => $"{line.NickName}:{line.Text}")
            .ToArray();
    });
}

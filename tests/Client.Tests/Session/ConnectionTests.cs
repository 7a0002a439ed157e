/*
 * Tests how a client copes with trouble on its connection to the server. The tests cause the
 * trouble through the park: a second login, a delayed or interrupted link, a jump of the clock, or
 * a server that can't be reached. They then run the park for some game time and check what the
 * player sees. Client state is read inside player.Do, so that it belongs to that player's client.
 */
namespace Client.Tests.Session;

public sealed class ConnectionTests
{
    [Fact]
    public void Second_client_of_a_player_replaces_the_first_one_in_the_same_scene()
    {
        using var park = new TestPark();
        var (first, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { first, ben }) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(0.1);
        park.RunUntil(() => IsInWoods(first) && IsInWoods(ben) && first.See(ben) is not null);
        // Keeps the first client walking, also after it has been replaced, for the check further
        // below.
        first.Do(() => first.Self!.moveVector = new System.Numerics.Vector2(0, 1));

        var second = park.Connect("anna");
        park.RunUntil(() => first.World.FindAll<Text>().Any(text => text.Value == "你的账号已在别处登录。"));
        park.RunUntil(() => second.Self is not null);
        park.Run(1);
        // The second client hasn't asked for this scene. It gets there because the player was
        // there in the first client.
        Assert.True(IsInWoods(second));
        Assert.NotNull(second.See(ben));
        Assert.NotNull(ben.See(second));

        Assert.False(first.Do(() => GameService.Instance.ConnectOk));
        Assert.Contains("你的账号已在别处登录。", GetMessages(first));
        // The player may keep walking in the disconnected client, which must not cause errors.
        park.Run(5);
        // Five seconds of walking must not have added a second message to the one about the other
        // login.
        Assert.Single(first.World.FindAll<UIMsgBox>());
        // The disconnected client must not try to travel to another scene.
        first.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.Run(0.1);
        Assert.False(first.Do(() => GameManager.Instance.IsChangingScene));
    }

    [Theory]
    [InlineData(0.05)]
    [InlineData(0.15)]
    [InlineData(0.3)]
    public void Client_clock_matches_the_server_clock_despite_network_delay(double delay)
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay);
        // In milliseconds. A clock that ignored a delay of 0.3 s would be about 300 off and fail.
        Assert.InRange(GetClockDifference(), -50, 50);
        // A delayed answer from the server must not set the client's clock wrong.
        anna.Do(() => Util.PingAndSyncTime());
        // Comes after the request, so that the interruption hits the answer to it.
        anna.Connection!.Interrupt(0.8);
        park.Run(2);
        Assert.InRange(GetClockDifference(), -50, 50);
        park.Wait(60);
        Assert.InRange(GetClockDifference(), -50, 50);

        // Positive when the client's clock is ahead of the server's.
        long GetClockDifference() => anna.Do(TimeUtil.GetServerTimeStampToMilliseconds) - park.Server.Clock.Milliseconds;
    }

    [Fact]
    public void Connection_is_still_shown_as_good_after_the_game_has_frozen()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0);
        var bars = anna.World.FindAll<UINetState>().Single().StateImgs;
        park.Run(18);
        // Moves the clock without running a frame, which is what a frozen game looks like to the
        // client.
        park.Clock.Advance(TimeSpan.FromSeconds(8));
        // Checks after each of 15 seconds, because a warning that shows up late or only briefly
        // would escape a single check.
        for (var second = 0; second < 15; second++)
        {
            park.Run(1);
            Assert.All(bars, bar => Assert.True(bar.Object.IsActive));
        }
    }

    [Fact]
    public void Player_can_retry_when_the_server_is_unreachable_at_the_start()
    {
        using var park = new TestPark();
        park.IsServerUnreachable = true;
        var anna = park.Connect("anna");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any());
        Assert.Contains("网络异常，请保持网络通畅后重试。", GetMessages(anna));
        PressRetry();
        // PressRetry has waited until the old box was gone, so this box comes from the second
        // failed attempt.
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any());

        park.IsServerUnreachable = false;
        PressRetry();
        park.RunUntil(() => anna.Self is not null);

        void PressRetry()
        {
            anna.Do(() => anna.World.FindAll<UIMsgBox>().Single().OnBtnClick(0));
            park.RunUntil(() => !anna.World.FindAll<UIMsgBox>().Any());
        }
    }

    [Fact]
    public void Player_enters_a_friends_park_automatically_when_it_is_reachable_again()
    {
        using var park = new TestPark();
        park.IsServerUnreachable = true;
        var anna = park.Connect("anna");
        anna.HostApp.VisitedPark = new ParkAddress("10.0.0.1", 3250);
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any());
        var box = anna.World.FindAll<UIMsgBox>().Single();
        park.Run(12);
        // Attempts in the background must keep the same box. A new one would take the button away
        // from under the player's pointer.
        Assert.Same(box, anna.World.FindAll<UIMsgBox>().Single());

        // The connection returns while the player is pressing this button, which must still work.
        var home = box.buttons[0];
        anna.Hand.PressAndHold(home);
        park.IsServerUnreachable = false;
        park.RunUntil(() => anna.Self is not null);
        // Holding the button does nothing yet. The box has to outlast the entry into the park, so
        // that the release below still counts as a click and quits.
        Assert.False(anna.HostApp.HasQuit);
        anna.Hand.ReleaseMouseButton();
        park.Run(1);
        Assert.True(anna.HostApp.HasQuit);

        park.IsServerUnreachable = true;
        var ben = park.Connect("ben");
        ben.HostApp.VisitedPark = anna.HostApp.VisitedPark;
        park.RunUntil(() => ben.World.FindAll<UIMsgBox>().Any());
        park.IsServerUnreachable = false;
        // Ben presses nothing, so here the box must close by itself once he is in.
        park.RunUntil(() => ben.Self is not null && !ben.World.FindAll<UIMsgBox>().Any());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Server_messages_are_all_shown_when_two_arrive_at_once(bool changesScene)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Both messages are pushed before the park runs again, so they reach the client together.
        foreach (var message in (string[])["一", "二"])
            park.Server.Invoke(() => park.Server.Find(anna.Uid)!.Push("game.msg.push", new DefProto.SCGameMsgPush { Content = message }));
        park.Run(1);
        // Messages that are still unread must survive the change of scene.
        if (changesScene) anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(2);
        var read = new List<string>();
        // Reads and closes one box per round, and gives the next one time to open. The loop ends
        // when another window or none is in front, so a lost, repeated or swapped message shows up
        // in the list.
        while (anna.Window is UIPushMsgBox { msg: var text })
        {
            read.Add(text.Value);
            anna.Hand.Press(Key.Escape);
            park.Run(3);
        }
        Assert.Equal(["一", "二"], read);
    }

    private static bool IsInWoods(ParkPlayer player) => player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene;

    private static IEnumerable<string> GetMessages(ParkPlayer player) =>
        player.World.FindAll<UIMsgBox>().Select(box => box.txtContent.Value);
}

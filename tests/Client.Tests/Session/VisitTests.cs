/*
 * Plays the ways in and out of a park: finding an address in a message, opening one's own park,
 * visiting, being sent away and coming back. TestPark runs server and clients on simulated time,
 * whereas ParkListener and TcpListener use real sockets on this computer. Loops that wait for the
 * network therefore pair park.Run with a short Task.Delay, because simulated time alone gives a
 * socket no time to answer. HostApp stands for what outlives a game: tests set its saved values
 * beforehand and read ParkToVisit to see where the player would go next.
 */
using System.Net;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using System.Text;
using Client.Tests.Social;
using DefProto;
using Server;

namespace Client.Tests.Session;

/// <summary>Tests how players open their parks and visit each other.</summary>
public sealed class VisitTests
{
    /// <summary>
    /// Addresses are taken out of chat text: full-width digits and stops, a scheme, a path, a time
    /// of day or a list number must not get in the way. Port 3250 is dropped from the result while
    /// 13250 stays. An octet of 500 or a port of 99999 makes the whole address invalid instead of
    /// being cut short.
    /// </summary>
    [Theory]
    [InlineData(" 192.168.1.5\n", "192.168.1.5")]
    [InlineData("１９２。168.1。5：3250", "192.168.1.5")]
    [InlineData("park.example:13250", "park.example:13250")]
    [InlineData("[fd00::2]:13250", "[fd00::2]:13250")]
    [InlineData("tcp://Park.example:13250", "park.example:13250")]
    [InlineData("http://192.168.1.5/x", "192.168.1.5")]
    [InlineData("我的地址是192.168.1.5，快来", "192.168.1.5")]
    [InlineData("小明 12:30:45\n192.168.1.5: 13250。", "192.168.1.5:13250")]
    [InlineData("1. 192.168. 31.5 快点", "192.168.31.5")]
    [InlineData("IP：192.168.1.5", "192.168.1.5")]
    [InlineData("2409:8a00::a", "[2409:8a00::a]")]
    [InlineData("anna-pc", "anna-pc")]
    [InlineData("", null)]
    [InlineData("乐园", null)]
    [InlineData("192.168 1.5", null)]
    [InlineData("192.168.1.500", null)]
    [InlineData("192.168.1.5:99999", null)]
    [InlineData("come in", null)]
    public void Park_address_is_recognised_in_a_friends_message(string text, string? expectedAddress) =>
        Assert.Equal(expectedAddress, ParkAddress.FindIn(text)?.ToString());

    [Fact]
    public void Player_keeps_their_avatar_and_sex_in_the_next_park()
    {
        const int NewAvatar = 300_003;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.ChangeAvatar(NewAvatar));
        // The look is saved only after the server's answer has come back, so wait for it before
        // reading what was saved.
        park.RunUntil(() => anna.HostApp.Look == NewAvatar);
        // The player's sex must be saved even if they have never changed it.
        var isBoy = anna.Self!.playerData.isMale;
        Assert.Equal(isBoy ? UserSex.UsMale : UserSex.UsFemale, anna.HostApp.Sex);
        // Turned round so that the next park can only get it right from the saved value, not by
        // starting with the same default.
        isBoy = !isBoy;

        using var nextPark = new TestPark();
        // Connect returns before the player has entered, which leaves time to save the avatar and
        // sex that the park must pick up.
        anna = nextPark.Connect("anna");
        anna.HostApp.SaveAvatar(NewAvatar);
        anna.HostApp.SaveSex(isBoy ? UserSex.UsMale : UserSex.UsFemale);
        nextPark.RunUntil(() => anna.Self is not null);
        // Another second gives a late change or an unwanted window the chance to appear before the
        // assertions.
        nextPark.Run(1);
        Assert.Equal((NewAvatar, isBoy), (anna.Self!.playerData.avatar, anna.Self.playerData.isMale));
        Assert.Null(anna.Window);

        // A park that the player visits must not change their saved sex.
        var sex = anna.HostApp.Sex;
        anna.Do(() =>
        {
            // Changing the avatar afterwards triggers saving, so once the new look is there, a
            // wrongly saved sex would be there too.
            DataManager.Instance.Sex = isBoy ? UserSex.UsFemale : UserSex.UsMale;
            GameManager.Instance.ChangeAvatar(Global.AvatarMinID);
        });
        nextPark.RunUntil(() => anna.HostApp.Look == Global.AvatarMinID);
        Assert.Equal(sex, anna.HostApp.Sex);
    }

    [Fact]
    public void Player_gets_the_first_avatar_when_an_older_park_does_not_have_theirs()
    {
        const int NewAvatar = 300_003;
        using var park = new TestPark();
        var kind = TableKinds.All.Single(kind => kind.RowType == typeof(TableAvatar));
        var rows = File.ReadAllText(Path.Combine(Gallery.Stage.ContentFolder, kind.AssetPath["Assets/".Length..]));
        // Renames the avatar's id in the server's table only, so this park doesn't know 300003
        // while the client still does.
        park.Server.Tables.Load(kind, rows.Replace($"{NewAvatar}", "399999", StringComparison.Ordinal));
        var anna = park.Connect("anna");
        anna.HostApp.SaveAvatar(NewAvatar);
        park.RunUntil(() => anna.Self is not null);
        // The replacement holds for this park alone: the saved look stays 300003 for parks that
        // have it.
        Assert.Equal((Global.AvatarMinID, NewAvatar), (anna.Self!.playerData.avatar, anna.HostApp.Look));
    }

    [Fact]
    public void Player_can_go_home_when_a_friends_park_shows_many_messages()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // With a visited park set, the client counts as a guest, who can be offered the way home.
        anna.HostApp.VisitedPark = new ParkAddress("192.0.2.1");
        var start = anna.Do(() => ResourceManager.Instance.LoadWithAssetPath<Template>("Assets/Scenes/Scene_Start"))!;
        // Puts the start scene's way home into the running world, since Join has already gone past
        // that scene.
        anna.Do(() => start.Original.FindBelow("wayHome")!.CopyTo(null));
        // Far more messages than fit at once, raised before any key is pressed, so that they are
        // in the way of Escape and the button.
        for (var i = 0; i < 50; i++) anna.Do(() => UIPushMsgBox.ShowMessage("新闻"));
        park.Run(1);
        for (var i = 0; i < 4; i++) anna.Hand.Press(Key.Escape);
        anna.Press("回自己的乐园");
        Assert.True(anna.HostApp.HasQuit);
    }

    [Fact]
    public void Client_of_the_old_park_is_released_from_memory_when_the_player_leaves()
    {
        using var park = new TestPark();
        // The client lives only inside the helper method, because a local variable here could keep
        // its world alive.
        var old = LeaveWhileSpeaking(park);
        // One collection may come too early, as pending work can still hold the world, so each
        // round first lets the park run on.
        Patience.WaitUntil(() =>
        {
            park.Run(1);
            GC.Collect();
            return !old.IsAlive;
        });
    }

    [Fact]
    public async Task Player_can_open_their_own_park_and_visit_a_friends_park()
    {
        var served = CreateContentFolder();
        var open = FindFreePorts();
        // Guests only need the first port.
        await using var friend = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = open.Port, ContentPort = 0, ContentFolder = served.FullName }, new TableSet()));
        // Looked up after the friend's park has started, so its first port can't be the one that
        // is already taken.
        var closed = FindFreePorts();

        using var park = new TestPark();
        var anna = park.Join("anna");
        var copied = "";
        // Catches the copied text in a variable instead of the system's clipboard.
        anna.World.Input.CopyToClipboard = text => copied = text;
        anna.Press("传送");
        anna.Press("开放乐园");
        anna.Press("复制地址");
        park.RunUntil(() => copied == "10.0.0.1");
        // Each string is a series of buttons to press. Asking for friends only and then declining
        // leaves the park open, confirming closes it to others, and the last button opens it
        // again.
        foreach (var buttons in new[] { "只留朋友 算了", "只留朋友 只留朋友", "欢迎所有人" })
        {
            foreach (var button in buttons.Split(' ')) anna.Press(button);
            // The pattern binds tighter than the comparison, so this expects true for the second
            // series and false for the other two.
            park.RunUntil(() => anna.HostApp.AdmitsOnlyFriends == buttons is "只留朋友 只留朋友");
        }

        // After a double click, the address field must be ready for input.
        anna.Hand.PressTwice(anna.World.FindAll<ParkDoors>().Last().OnClickVisit);
        var page = anna.Do(() => anna.World.FindFirst<UIVisitPark>())!;
        // Typed without clicking the field first, so the text arrives only if the page took the
        // focus by itself. It is cleared after one run so that it counts once.
        anna.World.Input.Frame.Text = "1";
        park.Run();
        anna.World.Input.Frame.Text = "";
        Assert.Equal("1", page.address.Value);
        // While this message is set, an address that works only yields the message as a tip, and
        // the player stays. It is set to null further down so that the last attempt really leaves.
        anna.HostApp.OwnParkMessage = "这个地址能用";
        // One address that answers, one text that is no address, and one port where nobody
        // listens. Each must give its own tip and leave ParkToVisit null.
        foreach (var (address, answer) in new[]
        {
            ($"{open}", "能用"), ("乐 园", "不对"), ($"{closed}", "有些路由器从家里连不上"),
        })
        {
            anna.Do(() => page.address.Value = address);
            anna.Press("出发");
            park.RunUntil(() => page.tip.Value.Contains(answer));
            Assert.Null(anna.HostApp.ParkToVisit);
            // The field gets the focus back after each failure, and the typing below relies on it.
            park.RunUntil(() => page.address.IsFocused);
        }
        // Typing must replace the old address.
        anna.Hand.TypeText("来");
        Assert.Equal("来", page.address.Value);
        anna.Do(() => page.address.Value = $"{closed}");
        anna.Do(page.OnClickGo);
        // The player returns to the field while the attempt is still under way. When it fails, the
        // text must not be selected again, or their next key would wipe out what they are editing;
        // caret and anchor at the same place mean that nothing is selected.
        anna.Do(page.address.Focus);
        park.RunUntil(() => page.go.IsInteractable);
        Assert.Equal(page.address.Caret, page.address.SelectionAnchor);
        anna.HostApp.OwnParkMessage = null;
        // A whole sentence is typed, so the page must pick the address out of it as it does with a
        // pasted message.
        anna.Hand.TypeText($"换地址了：{open}");
        anna.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.HostApp.ParkToVisit == open);
    }

    [Fact]
    public async Task Version_list_comes_from_the_second_port_when_the_park_is_an_earlier_version()
    {
        var address = FindFreePorts();
        // Accepts connections but never answers, so the client has to give up on the first port
        // and try the one after it.
        using var firstPort = new TcpListener(IPAddress.Loopback, address.Port);
        firstPort.Start();
        // Not awaited, since the loop goes on until the listener is disposed at the end of the
        // test.
        _ = HangUp();
        await using var content = await ParkListener.Start(
            new ParkServer(
                new ParkServerOptions { Port = 0, ContentPort = address.Port + 1, ContentFolder = CreateContentFolder().FullName },
                new TableSet()));
        using var park = new TestPark();
        using var request = park.Join("anna").Do(() => ResourceManager.RequestVersionConfig(address));
        Assert.NotEmpty(await request.Loading);

        async Task HangUp()
        {
            while (true)
            {
                using var connection = await firstPort.AcceptTcpClientAsync();
                // Takes up to four bytes of the request; leaving the block then closes the
                // connection without a reply.
                _ = await connection.GetStream().ReadAsync(new byte[4]);
            }
        }
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("回自己的乐园", false)]
    public async Task Player_is_asked_whether_to_return_when_the_game_ended_in_a_friends_park(string exitButton, bool isAsked)
    {
        var served = CreateContentFolder();
        var address = FindFreePorts();
        var open = new ParkServerOptions { Port = address.Port, ContentPort = address.Port + 1, ContentFolder = served.FullName };
        await using var friend = await ParkListener.Start(new ParkServer(open, new TableSet()));
        // Both games below use this folder, which is how the second one can know how the first one
        // ended.
        var data = Directory.CreateTempSubdirectory("data-").FullName;
        // Leaving this block ends the game. Without a button press it ends in the middle of the
        // visit; with one, the player has gone home on purpose and must not be asked.
        using (var visit = new TestPark())
        {
            var guest = visit.Join("anna", configure: settings =>
            {
                ((TestHostApp)settings.HostApp).VisitedPark = address;
                return settings with { DataFolder = data };
            });
            if (exitButton.Length > 0)
            {
                guest.Press("传送");
                guest.Press(exitButton);
            }
        }
        using var park = new TestPark();
        var anna = park.Join("anna", configure: settings =>
        {
            settings.HostApp.SaveAvatar(Global.AvatarMinID);
            return settings with { DataFolder = data };
        });
        // Stops as soon as the question appears. When it is expected, 100 rounds of 100 ms leave
        // up to 10 real seconds for the friend's park to answer; when it isn't, all rounds pass in
        // about one.
        for (var i = 0; i < 100 && !anna.ReadTexts().Contains("回去"); i++)
        {
            park.Run(0.1);
            await Task.Delay(isAsked ? 100 : 10);
        }
        if (isAsked) anna.Press("回去");
        park.Run(1);
        Assert.Equal(isAsked ? address : null, anna.HostApp.ParkToVisit);
    }

    [Fact]
    public void Player_is_asked_whether_they_are_the_former_owner_before_entering_the_park()
    {
        using var park = new TestPark();
        var anna = park.Connect("anna", configure: settings =>
        {
            foreach (var name in new[] { "小帆", "小满" }) ((TestHostApp)settings.HostApp).FormerOwners.Enqueue(name);
            return settings;
        });
        // The first name is denied. The second is claimed, taken back at the confirmation, claimed
        // again and confirmed, so five presses give only two final answers: false, then true.
        foreach (var (name, answer) in new[] { ("小帆", "不是"), ("小满", "就是我"), ("小满", "点错了"), ("小满", "就是我"), ("小满", "没错") })
        {
            park.RunUntil(() => anna.ReadTexts().Exists(text => text.Contains(name, StringComparison.Ordinal)));
            park.Run(3);
            // Even after three more seconds nobody may have entered, because the name still
            // depends on the answer.
            Assert.Empty(park.Server.Players);
            anna.Press(answer);
        }
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal([false, true], anna.HostApp.OwnerAnswers);
        Assert.Equal("小满", anna.Do(() => DataManager.Instance.nickName));
    }

    /// <param name="parkCloses">Whether the whole park closes instead of removing only this guest.</param>
    /// <param name="isOnAnotherComputer">Whether the owner and the guest play on different computers.</param>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public async Task Guest_returns_automatically_only_when_the_whole_park_was_closed(bool parkCloses, bool isOnAnotherComputer)
    {
        var served = CreateContentFolder();
        var port = FindFreePorts().Port;

        using var park = new TestPark();
        var anna = park.Join("anna");
        // Without a visited park, the client takes the park for one on its own computer.
        if (isOnAnotherComputer) anna.HostApp.VisitedPark = new ParkAddress("127.0.0.1", port);
        // Points the client at the port where the park's content is served or not, since that
        // tells it whether the park is still there.
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).ApplyTo(anna.World));
        // Stays null when the park closes, which await using accepts, so nothing listens on the
        // port at first.
        await using var stays = parkCloses ? null : await Open();
        // Spares only ben, so anna is the one who is sent away.
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains("关闭了乐园", StringComparison.Ordinal)));
        Assert.Empty(anna.World.FindAll<HintText>());
        // Waits until the client has noticed that the content can't be reached; reopening earlier
        // would test a different case.
        if (parkCloses) park.RunUntil(() => anna.Do(() => ResourceManager.Instance.RemoteVersionProblem) is not null);
        else
        {
            // Six simulated seconds with pauses for the network: time enough for an automatic
            // return, which must not happen to a guest who was removed.
            for (var i = 0; i < 60; i++)
            {
                park.Run(0.1);
                await Task.Delay(10);
            }
        }
        park.Run(0.1);
        // Single also proves that the box is still open. Its second button works only while there
        // is a park to return to.
        Assert.Equal(!parkCloses, anna.World.FindAll<UIMsgBox>().Single().buttons[1].IsInteractable);
        if (!parkCloses) return;

        // The park comes back on the same port, and the box must close without a press.
        await using var host = await Open();
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);

        Task<ParkListener> Open() => ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
    }

    [Fact]
    public async Task Guest_returns_automatically_when_the_owner_reopens_the_park_at_once()
    {
        var served = CreateContentFolder();
        var port = FindFreePorts().Port;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.HostApp.VisitedPark = new ParkAddress("127.0.0.1", port);
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).ApplyTo(anna.World));
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count > 0);
        // Passes 1.5 simulated seconds and at least 0.3 real ones before reopening, without
        // waiting for the client to find the park gone.
        for (var i = 0; i < 15; i++)
        {
            park.Run(0.1);
            await Task.Delay(20);
        }
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);
    }

    [Fact]
    public async Task Guest_returns_automatically_when_only_their_own_connection_was_lost()
    {
        var served = CreateContentFolder();
        var port = FindFreePorts().Port;
        // Serves from the start and throughout, so the loss can only lie with the guest's
        // connection.
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.HostApp.VisitedPark = new ParkAddress("127.0.0.1", port);
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).ApplyTo(anna.World));
        anna.Connection!.Interrupt(60);
        // The box appears only once the client has given up on the connection, so wait up to 80
        // seconds, longer than the interruption of 60.
        for (var i = 0; i < 80 && anna.World.FindAll<UIMsgBox>().Count == 0; i++) park.Wait(1);
        Assert.Contains("重新进入", anna.ReadTexts());
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);
    }

    [Fact]
    public async Task Friends_park_cannot_make_a_guests_game_contact_other_computers()
    {
        using var friend = new TcpListener(IPAddress.Loopback, 0);
        using var other = new TcpListener(IPAddress.Loopback, 0);
        friend.Start();
        other.Start();
        using var park = new TestPark();
        var anna = park.Join("anna");
        var isOver = false;
        // As a guest, the image load must end without reaching the other listener.
        LoadImage(new ParkAddress("192.0.2.1"));
        park.RunUntil(() => isOver);

        using var request = new WebRequest($"http://{friend.LocalEndpoint}/");
        using (var line = await friend.AcceptTcpClientAsync())
        {
            // The friend's park redirects to the other computer; the request must fail instead of
            // following.
            await line.GetStream().WriteAsync(
                Encoding.ASCII.GetBytes($"HTTP/1.1 302 Found\r\nLocation: http://{other.LocalEndpoint}/\r\nContent-Length: 0\r\n\r\n"));
            await Assert.ThrowsAsync<HttpRequestException>(() => request.Loading);
        }
        // Nobody accepts on this listener, so a connection from either attempt would still be
        // waiting here.
        Assert.False(other.Pending());

        // The counter-check: outside a friend's park the same address is loaded, so the silence
        // before was due to the visit.
        LoadImage(null);
        park.RunUntil(other.Pending);

        void LoadImage(ParkAddress? visited)
        {
            anna.HostApp.VisitedPark = visited;
            anna.Do(() => AsyncTaskManager.Instance.LoadWebImage($"http://{other.LocalEndpoint}/x.png", _ => isOver = true));
        }
    }

    /// <summary>Creates a folder with the minimum content that a park needs.</summary>
    private static DirectoryInfo CreateContentFolder()
    {
        var served = Directory.CreateTempSubdirectory("served-");
        Directory.CreateDirectory(Path.Combine(served.FullName, "android/v1"));
        // An empty JSON object is enough of a version list for clients to find the park.
        File.WriteAllText(Path.Combine(served.FullName, "android/v1/Version.txt"), "{}");
        return served;
    }

    /// <summary>Finds two consecutive free ports, outside the range that the system assigns to other programs.</summary>
    private static ParkAddress FindFreePorts()
    {
        while (true)
        {
            var port = Random.Shared.Next(10_000, 30_000);
            try
            {
                // Both listeners are open at the same time, which proves the pair. They close on
                // return, so callers should take the ports soon.
                using var first = new TcpListener(IPAddress.Loopback, port);
                first.Start();
                using var second = new TcpListener(IPAddress.Loopback, port + 1);
                second.Start();
                return new ParkAddress("127.0.0.1", port);
            }
            catch (SocketException)
            {
                // At least one of the ports is in use, so try two others.
            }
        }
    }

    /// <summary>Makes a player leave while speaking, and returns a weak reference to their client's world.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference LeaveWhileSpeaking(TestPark park)
    {
        var anna = park.Join(
            "anna", configure: settings => settings with { Voice = new TestSound(park.Clock), Speech = new TestSpeech() });
        Assert.True(anna.Do(() => RtcManager.Instance.TryRecordVoice(static _ => { })));
        park.Run(1);
        park.CloseClient(anna);
        // Only the weak reference leaves this method. Inlined into the test, anna could stay
        // reachable there and the world would never be collected.
        return new WeakReference(anna.World);
    }
}

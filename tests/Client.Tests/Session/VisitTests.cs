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
    public void An_address_is_read_as_friends_write_it(string text, string? read) => Assert.Equal(read, ParkAddress.Read(text)?.ToString());

    [Fact]
    public void Whoever_a_player_has_chosen_to_be_in_one_park_they_are_in_the_next()
    {
        const int Other = 300_003;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.ChangeAvatar(Other));
        park.RunUntil(() => anna.Host.Look == Other);
        // The player's sex must be saved even if they have never changed it.
        var isBoy = anna.Self!.playerData.isMale;
        Assert.Equal(isBoy ? UserSex.UsMale : UserSex.UsFemale, anna.Host.Sex);
        isBoy = !isBoy;

        using var next = new TestPark();
        anna = next.Connect("anna");
        anna.Host.KeepLook(Other);
        anna.Host.KeepSex(isBoy ? UserSex.UsMale : UserSex.UsFemale);
        next.RunUntil(() => anna.Self is not null);
        next.Run(1);
        Assert.Equal((Other, isBoy), (anna.Self!.playerData.avatar, anna.Self.playerData.isMale));
        Assert.Null(anna.Window);

        // Only the player can change their saved sex, not a park that they visit.
        var sex = anna.Host.Sex;
        anna.Do(() =>
        {
            DataManager.Instance.Sex = isBoy ? UserSex.UsFemale : UserSex.UsMale;
            GameManager.Instance.ChangeAvatar(Global.AvatarMinID);
        });
        next.RunUntil(() => anna.Host.Look == Global.AvatarMinID);
        Assert.Equal(sex, anna.Host.Sex);
    }

    [Fact]
    public void Player_comes_as_the_first_avatar_when_an_older_park_does_not_know_theirs()
    {
        const int Newer = 300_003;
        using var park = new TestPark();
        var kind = TableKinds.All.Single(kind => kind.RowType == typeof(TableAvatar));
        var rows = File.ReadAllText(Path.Combine(Gallery.Stage.ContentFolder, kind.AssetPath["Assets/".Length..]));
        park.Server.Tables.Load(kind, rows.Replace($"{Newer}", "399999", StringComparison.Ordinal));
        var anna = park.Connect("anna");
        anna.Host.KeepLook(Newer);
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal((Global.AvatarMinID, Newer), (anna.Self!.playerData.avatar, anna.Host.Look));
    }

    /// <summary>Each message in a friend's park covers the park's own button for going home.</summary>
    [Fact]
    public void However_much_news_a_friends_park_has_a_way_leads_home()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Host.Visited = new ParkAddress("192.0.2.1");
        var start = anna.Do(() => ResourceManager.Instance.LoadWithAssetPath<Template>("Assets/Scenes/Scene_Start"))!;
        anna.Do(() => start.Original.FindBelow("wayHome")!.CopyTo(null));
        for (var i = 0; i < 50; i++) anna.Do(() => UIPushMsgBox.Tell("新闻"));
        park.Run(1);
        for (var i = 0; i < 4; i++) anna.Hand.Press(Key.Escape);
        anna.Press("回自己的乐园");
        Assert.True(anna.Host.HasQuit);
    }

    [Fact]
    public void Whoever_moves_on_keeps_nothing_of_the_old_park_in_memory()
    {
        using var park = new TestPark();
        var old = Leave(park);
        // Wait, because the client needs a moment to disconnect and to end its threads.
        Patience.Until(() =>
        {
            park.Run(1);
            GC.Collect();
            return !old.IsAlive;
        });
    }

    [Fact]
    public async Task Buttons_open_the_players_park_and_lead_into_a_friends()
    {
        var served = MakeContent();
        var open = FindPorts();
        // Only one of this park's two ports can be reached.
        await using var half = await Open(new ParkServerOptions { Port = 0, ContentPort = 0 });
        await using var friend = await Open(new ParkServerOptions { Port = open.Port, ContentPort = open.Port + 1 });
        var closed = FindPorts();

        using var park = new TestPark();
        var anna = park.Join("anna");
        var copied = "";
        anna.World.Input.Copy = text => copied = text;
        anna.Press("传送");
        anna.Press("开放乐园");
        anna.Press("复制地址");
        park.RunUntil(() => copied == "10.0.0.1");

        // The player can paste an address at once, even if they opened the window with a double click.
        anna.Hand.PressTwice(anna.World.FindAll<ParkDoors>().Last().OnClickVisit);
        var page = anna.Do(() => anna.World.FindFirst<UIVisitPark>())!;
        anna.World.Input.Frame.Text = "1";
        park.Run();
        anna.World.Input.Frame.Text = "";
        Assert.Equal("1", page.address.Value);
        anna.Host.Own = "这个地址能用";
        foreach (var (address, answer) in new[]
        {
            ($"{open}", "能用"), ("乐 园", "不对"), ($"{closed}", "没有开放的乐园"), ($"127.0.0.1:{half.Port}", "没有开放的乐园"),
            ($"127.0.0.1:{half.ContentPort - 1}", "没有开放的乐园"),
        })
        {
            anna.Do(() => page.address.Value = address);
            anna.Press("出发");
            park.RunUntil(() => page.tip.Value.Contains(answer));
            Assert.Null(anna.Host.Left);
            // The address field must be ready for typing, so that the player can correct the address at once.
            park.RunUntil(() => page.address.IsFocused);
        }
        // New text replaces the old address, even if the player has clicked behind the old one before pasting.
        anna.Hand.Type("来");
        Assert.Equal("来", page.address.Value);
        anna.Do(() => page.address.Value = $"{closed}");
        anna.Do(page.OnClickGo);
        anna.Do(page.address.Focus);
        park.RunUntil(() => page.go.IsInteractable);
        Assert.Equal(page.address.Caret, page.address.Mark);
        anna.Host.Own = null;
        anna.Hand.Type($"换地址了：{open}");
        anna.Hand.Press(Key.Enter);
        park.RunUntil(() => anna.Host.Left == open);

        Task<ParkListener> Open(ParkServerOptions options) =>
            ParkListener.Start(new ParkServer(options with { ContentFolder = served.FullName }, new TableSet()));
    }

    /// <summary>The game may have crashed, or the player may have closed the window by accident.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("回自己的乐园", false)]
    public async Task Whose_game_ended_in_a_friends_park_may_go_back_there(string way, bool isAsked)
    {
        var served = MakeContent();
        var address = FindPorts();
        var open = new ParkServerOptions { Port = address.Port, ContentPort = address.Port + 1, ContentFolder = served.FullName };
        await using var friend = await ParkListener.Start(new ParkServer(open, new TableSet()));
        var data = Directory.CreateTempSubdirectory("data-").FullName;
        using (var visit = new TestPark())
        {
            var guest = visit.Join("anna", equip: settings =>
            {
                ((QuietHost)settings.HostApp).Visited = address;
                return settings with { DataFolder = data };
            });
            if (way.Length > 0)
            {
                guest.Press("传送");
                guest.Press(way);
            }
        }
        using var park = new TestPark();
        var anna = park.Join("anna", equip: settings =>
        {
            settings.HostApp.KeepLook(Global.AvatarMinID);
            return settings with { DataFolder = data };
        });
        for (var i = 0; i < 100 && !anna.Read().Contains("回去"); i++)
        {
            park.Run(0.1);
            await Task.Delay(isAsked ? 100 : 10);
        }
        if (isAsked) anna.Press("回去");
        park.Run(1);
        Assert.Equal(isAsked ? address : null, anna.Host.Left);
    }

    [Fact]
    public void Who_may_be_the_owner_of_a_park_that_does_not_know_them_is_asked_before_they_come_in()
    {
        using var park = new TestPark();
        var anna = park.Connect("anna", equip: settings =>
        {
            foreach (var name in new[] { "小帆", "小满" }) ((QuietHost)settings.HostApp).Owners.Enqueue(name);
            return settings;
        });
        foreach (var (name, answer) in new[] { ("小帆", "不是"), ("小满", "就是我"), ("小满", "点错了"), ("小满", "就是我"), ("小满", "没错") })
        {
            park.RunUntil(() => anna.Read().Exists(text => text.Contains(name, StringComparison.Ordinal)));
            park.Run(3);
            Assert.Empty(park.Server.Players);
            anna.Press(answer);
        }
        park.RunUntil(() => anna.Self is not null);
        Assert.Equal([false, true], anna.Host.Answers);
        Assert.Equal("小满", anna.Do(() => DataManager.Instance.nickName));
    }

    /// <summary>If the park is still open, only this player was sent away, and they decide themselves whether to return.</summary>
    /// <param name="closes">Whether the whole park closes.</param>
    /// <param name="isAtAFriends">Whether the player visits from another computer, not from a second window on the owner's.</param>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public async Task Guests_of_a_park_that_closes_come_back_by_themselves_once_it_is_open_again(bool closes, bool isAtAFriends)
    {
        var served = MakeContent();
        var port = FindPorts().Port;

        using var park = new TestPark();
        var anna = park.Join("anna");
        if (isAtAFriends) anna.Host.Visited = new ParkAddress("127.0.0.1", port - 1);
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).Install(anna.World));
        await using var stays = closes ? null : await Open();
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains("关闭了乐园", StringComparison.Ordinal)));
        Assert.Empty(anna.World.FindAll<HintText>());
        if (closes) park.RunUntil(() => anna.Do(() => ResourceManager.Instance.RemoteVersionProblem) is not null);
        else
        {
            for (var i = 0; i < 60; i++)
            {
                park.Run(0.1);
                await Task.Delay(10);
            }
        }
        park.Run(0.1);
        Assert.Equal(!closes, anna.World.FindAll<UIMsgBox>().Single().buttons[1].IsInteractable);
        if (!closes) return;

        await using var host = await Open();
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);

        Task<ParkListener> Open() => ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
    }

    [Fact]
    public async Task Guests_come_back_when_the_owner_opens_the_park_again_at_once()
    {
        var served = MakeContent();
        var port = FindPorts().Port;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Host.Visited = new ParkAddress("127.0.0.1", port - 1);
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).Install(anna.World));
        park.Server.DisconnectOthers("ben");
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count > 0);
        for (var i = 0; i < 15; i++)
        {
            park.Run(0.1);
            await Task.Delay(20);
        }
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);
    }

    /// <summary>
    /// The park was open all the time. Only the player's connection was lost, for example because their laptop was asleep.
    /// </summary>
    [Fact]
    public async Task Whose_line_alone_was_lost_comes_back_by_themselves()
    {
        var served = MakeContent();
        var port = FindPorts().Port;
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = port, ContentFolder = served.FullName }, new TableSet()));
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Host.Visited = new ParkAddress("127.0.0.1", port - 1);
        anna.Do(
            () => (ClientSettings.Current with { HasAllContent = false, ContentServer = $"http://127.0.0.1:{port}/" }).Install(anna.World));
        anna.Road!.Cut(60);
        for (var i = 0; i < 80 && anna.World.FindAll<UIMsgBox>().Count == 0; i++) park.Wait(1);
        Assert.Contains("重新进入", anna.Read());
        park.RunUntil(() => anna.World.FindAll<UIMsgBox>().Count == 0);
    }

    /// <summary>Otherwise, a friend's park could make the game send requests to other devices, such as the player's router.</summary>
    [Fact]
    public async Task A_friends_park_has_its_visitors_ask_no_other_machine()
    {
        using var friend = new TcpListener(IPAddress.Loopback, 0);
        using var other = new TcpListener(IPAddress.Loopback, 0);
        friend.Start();
        other.Start();
        using var park = new TestPark();
        var anna = park.Join("anna");
        var isOver = false;
        Load(new ParkAddress("192.0.2.1"));
        park.RunUntil(() => isOver);

        using var request = new WebRequest($"http://{friend.LocalEndpoint}/");
        using (var line = await friend.AcceptTcpClientAsync())
        {
            await line.GetStream().WriteAsync(
                Encoding.ASCII.GetBytes($"HTTP/1.1 302 Found\r\nLocation: http://{other.LocalEndpoint}/\r\nContent-Length: 0\r\n\r\n"));
            await Assert.ThrowsAsync<HttpRequestException>(() => request.Loading);
        }
        Assert.False(other.Pending());

        Load(null);
        park.RunUntil(other.Pending);

        void Load(ParkAddress? visited)
        {
            anna.Host.Visited = visited;
            anna.Do(() => AsyncTaskManager.Instance.LoadWebImage($"http://{other.LocalEndpoint}/x.png", _ => isOver = true));
        }
    }

    /// <summary>Creates a folder with the smallest content that a park can serve.</summary>
    private static DirectoryInfo MakeContent()
    {
        var served = Directory.CreateTempSubdirectory("served-");
        Directory.CreateDirectory(Path.Combine(served.FullName, "android/v1"));
        File.WriteAllText(Path.Combine(served.FullName, "android/v1/Version.txt"), "{}");
        return served;
    }

    /// <summary>Finds two free ports in a row. They are too low for the system to give them to another program by chance.</summary>
    private static ParkAddress FindPorts()
    {
        while (true)
        {
            var port = Random.Shared.Next(10_000, 30_000);
            try
            {
                using var first = new TcpListener(IPAddress.Loopback, port);
                first.Start();
                using var second = new TcpListener(IPAddress.Loopback, port + 1);
                second.Start();
                return new ParkAddress("127.0.0.1", port);
            }
            catch (SocketException)
            {
                // Try two other ports.
            }
        }
    }

    /// <summary>Lets a player leave while they are speaking.</summary>
    /// <returns>A reference that shows whether their client is still in memory.</returns>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference Leave(TestPark park)
    {
        var anna = park.Join(
            "anna", equip: settings => settings with { Voice = new TestSound(park.Clock), Speech = new TestSpeech() });
        Assert.True(anna.Do(() => RtcManager.Instance.Record(static _ => { })));
        park.Run(1);
        park.Leave(anna);
        return new WeakReference(anna.World);
    }
}

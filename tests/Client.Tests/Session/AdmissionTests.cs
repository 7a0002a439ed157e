/*
 * Plays through bans and waiting at the door with several clients and one test server. The tests
 * set park.PlayerAddress before a client connects, so that players share an address or come from
 * different ones. They use Join for players who should get in, and Connect for those who are
 * expected to be held up. The results are read from the message boxes of the clients, from what
 * the owner sees, and from the server's own players.
 */
using DefProto;
using Platform;

namespace Client.Tests.Session;

/// <summary>Tests that the owner of a park decides who can enter.</summary>
public sealed class AdmissionTests
{
    [Fact]
    public void Banned_player_stays_out_even_with_a_new_account_until_the_owner_lets_them_in()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // Carol, bad and eve all come from this address before the ban. Eve has left by then, but
        // must still count as an earlier guest at the end.
        park.PlayerAddress = "tunnel";
        var (carol, bad) = (park.Join("carol"), park.Join("bad"));
        park.CloseClient(park.Join("eve"));

        // Blocking only mutes the other player, because Anna doesn't own the park yet.
        BlockPlayer(anna, "无法撤销");
        park.Run(1);
        park.CloseClient(anna);
        // Anna returns from another address than the player she is about to ban.
        park.PlayerAddress = null;
        anna = park.JoinAsOwner("anna");
        park.PlayerAddress = "tunnel";
        park.RunUntil(() => anna.See(bad) is not null);
        // The expected warning differs from the first time, because the same button now bans the
        // player from the park instead of muting them.
        BlockPlayer(anna, "进来");
        WaitForReason(bad, "乐园主人把你拉黑了");
        // The one player left is carol, so the ban has removed bad but not the other guest with
        // the same address.
        park.RunUntil(() => anna.World.FindAll<OtherPlayer>().Count == 1);
        park.CloseClient(bad);

        // The banned account is told about the ban. A new account from the same address gets a
        // message with its own name instead, and the owner reads that it is at the door.
        WaitForReason(park.Connect("bad"), "乐园主人把你拉黑了");
        WaitForReason(park.Connect("worse"), "“worse”");
        park.RunUntil(() => anna.ReadTexts().Exists(text => text.Contains("worse在门外", StringComparison.Ordinal)));
        // Dora has done nothing wrong, but she is new and shares the address, so she has to wait
        // as well.
        var dora = park.Connect("dora");
        WaitForReason(dora, "“dora”");
        park.CloseClient(dora);
        // Players who were in the park before the ban can still come and go.
        Assert.NotNull(anna.See(carol));
        park.CloseClient(carol);
        park.Join("carol");
        park.Join("eve");

        LetPlayerIn("dora");
        park.Join("dora");
        // Letting dora in must not open the door for others from her address.
        WaitForReason(park.Connect("worse"), "“worse”");
        LetPlayerIn("bad");
        park.Join("bad");

        void BlockPlayer(ParkPlayer player, string warning)
        {
            // The window shown is that of bad, whichever player does the blocking.
            player.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: bad.Uid));
            park.RunUntil(() => player.Window is UIPlayerInfo);
            player.Press("拉黑");
            park.RunUntil(() => player.ReadTexts().Exists(text => text.Contains(warning, StringComparison.Ordinal)));
            player.AnswerQuestion("拉黑");
        }

        void WaitForReason(ParkPlayer player, string reason) =>
            park.RunUntil(
                () => player.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains(reason, StringComparison.Ordinal)));

        void LetPlayerIn(string name)
        {
            anna.Do(() => UISocialize.Open());
            // Looks the row up again on each call and accepts it only while it says that the
            // player is at the door. The last wait therefore ends when the row is gone or its
            // state has changed.
            SessionItem? Row() =>
                anna.World.FindAll<SessionItem>().FirstOrDefault(row => row.nameText.Value == name && row.state.stateText.Value == "在门外");
            park.RunUntil(() => Row() is not null);
            anna.Press(Row()!.ShowTip);
            anna.Press("让TA进来");
            park.RunUntil(() => Row() is null);
            anna.Do(() => UISocialize.Current!.Close());
        }
    }

    [Fact]
    public void New_player_waits_for_their_turn_when_others_keep_asking_for_accounts()
    {
        using var park = new TestPark();
        var isOver = false;
        var accountCount = 0;
        // These 250 links come from the address that anna uses later, so they compete with her for
        // accounts.
        var others = Enumerable.Range(0, 250).Select(_ => new GameLink(
            new MemoryConnector(transport => park.Server.Serve(transport, isLocal: false, "school")), park.Clock)).ToList();
        others.ForEach(other => other.Connect("", 0));
        // No game client runs these links, so their answers have to be delivered by hand after a
        // frame. Without this, AskForAccount would get no answers and couldn't repeat its request.
        park.FrameFinished += () => others.ForEach(other => other.DeliverMessages());
        park.Run();
        others.ForEach(AskForAccount);
        park.Run(1);

        park.PlayerAddress = "school";
        var anna = park.Connect("anna");
        WaitForMessage("正在排队");
        // From now on refused links give up, so the queue can empty and anna gets the message with
        // her name.
        isOver = true;
        WaitForMessage("“anna”");

        void AskForAccount(GameLink other) => other.Request<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = Global.VERSION, Account = $"x{++accountCount}", Password = "x" },
            null, (code, _) =>
            {
                // A link that is refused with this code asks again at once under a new name. The
                // first round uses x1 to x250, so the first repeat is x251.
                if (code == "OBE-011" && !isOver) AskForAccount(other);
            });

        void WaitForMessage(string text) => park.RunUntil(
            () => anna.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains(text, StringComparison.Ordinal)));
    }

    [Fact]
    public void Banned_player_cannot_use_their_old_accounts_after_a_second_ban()
    {
        using var park = new TestPark();
        var anna = park.JoinAsOwner("anna");
        park.PlayerAddress = "tunnel";
        // Creates both spare accounts before the first ban, so that they belong to earlier guests
        // from this address.
        foreach (var name in (string[])["bad2", "bad3"]) park.CloseClient(park.Join(name));
        var (bad, dora) = (park.Join("bad"), park.Join("dora"));
        foreach (var next in (string[])["bad2", "bad3"])
        {
            anna.Do(() => GameService.Instance.BanPlayer(bad.Uid, true, ""));
            park.RunUntil(() => anna.World.FindAll<OtherPlayer>().Count == 1);
            park.CloseClient(bad);
            // After the first ban bad2 still gets in, being an earlier guest. After the second ban
            // bad3 is just as old, but must stay outside, so the test can't wait for it to join.
            bad = next == "bad2" ? park.Join(next) : park.Connect(next);
        }
        park.RunUntil(() => bad.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains("“bad3”", StringComparison.Ordinal)));
        // Dora was in the park during both bans, so she can leave and return in spite of the
        // shared address.
        park.CloseClient(dora);
        park.Join("dora");
    }

    [Fact]
    public void Owner_can_remove_a_guest_who_stays_in_a_lobby()
    {
        using var park = new TestPark();
        var anna = park.JoinAsOwner("anna");
        park.PlayerAddress = "school";
        var bad = park.Join("bad");
        bad.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(bad);
        anna.Press("找人");
        park.Run(1);
        anna.Press("face", anna.Window);
        park.RunUntil(() => anna.Window is UIPlayerInfo { nickName.Value: "bad" });
        anna.Press("拉黑");
        anna.AnswerQuestion("拉黑");
        // The server is asked, because bad was in a lobby and not beside anna.
        park.RunUntil(() => park.Server.Find(bad.Uid) is null);
    }

    /// <summary>Guests can share a network address, for example at the same school.</summary>
    [Fact]
    public void Ban_does_not_keep_out_earlier_guests_with_the_same_address()
    {
        using var park = new TestPark();
        var anna = park.JoinAsOwner("anna");
        park.PlayerAddress = "school";
        var (bad, loud, dora) = (park.Join("bad"), park.Join("loud"), park.Join("dora"));
        BlockPlayer(bad);
        park.CloseClient(loud);
        loud = park.Join("loud");
        park.CloseClient(dora);
        // Loud is banned after returning, while dora is away. She was present at the first ban,
        // and must still get in after this second one.
        BlockPlayer(loud);
        park.Join("dora");

        void BlockPlayer(ParkPlayer player)
        {
            anna.Do(() => GameService.Instance.BanPlayer(player.Uid, true, ""));
            park.RunUntil(() => park.Server.Find(player.Uid) is null);
        }
    }
}

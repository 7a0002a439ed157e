namespace Client.Tests.Session;

/// <summary>Tests who can enter a park. Its owner decides this.</summary>
public sealed class AdmissionTests
{
    [Fact]
    public void Whom_the_host_blocks_stays_out_with_all_they_pretend_to_be_until_the_host_lets_them_in()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Address = "tunnel";
        var (carol, bad) = (park.Join("carol"), park.Join("bad"));
        park.Leave(park.Join("eve"));

        // Anna isn't the park's owner yet, so her block only mutes the other player. As the owner, she must still be able to ban them.
        Block(anna, "无法撤销");
        park.Run(1);
        park.Leave(anna);
        park.Address = null;
        anna = park.JoinAtHome("anna");
        park.Address = "tunnel";
        park.RunUntil(() => anna.See(bad) is not null);
        Block(anna, "进来");
        ReadsWhy(bad, "乐园主人把你拉黑了");
        park.RunUntil(() => anna.World.FindAll<OtherPlayer>().Count == 1);
        park.Leave(bad);

        // The banned player comes back, first with the same account and then with a new one. A new friend from the same address has to
        // wait, too.
        ReadsWhy(park.Connect("bad"), "乐园主人把你拉黑了");
        ReadsWhy(park.Connect("worse"), "“worse”");
        park.RunUntil(() => anna.Read().Exists(text => text.Contains("worse在门外", StringComparison.Ordinal)));
        var dora = park.Connect("dora");
        ReadsWhy(dora, "“dora”");
        park.Leave(dora);
        // Players who were in the park before the ban can still come and go.
        Assert.NotNull(anna.See(carol));
        park.Leave(carol);
        park.Join("carol");
        park.Join("eve");

        LetIn("dora");
        park.Join("dora");
        ReadsWhy(park.Connect("worse"), "“worse”");
        LetIn("bad");
        park.Join("bad");

        void Block(ParkPlayer player, string warning)
        {
            player.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: bad.Uid));
            park.RunUntil(() => player.Window is UIPlayerInfo);
            player.Press("拉黑");
            park.RunUntil(() => player.Read().Exists(text => text.Contains(warning, StringComparison.Ordinal)));
            player.Answer("拉黑");
        }

        void ReadsWhy(ParkPlayer player, string why) =>
            park.RunUntil(() => player.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains(why, StringComparison.Ordinal)));

        void LetIn(string name)
        {
            anna.Do(() => UISocialize.Open());
            SessionItem? Row() =>
                anna.World.FindAll<SessionItem>().FirstOrDefault(row => row.nameText.Value == name && row.state.stateText.Value == "在门外");
            park.RunUntil(() => Row() is not null);
            anna.Press(Row()!.ShowTip);
            anna.Press("让TA进来");
            park.RunUntil(() => Row() is null);
            anna.Do(() => UISocialize.Current!.Close());
        }
    }

    /// <summary>Each copy of the game has its own account, and a banned player may have used several of them in this park before.</summary>
    [Fact]
    public void Who_comes_again_as_others_from_before_is_kept_out_by_the_second_press()
    {
        using var park = new TestPark();
        var anna = park.JoinAtHome("anna");
        park.Address = "tunnel";
        foreach (var name in (string[])["bad2", "bad3"]) park.Leave(park.Join(name));
        var (bad, dora) = (park.Join("bad"), park.Join("dora"));
        foreach (var next in (string[])["bad2", "bad3"])
        {
            anna.Do(() => GameService.Instance.BanPlayer(bad.Uid, true, ""));
            park.RunUntil(() => anna.World.FindAll<OtherPlayer>().Count == 1);
            park.Leave(bad);
            bad = next == "bad2" ? park.Join(next) : park.Connect(next);
        }
        park.RunUntil(() => bad.World.FindAll<UIMsgBox>().Any(box => box.txtContent.Value.Contains("“bad3”", StringComparison.Ordinal)));
        park.Leave(dora);
        park.Join("dora");
    }

    /// <summary>
    /// Several players can share one network address, for example at a school. They may leave and return between two bans.
    /// </summary>
    [Fact]
    public void Who_was_there_when_one_was_blocked_may_come_back_also_after_the_next()
    {
        using var park = new TestPark();
        var anna = park.JoinAtHome("anna");
        park.Address = "school";
        var (bad, loud, dora) = (park.Join("bad"), park.Join("loud"), park.Join("dora"));
        Block(bad);
        park.Leave(loud);
        loud = park.Join("loud");
        park.Leave(dora);
        Block(loud);
        park.Join("dora");

        void Block(ParkPlayer player)
        {
            anna.Do(() => GameService.Instance.BanPlayer(player.Uid, true, ""));
            park.RunUntil(() => park.Server.Find(player.Uid) is null);
        }
    }
}

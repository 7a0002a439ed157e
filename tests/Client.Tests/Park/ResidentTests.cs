using Client.Tests.Social;
using DefProto;
using Server;

namespace Client.Tests.Park;

public sealed class ResidentTests
{
    private const long Host = 800_001;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_resident_who_asks_along_on_a_ride_goes_there_with_the_player(int day)
    {
        using var park = new TestPark(residents: 12, seed: day);
        var anna = park.Join("anna");
        var coins = anna.Do(() => DataManager.Instance.goldCoin);
        // Nothing opens over what she does.
        for (var i = 0; i < 480 && !IsAsked(anna); i++) park.Run(1);
        Assert.Null(anna.Window);
        var asked = anna.World.FindFirst<ResidentInvitation>()!;
        var invitation = asked.invitation;
        park.Run(1);
        // They stand at her side, neither before her nor between her and the camera.
        anna.Do(() =>
        {
            var way = GameManager.Instance.GetPlayer(invitation.InviterUid)!.Transform.Position - anna.Self!.Transform.Position;
            Assert.InRange(MathF.Abs(Vector3.Dot(way, anna.Self.Transform.Forward)) / way.Length(), 0, 0.5f);
        });
        anna.Press(asked.OnClickJoin);
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.CurrentFacilityState) == invitation.Type);
        park.Run(5);
        Assert.InRange(
            anna.Do(
                () =>
                    Vector3.Distance(
                        GameManager.Instance.GetPlayer(invitation.InviterUid)!.Transform.Position, anna.Self!.Transform.Position)),
            0, 3);
        Assert.Equal(coins, anna.Do(() => DataManager.Instance.goldCoin));
    }

    /// <summary>Anna is asked along on a ride and doesn't come. Then she walks up and down the park.</summary>
    /// <param name="isLater">Whether she goes to another resident half a minute later before she says anything.</param>
    /// <param name="says">What she says before she walks, line by line.</param>
    [Theory]
    [InlineData(true, false, "", false)]
    [InlineData(false, false, "", false)]
    [InlineData(true, true, "今天天气真好", true)]
    [InlineData(true, true, "今天天气真好|别跟着我|谢谢", false)]
    [InlineData(true, true, "别忘了跟上", true)]
    [InlineData(true, true, "走开", false)]
    [InlineData(true, false, "下次吧", false)]
    public void Resident_follows_a_player_after_a_refusal_only_when_spoken_to(bool isRefused, bool isLater, string says, bool isFollowed)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        for (var i = 0; i < 480 && !IsAsked(anna); i++) park.Run(1);
        park.Run(3);
        if (isRefused) anna.Press(anna.World.FindFirst<ResidentInvitation>()!.OnClickRefuse);
        else park.Wait(30);
        if (isLater)
        {
            park.Wait(30);
            anna.Do(() => anna.Self!.FollowPlayer(
                GameManager.Instance.OtherPlayers.Values.MinBy(
                    other => Vector3.Distance(other.Transform.Position, anna.Self.Transform.Position))));
            park.Run(15);
        }
        foreach (var line in says.Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            anna.Do(() => GameService.Instance.SendCSSceneChat(line, CSSceneChat.Types.Type.Scene));
            park.Run(1);
        }
        var start = anna.Self!.Transform.Position;
        var company = Enumerable.Range(0, 6).Select(leg =>
        {
            anna.Do(() => anna.Self!.GoToPosition(start + new Vector3(leg % 2 == 0 ? 25 : 0, 0, 0), null));
            park.Run(10);
            return park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Resident>()
                .Where(resident => Vector3.Distance(resident.Position, anna.Self!.Transform.Position) < 5).ToList();
        }).ToList();
        Assert.Equal(isFollowed, company.Zip(company.Skip(1)).Any(ends => ends.First.Intersect(ends.Second).Any()));
    }

    /// <summary>They like to throw balls there themselves.</summary>
    [Fact]
    public void Nobody_walks_into_who_stands_at_a_ride()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var place = anna.Do(
            () => anna.World.FindAll<BasketballMachine>().First(machine => machine.localId == 1).palyingPosObj.Transform.Position);
        var scene = park.Server.Find(anna.Uid)!.Scene!;
        while (IsCrowded(2)) park.Run(1);
        anna.Do(() => anna.Self!.ForceSetPosition(place));
        for (var i = 0; i < 500; i++)
        {
            park.Run(0.5);
            Assert.False(IsCrowded(0.3f), $"after {i} steps");
        }

        bool IsCrowded(float reach) =>
            scene.Players.Any(other => other.Uid != anna.Uid && Vector3.Distance(other.Position, place) < reach);
    }

    [Fact]
    public void No_resident_asks_along_whom_a_friend_in_a_lobby_is_about_to_call()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Wait(235);
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.FindLobby(ben);
        for (var i = 0; i < 40; i++)
        {
            park.Run(1);
            Assert.False(IsAsked(anna));
        }
    }

    /// <summary>Ben, who only talks with anna, is offered her first.</summary>
    [Fact]
    public void Who_has_come_along_is_the_first_to_choose_among_friends()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Talk(park, anna, ben);
        var friend = park.Server.Get<Residents>().Find(Host + 1)!;
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().Answer(park.Server.Find(anna.Uid)!, friend, "过来一下"));
        park.RunUntil(() => Choices(anna).Contains(friend.Uid));
        Assert.Equal(friend.Uid, Choices(anna)[0]);
        Assert.Equal(anna.Uid, Choices(ben)[0]);
        anna.WalkInto("FerrisShweelCollider");
        anna.Answer("邀请好友");
        park.RunUntil(() => anna.Window is UIFriendListController);
        anna.Press("确定");
        park.RunUntil(() => anna.Self!.IsCarried && friend.IsOccupied);

        static List<long> Choices(ParkPlayer player) => player.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId());
    }

    /// <summary>Anna has called her, and reads her letters when she asks which way to go.</summary>
    [Fact]
    public void Who_was_called_waits_for_the_answer_like_any_friend()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var friend = park.Server.Get<Residents>().Find(Host + 1)!;
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        anna.Do(() => UISocialize.Open());
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().Answer(park.Server.Find(anna.Uid)!, friend, "一起去坐摩天轮吧"));
        for (var i = 0; i < 40 && !Reads("阿福邀请你一起玩，正在等你回答"); i++) park.Run(1);
        park.Wait(52);
        park.RunUntil(() => Reads("阿福的邀请取消了"));

        bool Reads(string text) => anna.Do(() => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(notice => notice.Value == text));
    }

    /// <summary>On rides that ask nobody along, too.</summary>
    [Theory]
    [InlineData(FacilityType.Tcarousel, 4001)]
    [InlineData(FacilityType.TturboDrop, 5001)]
    public void Who_was_called_gets_on_beside_the_player(FacilityType ride, int id)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var (player, friend) = (park.Server.Find(anna.Uid)!, park.Server.Get<Residents>().Find(Host + 1)!);
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        anna.Do(() => anna.Self!.ForceSetPosition(friend.Position + Vector3.UnitX));
        park.Run(1);
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().Answer(player, friend, "过来一下"));
        park.Run(8);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(ride, id, default, 0, 0));
        park.RunUntil(() => park.Server.Get<PlayerInteractions>().SharingActivityWith(friend).Contains(player));
        if (ride != FacilityType.Tcarousel) return;
        // Nor do they stay there with somebody else.
        var ben = park.Join("ben");
        ben.Do(() => GameService.Instance.OnSendCSFacilityStart(ride, id, default, 0, 0));
        park.Run(3);
        anna.Do(() => SceneParkController.SelfLeaveCarousel());
        park.RunUntil(() => park.Server.Get<Facilities>().FindRide(friend.Scene!, friend) is null);
    }

    [Fact]
    public void Who_comes_back_from_a_long_game_finds_the_same_people()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var before = People();
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.FindLobby(anna);
        park.Wait(90);
        anna.Do(SubGameNavigation.ReturnToPark);
        // Who has come along to the game is on their way back as well.
        park.RunUntil(() => anna.Self is not null && before.SequenceEqual(People()));

        IEnumerable<string> People() =>
            anna.Do(
                () =>
                    GameManager.Instance.OtherPlayers.Values.Select(other => $"{other.playerData.uid} {other.playerData.nick_name}")
                        .Order()
                        .ToList());
    }

    [Fact]
    public void Nobody_who_waits_for_players_stands_in_somebody()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var before = new Dictionary<long, Vector3>();
        for (var i = 0; i < 60; i++)
        {
            park.Run(1);
            var now = anna.Do(() =>
                GameManager.Instance.OtherPlayers.ToDictionary(other => other.Key, other => other.Value.Transform.Position));
            var still = now.Where(one => before.TryGetValue(one.Key, out var place) && place == one.Value)
                .Select(one => one.Value).ToList();
            foreach (var (index, place) in still.Index())
                Assert.DoesNotContain(still.Skip(index + 1), other => Vector3.Distance(place, other) < 0.4f);
            before = now;
        }
    }

    [Fact]
    public void No_resident_has_the_name_of_a_player_or_of_their_friend()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var ben = park.Join("阿福");
        Assert.Equal([ben.Uid], People("阿福"));
        ben.Do(() => GameManager.Instance.ChangeName("糖糖"));
        // Whoever is busy with something ends it first, and whose name is free again comes back.
        for (var i = 0; i < 60 && (People("阿福") is not [800_002] || People("糖糖").Count > 1); i++) park.Wait(5);
        Assert.Equal([800_002], People("阿福"));
        Assert.Equal([ben.Uid], People("糖糖"));

        // Who asks each other are friends.
        foreach (var (one, other) in new[] { (anna, ben.Uid), (ben, anna.Uid) })
        {
            one.Do(() => GameService.Instance.AskFriend(other, _ => { }, (_, _) => { }));
            park.Run(1);
        }
        park.Leave(ben);
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.FindLobby(anna);
        // Ben could still come back for a while; then the park closes.
        park.Wait(180);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        for (var i = 0; i < 60 && People("糖糖").Count > 0; i++) park.Wait(5);
        Assert.Empty(People("糖糖"));
        Assert.Single(People("阿福"));

        List<long> People(string name) => anna.Do(
            () => GameManager.Instance.OtherPlayers.Values.Where(other => other.playerData.nick_name == name)
                .Select(other => other.playerData.uid).ToList());
    }

    [Fact]
    public void A_friend_has_the_same_face_in_the_park_and_in_their_letters_though_nobody_is_there_any_more()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var look = anna.Do(
            () => GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.nick_name == "小满").playerData.avatar);
        park.Wait(70);
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        park.FindLobby(anna);
        park.Wait(90);
        var face = "";
        anna.Do(() => GameService.Instance.FetchMessageSessions(all => face = all.Single().Head));
        park.RunUntil(() => face.Length > 0);
        Assert.Equal(MessageMedia.PortraitOf(look), face);

        // So they have at the games.
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.Qualifying));
        park.FindLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 2));
        Assert.Equal($"avatar:{look}", anna.Do(
            () => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Single(player => player.User.Nickname == "小满").User.PhotoUrl));
    }

    [Fact]
    public void Who_joins_a_game_has_the_face_that_players_know_from_the_park()
    {
        using var park = new TestPark(residents: 12, seed: 2);
        var anna = park.Join("anna");
        var faces = anna.Do(() => GameManager.Instance.OtherPlayers.Values.ToDictionary(
            other => other.playerData.nick_name, other => $"avatar:{other.playerData.avatar}"));
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
        park.FindLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 4));
        Assert.All(
            anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Where(player => player.User.Uid != anna.Uid)),
            player => Assert.Equal(faces[player.User.Nickname], player.User.PhotoUrl));
    }

    /// <summary>Each of them races with seven others.</summary>
    [Fact]
    public void When_all_who_live_here_play_with_somebody_visitors_join_in()
    {
        using var park = new TestPark(residents: 12);
        foreach (var name in new[] { "anna", "ben", "carl", "dora" }) park.Play(SubGameType.BridgeRace, park.Join(name));
        var names = park.Server.Get<Server.Scenes>().All.SelectMany(scene => scene.Players).Select(player => player.Account.User.NickName);
        Assert.Distinct(names);
    }

    /// <summary>The park closes when it stays empty, and opens anew for whoever comes then.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_sits_in_a_lobby_whom_a_friend_sees_in_the_park(bool isOpenedAnew)
    {
        using var park = new TestPark(residents: 12);
        var ben = park.Join("ben");
        var anna = isOpenedAnew ? null : park.Join("anna");
        if (isOpenedAnew)
        {
            ben.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
            park.Wait(90);
        }
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.BombCat));
        park.FindLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 4));
        anna ??= park.Join("anna");
        var seen = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Select(other => other.playerData.nick_name).ToList());
        Assert.Empty(ben.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Select(player => player.User.Nickname))
            .Intersect(seen));
    }

    [Fact]
    public void A_friend_writes_to_whoever_comes_back_after_a_day()
    {
        using var park = new TestPark(residents: 2);
        var anna = park.Join("anna");
        park.Wait(70);
        park.Leave(anna);
        park.Clock.Advance(TimeSpan.FromDays(1));
        anna = park.Join("anna");
        park.RunUntil(() => park.Server.Accounts.Letters(anna.Uid, Host, 0, 9).Count == 2);
    }

    [Fact]
    public void Who_left_before_choosing_who_to_be_is_asked_again()
    {
        using var park = new TestPark();
        var hasty = park.Connect("anna", delay: 0.2);
        park.RunUntil(() => park.Server.Accounts.Find("anna") is { User.Roles.Count: > 0 });
        park.Leave(hasty);
        foreach (var isChosen in (bool[])[false, true])
        {
            var anna = park.Join("anna", staysNew: true);
            park.RunUntil(() => anna.Window is ChooseAvatarController);
            if (isChosen) anna.Press(((ChooseAvatarController)anna.Window!).OnConfirm);
            park.Run(1);
            park.Leave(anna);
        }
        var last = park.Join("anna", staysNew: true);
        park.Run(1);
        Assert.Null(last.Window);
    }

    private static bool IsAsked(ParkPlayer player) => player.World.FindFirst<ResidentInvitation>() is not null;
}

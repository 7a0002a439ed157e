/*
 * Tests the residents, who are players run by the server, as they invite and accompany players,
 * react to chat, and move between the park and the game lobbies. Most tests create a TestPark with
 * twelve residents and watch them from two sides: through a player's client inside Do, and through
 * server services such as Residents and Facilities. To get a certain resident to act, a test waits
 * until Residents reports them available and then passes a chat line to ResidentReplies on the
 * server. Residents act in their own time, so many checks come after a polling loop. The last test
 * has no residents and covers a new player's choice of avatar.
 */
using Client.Tests.Social;
using DefProto;
using Server;

namespace Client.Tests.Park;

public sealed class ResidentTests
{
    /// <summary>
    /// The residents' ids count up from here. The tests often use the next one, 800_002, who is
    /// called 阿福.
    /// </summary>
    private const long FirstResidentUid = 800_001;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Resident_rides_with_a_player_who_accepts_their_invitation(int seed)
    {
        using var park = new TestPark(residents: 12, seed: seed);
        var anna = park.Join("anna");
        var coins = anna.Do(() => DataManager.Instance.goldCoin);
        // Residents may take up to eight minutes to invite a player.
        for (var i = 0; i < 480 && !IsInvitedByResident(anna); i++) park.Run(1);
        // An invitation must not open a window. If none came within the loop, the next lines fail
        // on the missing object.
        Assert.Null(anna.Window);
        var asked = anna.World.FindFirst<ResidentInvitation>()!;
        var invitation = asked.invitation;
        park.Run(1);
        // The resident must stand to the side, so that they don't block the player's view.
        anna.Do(() =>
        {
            var way = GameManager.Instance.GetPlayer(invitation.InviterUid)!.Transform.Position - anna.Self!.Transform.Position;
            // Dividing by the length gives the cosine of the angle to the view direction, and at
            // most 0.5 means 60 to 120 degrees, on either side. With a forward of (0, 0, 1), a
            // resident at (2, 0, 1) gives 0.45 and passes, while one at (1, 0, 1) gives 0.71 and
            // fails.
            Assert.InRange(MathF.Abs(Vector3.Dot(way, anna.Self.Transform.Forward)) / way.Length(), 0, 0.5f);
        });
        anna.Press(asked.OnClickJoin);
        // The ride is taken from the invitation, because different seeds may lead to different
        // rides.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.CurrentFacilityState) == invitation.Type);
        park.Run(5);
        Assert.InRange(
            anna.Do(
                () =>
                    Vector3.Distance(
                        GameManager.Instance.GetPlayer(invitation.InviterUid)!.Transform.Position, anna.Self!.Transform.Position)),
            0, 3);
        // A ride at a resident's invitation must cost the player nothing.
        Assert.Equal(coins, anna.Do(() => DataManager.Instance.goldCoin));
    }

    /// <param name="visitsAnotherResident">Whether the player walks up to another resident after declining.</param>
    /// <param name="messages">What the player says in the chat, separated by |.</param>
    [Theory]
    [InlineData(true, false, "", false)]
    [InlineData(false, false, "", false)]
    [InlineData(true, true, "今天天气真好", true)]
    [InlineData(true, true, "今天天气真好|别跟着我|谢谢", false)]
    [InlineData(true, true, "别忘了跟上", true)]
    [InlineData(true, true, "走开", false)]
    [InlineData(true, false, "下次吧", false)]
    public void Residents_leave_a_player_alone_after_a_declined_invitation(
        bool isRefused, bool visitsAnotherResident, string messages, bool isFollowed)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        for (var i = 0; i < 480 && !IsInvitedByResident(anna); i++) park.Run(1);
        park.Run(3);
        // Pressing the refuse button and letting the invitation run out are separate cases. An
        // unanswered invitation ends after 25 seconds, so 30 are enough.
        if (isRefused) anna.Press(anna.World.FindFirst<ResidentInvitation>()!.OnClickRefuse);
        else park.Wait(30);
        if (visitsAnotherResident)
        {
            park.Wait(30);
            // Anna is the only real player here, so the nearest other player is a resident.
            anna.Do(() => anna.Self!.FollowPlayer(
                GameManager.Instance.OtherPlayers.Values.MinBy(
                    other => Vector3.Distance(other.Transform.Position, anna.Self.Transform.Position))));
            park.Run(15);
        }
        foreach (var line in messages.Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            anna.Do(() => GameService.Instance.SendCSSceneChat(line, CSSceneChat.Types.Type.Scene));
            park.Run(1);
        }
        var start = anna.Self!.Transform.Position;
        // She walks back and forth between two points 25 apart, starting with the far one, and
        // each leg notes the residents within 5 of her. The inner ToList fixes that result at the
        // end of its leg. The outer one makes the walk happen once, because Zip below reads the
        // sequence twice.
        var company = Enumerable.Range(0, 6).Select(leg =>
        {
            anna.Do(() => anna.Self!.GoToPosition(start + new Vector3(leg % 2 == 0 ? 25 : 0, 0, 0), null));
            park.Run(10);
            return park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Resident>()
                .Where(resident => Vector3.Distance(resident.Position, anna.Self!.Transform.Position) < 5).ToList();
        }).ToList();
        // A resident counts as a follower when they are near her at the end of two legs in a row.
        // The ends are 25 apart and the reach is 5, so one who stands still can't be near both.
        Assert.Equal(isFollowed, company.Zip(company.Skip(1)).Any(ends => ends.First.Intersect(ends.Second).Any()));
    }

    [Fact]
    public void Residents_do_not_walk_into_a_player_who_stands_at_a_ride()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var place = anna.Do(
            () => anna.World.FindAll<BasketballMachine>().First(machine => machine.localId == 1).palyingPosObj.Transform.Position);
        // The positions come from the server's scene, so the check doesn't depend on how the
        // client draws the movement.
        var scene = park.Server.Find(anna.Uid)!.Scene!;
        while (IsCrowded(2)) park.Run(1);
        anna.Do(() => anna.Self!.ForceSetPosition(place));
        // These are 250 seconds in steps of half a second, short enough to notice a resident who
        // only passes through.
        for (var i = 0; i < 500; i++)
        {
            park.Run(0.5);
            Assert.False(IsCrowded(0.3f), $"after {i} steps");
        }

        // Distances are measured from the machine's playing position, where anna is put, and she
        // herself is left out.
        bool IsCrowded(float reach) =>
            scene.Players.Any(other => other.Uid != anna.Uid && Vector3.Distance(other.Position, place) < reach);
    }

    [Fact]
    public void Resident_does_not_invite_a_player_whose_friend_has_just_entered_a_lobby()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Wait(235);
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(ben);
        // Check every second instead of once at the end, because an invitation could appear and
        // disappear again in between.
        for (var i = 0; i < 40; i++)
        {
            park.Run(1);
            Assert.False(IsInvitedByResident(anna));
        }
    }

    [Fact]
    public void Invitation_list_starts_with_the_resident_whom_the_player_has_called_over()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
        var friend = park.Server.Get<Residents>().Find(FirstResidentUid + 1)!;
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        // This hands the request to come over directly to the server's reply service, as if anna
        // had written it to this resident.
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().FindAnswers(park.Server.Find(anna.Uid)!, friend, "过来一下"));
        park.RunUntil(() => Choices(anna).Contains(friend.Uid));
        // The resident goes ahead of ben, although anna was already talking with him. Ben called
        // nobody, so his own list must still start with anna.
        Assert.Equal(friend.Uid, Choices(anna)[0]);
        Assert.Equal(anna.Uid, Choices(ben)[0]);
        anna.WalkInto("FerrisShweelCollider");
        anna.AnswerQuestion("邀请好友");
        park.RunUntil(() => anna.Window is UIFriendListController);
        // She confirms without choosing a name, so the first entry of the list matters for who is
        // invited.
        anna.Press("确定");
        park.RunUntil(() => anna.Self!.IsCarried && friend.IsOccupied);

        static List<long> Choices(ParkPlayer player) => player.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId());
    }

    /// <summary>Without the player's request, the invitation would end after 25 seconds.</summary>
    [Fact]
    public void Resident_waits_longer_for_an_answer_when_the_player_has_asked_them_to_ride()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var friend = park.Server.Get<Residents>().Find(FirstResidentUid + 1)!;
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        anna.Do(() => UISocialize.Open());
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().FindAnswers(park.Server.Find(anna.Uid)!, friend, "一起去坐摩天轮吧"));
        // The resident may need a while to come over, so the notice that they are waiting gets up
        // to 40 seconds.
        for (var i = 0; i < 40 && !Reads("阿福邀请你一起玩，正在等你回答"); i++) park.Run(1);
        // This is more than twice the usual 25 seconds. The cancellation is awaited only
        // afterwards.
        park.Wait(52);
        park.RunUntil(() => Reads("阿福的邀请取消了"));

        bool Reads(string text) => anna.Do(() => UIRoot.Instance.m_Notices!.GetAllBelow<Text>().Exists(notice => notice.Value == text));
    }

    /// <summary>Players can't invite each other to the carousel or the drop tower, so the resident gets on without an invitation.</summary>
    [Theory]
    [InlineData(FacilityType.Tcarousel, 4001)]
    [InlineData(FacilityType.TturboDrop, 5001)]
    public void Resident_who_accompanies_a_player_follows_them_onto_a_ride(FacilityType ride, int id)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var (player, friend) = (park.Server.Find(anna.Uid)!, park.Server.Get<Residents>().Find(FirstResidentUid + 1)!);
        while (!park.Server.Get<Residents>().IsAvailable(friend)) park.Run(1);
        // Start right beside the resident, so that they needn't cross the park before they
        // accompany her.
        anna.Do(() => anna.Self!.ForceSetPosition(friend.Position + Vector3.UnitX));
        park.Run(1);
        park.Server.Invoke(() => park.Server.Get<ResidentReplies>().FindAnswers(player, friend, "过来一下"));
        park.Run(8);
        // The start of the ride is sent directly, without walking to it. The resident has to
        // notice it and get on unasked.
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(ride, id, default, 0, 0));
        park.RunUntil(() => park.Server.Get<PlayerInteractions>().FindPlayersSharingActivity(friend).Contains(player));
        // The rest needs SelfLeaveCarousel, so the drop tower's case ends here.
        if (ride != FacilityType.Tcarousel) return;
        // A second player rides on, but the resident must get off with the first.
        var ben = park.Join("ben");
        ben.Do(() => GameService.Instance.OnSendCSFacilityStart(ride, id, default, 0, 0));
        park.Run(3);
        anna.Do(() => SceneParkController.SelfLeaveCarousel());
        // Ben keeps the carousel occupied, so the resident's ride can only end because they follow
        // anna.
        park.RunUntil(() => park.Server.Get<Facilities>().FindRide(friend.Scene!, friend) is null);
    }

    [Fact]
    public void Player_finds_the_same_residents_in_the_park_after_a_long_game()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var before = ListResidents();
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(anna);
        park.Wait(90);
        anna.Do(SubGameNavigation.ReturnToPark);
        // Self is null until the park has loaded again, and the residents may appear one after
        // another, so both are polled.
        park.RunUntil(() => anna.Self is not null && before.SequenceEqual(ListResidents()));

        // Joins id and name, so a resident who came back under another name would be noticed.
        // Sorting makes the lists comparable, whatever order the dictionary has.
        IEnumerable<string> ListResidents() =>
            anna.Do(
                () =>
                    GameManager.Instance.OtherPlayers.Values.Select(other => $"{other.playerData.uid} {other.playerData.nick_name}")
                        .Order()
                        .ToList());
    }

    [Fact]
    public void Residents_who_stand_still_do_not_overlap()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var before = new Dictionary<long, Vector3>();
        for (var i = 0; i < 60; i++)
        {
            park.Run(1);
            var now = anna.Do(() =>
                GameManager.Instance.OtherPlayers.ToDictionary(other => other.Key, other => other.Value.Transform.Position));
            // Standing still means having exactly the same position as a second ago. Players
            // without an earlier position are skipped, so the first round compares nothing.
            var still = now.Where(one => before.TryGetValue(one.Key, out var place) && place == one.Value)
                .Select(one => one.Value).ToList();
            // Skipping up to the current index checks each pair once and never a place with
            // itself: three places give 0-1, 0-2 and 1-2.
            foreach (var (index, place) in still.Index())
                Assert.DoesNotContain(still.Skip(index + 1), other => Vector3.Distance(place, other) < 0.4f);
            before = now;
        }
    }

    [Fact]
    public void Resident_leaves_the_park_when_a_player_or_a_friend_of_the_owner_has_the_same_name()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.JoinAsOwner("anna");
        var ben = park.Join("阿福");
        // Ben has taken the name of resident 800_002, who must be gone by the time he has joined.
        Assert.Equal([ben.Uid], FindUidsByName("阿福"));
        // The new name belongs to another resident. This one change must therefore bring 阿福 back
        // and send 糖糖 away.
        ben.Do(() => GameManager.Instance.ChangeName("糖糖"));
        // Wait up to five minutes, because busy residents don't leave at once.
        for (var i = 0; i < 60 && (FindUidsByName("阿福") is not [800_002] || FindUidsByName("糖糖").Count > 1); i++) park.Wait(5);
        Assert.Equal([800_002], FindUidsByName("阿福"));
        Assert.Equal([ben.Uid], FindUidsByName("糖糖"));

        // The requests go both ways, so that the two become friends.
        foreach (var (one, other) in new[] { (anna, ben.Uid), (ben, anna.Uid) })
        {
            one.Do(() => GameService.Instance.RequestFriendship(other, _ => { }, (_, _) => { }));
            park.Run(1);
        }
        // Ben goes offline, so from now on his name is taken only because he is a friend of the
        // park's owner.
        park.CloseClient(ben);
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(anna);
        // Wait until the empty park has closed.
        park.Wait(180);
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => anna.Self is not null);
        for (var i = 0; i < 60 && FindUidsByName("糖糖").Count > 0; i++) park.Wait(5);
        Assert.Empty(FindUidsByName("糖糖"));
        // The other resident is still there, which shows that the name check above didn't pass
        // just because the park was empty.
        Assert.Single(FindUidsByName("阿福"));

        // Reads anna's client, so the result can contain ben as well as residents.
        List<long> FindUidsByName(string name) => anna.Do(
            () => GameManager.Instance.OtherPlayers.Values.Where(other => other.playerData.nick_name == name)
                .Select(other => other.playerData.uid).ToList());
    }

    [Fact]
    public void Resident_has_the_same_avatar_in_the_park_in_messages_and_in_lobbies()
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        var look = anna.Do(
            () => GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.nick_name == "小满").playerData.avatar);
        park.Wait(70);
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        park.WaitForLobby(anna);
        park.Wait(90);
        var face = "";
        // Single also requires that exactly one resident has written. The answer arrives later, so
        // the next line waits for it.
        anna.Do(() => GameService.Instance.FetchMessageSessions(all => face = all.Single().Head));
        park.RunUntil(() => face.Length > 0);
        // The same avatar has two forms: messages hold a portrait address made from it, and
        // lobbies hold it after the prefix "avatar:".
        Assert.Equal(MessageMedia.GetPortraitUrl(look), face);

        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Qualifying));
        park.WaitForLobby(anna);
        // The two players are anna and one resident, who must be the same 小满 as in the park.
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 2));
        Assert.Equal($"avatar:{look}", anna.Do(
            () => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Single(player => player.User.Nickname == "小满").User.PhotoUrl));
    }

    [Fact]
    public void Residents_keep_their_avatars_when_they_join_a_lobby()
    {
        using var park = new TestPark(residents: 12, seed: 2);
        var anna = park.Join("anna");
        // The names serve as keys, so two residents with the same name would already fail here.
        var faces = anna.Do(() => GameManager.Instance.OtherPlayers.Values.ToDictionary(
            other => other.playerData.nick_name, other => $"avatar:{other.playerData.avatar}"));
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        park.WaitForLobby(anna);
        park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 4));
        // The lookup by name also fails if an opponent isn't one of the residents seen in the
        // park.
        Assert.All(
            anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Where(player => player.User.Uid != anna.Uid)),
            player => Assert.Equal(faces[player.User.Nickname], player.User.PhotoUrl));
    }

    /// <summary>Each bridge race has eight runners, so four races need more residents than the park has.</summary>
    [Fact]
    public void Opponents_have_different_names_when_the_games_need_more_residents_than_the_park_has()
    {
        using var park = new TestPark(residents: 12);
        // Four races have 32 places and four real players, which leaves 28 places for twelve
        // residents.
        foreach (var name in new[] { "anna", "ben", "carl", "dora" }) park.Play(SubGameType.BridgeRace, park.Join(name));
        var names = park.Server.Get<Server.Scenes>().All.SelectMany(scene => scene.Players).Select(player => player.Account.User.NickName);
        Assert.Distinct(names);
    }

    /// <param name="isParkReopened">Whether the empty park closes, and opens again for the next player.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Resident_is_never_in_a_lobby_and_in_the_park_at_the_same_time(bool isParkReopened)
    {
        using var park = new TestPark(residents: 12);
        var ben = park.Join("ben");
        // In the first case anna keeps the park open from the start. In the second she joins at
        // the end, after the lobby has filled.
        var anna = isParkReopened ? null : park.Join("anna");
        if (isParkReopened)
        {
            ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
            // Ben was the only player, so the park stands empty during this time and can close.
            park.Wait(90);
        }
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.Players.Count == 4));
        anna ??= park.Join("anna");
        var seen = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Select(other => other.playerData.nick_name).ToList());
        // Compares names across two clients: ben's shows the lobby, and anna's shows the park.
        Assert.Empty(ben.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.Select(player => player.User.Nickname))
            .Intersect(seen));
    }

    [Fact]
    public void Resident_sends_a_message_when_a_player_returns_after_a_day()
    {
        using var park = new TestPark(residents: 2);
        var anna = park.Join("anna");
        park.Wait(70);
        park.CloseClient(anna);
        // The clock jumps while she is offline, so a day passes without having to be played
        // through.
        park.Clock.Advance(TimeSpan.FromDays(1));
        anna = park.Join("anna");
        park.RunUntil(() => park.Server.Accounts.GetMessages(anna.Uid, FirstResidentUid, 0, 9).Count == 2);
    }

    [Fact]
    public void New_player_who_left_without_choosing_an_avatar_can_choose_next_time()
    {
        using var park = new TestPark();
        var hasty = park.Connect("anna", delay: 0.2);
        // Leave as soon as the server has stored a role for the new account, which is before an
        // avatar could be chosen.
        park.RunUntil(() => park.Server.Accounts.FindAccount("anna") is { User.Roles.Count: > 0 });
        park.CloseClient(hasty);
        // The window must appear in both rounds. She leaves without choosing in the first and
        // confirms in the second, so only the third visit may start without it.
        foreach (var isChosen in (bool[])[false, true])
        {
            var anna = park.Join("anna", keepWelcomeWindows: true);
            park.RunUntil(() => anna.Window is ChooseAvatarController);
            if (isChosen) anna.Press(((ChooseAvatarController)anna.Window!).OnConfirm);
            park.Run(1);
            park.CloseClient(anna);
        }
        var last = park.Join("anna", keepWelcomeWindows: true);
        park.Run(1);
        Assert.Null(last.Window);
    }

    /// <summary>
    /// Searches the player's whole world, so it is true for as long as the invitation object exists
    /// there.
    /// </summary>
    private static bool IsInvitedByResident(ParkPlayer player) => player.World.FindFirst<ResidentInvitation>() is not null;
}

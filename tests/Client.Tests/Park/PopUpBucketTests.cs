/*
 * Plays the pop-up bucket game in a test park and checks turns, results, seats and disconnections.
 * A test joins players, seats them with SitDown, starts a game through a pattern button or a
 * direct request, and then puts swords into holes with ClickHole, usually until the bucket's
 * Result is set. The game state is read from PopUpBucketStates, while panels, hints and buckets
 * are looked up in a player's own world. The short runs after a click give the server time to
 * answer, so the order of click, run and check matters.
 */
namespace Client.Tests.Park;

public sealed class PopUpBucketTests
{
    [Fact]
    public void Players_take_turns_until_one_hits_the_trap_and_can_play_again()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) SitDown(park, player);
        park.Run(0.2);
        // Each seat is checked through the other player's view, which shows that the seating has
        // reached both clients. Anna sat down first and so has sit1.
        Assert.Equal(("sit1", "sit2"), (ben.See(anna)!.Transform.Parent!.Object.Name, anna.See(ben)!.Transform.Parent!.Object.Name));

        // Carl joins after the first move, so his client meets a game that is already running. The
        // ??= below keeps him from joining again on later moves.
        ParkPlayer? latecomer = null;
        Play();
        // The players can start a second game without leaving their seats.
        Play();
        foreach (var player in new[] { anna, ben })
        {
            // Both still sit after the second game, and movement input is what makes them get up.
            Assert.True(player.Self!.IsCarried);
            player.Do(() => ParkDataManager.Instance.MoveInput());
            park.Run(0.3);
            Assert.False(player.Do(() => player.Self.IsCarried || player.Self.IsInFacility()));
        }

        static float GetScreenX(ParkPlayer player, Component thing) =>
            player.World.Visuals.MainCamera!.ToScreen(thing.Transform.Position).X;

        // Plays one full competitive game and checks what follows it. It can be called twice
        // because it begins and ends with both players seated. In the second call, the count of 0
        // at the first hole also proves that the swords of the previous game are gone.
        void Play()
        {
            foreach (var player in new[] { anna, ben }) player.Do(() => ParkDataManager.Instance.PopUpBucketConfrontPatternClick());
            anna.AnswerQuestion("开始！");
            park.RunUntil(() => FindHolePanel(anna) is not null && FindHolePanel(ben) is not null);
            // Ben must no longer be asked whether to start the game.
            Assert.Null(ben.World.FindFirst<UIMsgSecondaryConfirm>());
            Assert.True(anna.Self!.IsFrozen && ben.Self!.IsFrozen);
            // The bucket must be to the left of the player, because a panel covers the right side of the screen.
            foreach (var player in new[] { anna, ben })
                Assert.True(GetScreenX(player, FindBucket(player)) < GetScreenX(player, player.Self!));
            var next = anna;
            // The hole number doubles as the expected number of swords, because each pass adds
            // exactly one. Anna takes hole 0, ben hole 1, and so on. If hole 2 is the trap, anna
            // hits it, but next has already moved on to ben, so the hints below must say that ben
            // has won.
            for (var hole = 0; hole < 12 && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
            {
                var other = next == anna ? ben : anna;
                // A click has no effect when it is the other player's turn.
                other.Do(() => ClickHole(other, hole));
                park.Run(0.2);
                Assert.Equal(hole, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count));
                next.Do(() => ClickHole(next, hole));
                park.Run(0.2);
                next = other;
                latecomer ??= park.Join("carl");
            }
            // Both players must see the name of the winner.
            foreach (var player in new[] { anna, ben })
                Assert.Contains(player.World.FindAll<HintText>(), hint => hint.m_Text!.Value == (next == anna ? "anna赢啦！" : "ben赢啦！"));
            // The panel must close, so that the players can see the puppet fly out of the bucket.
            Assert.All([anna, ben], player => Assert.Null(FindHolePanel(player)));
            // A sword sent after the result must be ignored, whichever player sends it, and both
            // players stay frozen while the ending plays.
            var swords = anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count);
            foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.OnSendCSFAcilityPopUpBucket(6001, 11));
            park.Run(0.2);
            Assert.Equal(swords, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count));
            Assert.True(anna.Self!.IsFrozen && ben.Self!.IsFrozen);
            park.Run(1);
            // A good second after the result, the head must be in the air both for a player of the
            // game and for carl, who only watches.
            foreach (var player in new[] { ben, latecomer! })
                Assert.InRange(FindBucket(player).m_HeadParentTrans.Transform.LocalPosition.Y, 3, 8);
            park.Run(2);
            foreach (var player in new[] { anna, ben })
            {
                Assert.Null(FindHolePanel(player));
                Assert.False(player.Self!.IsFrozen || player.Do(() => ParkDataManager.Instance.PopUpBucketIsAnimation));
            }
        }
    }

    [Fact]
    public void Resident_joins_a_lone_player_and_returns_to_their_seat_after_the_game()
    {
        using var park = new TestPark(residents: 3);
        var anna = park.Join("anna");
        SitDown(park, anna);
        // Waits in steps of 5 seconds, at most 30 in all, until a resident has taken the second
        // seat.
        for (var i = 0; i < 6 && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Count) < 2; i++) park.Run(5);
        anna.Do(() => ParkDataManager.Instance.PopUpBucketCooperationPatternClick());
        anna.AnswerQuestion("开始！");
        park.RunUntil(() => FindHolePanel(anna) is not null);
        // Two players sit at the bucket, so Single finds the resident as the uid that isn't
        // anna's. It would throw if nobody had joined her.
        var resident = anna.Do(
            () =>
                GameManager.Instance.GetPlayer(
                    ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Values.Single(uid => uid != anna.Uid))!);
        // During the cooperative game the resident is attached to the head of the bucket and not
        // to a seat, which is why the return to sit2 is checked at the end.
        Assert.Same(FindBucket(anna).m_HeadParentTrans, resident.Transform.Parent!.Object);
        Assert.NotNull(resident.Carrier!.Get<Model>());
        // Normally the loop ends because the panel closes with the game; 12 only bounds the hole
        // index. Anna may place one sword after another here, without waiting for a turn.
        for (var hole = 0; hole < 12 && FindHolePanel(anna) is not null; hole++)
        {
            anna.Do(() => ClickHole(anna, hole));
            park.Run(2);
        }
        park.Run(11);
        Assert.Equal("sit2", resident.Transform.Parent!.Object.Name);
        Assert.False(anna.Self!.IsFrozen);
    }

    [Theory]
    [InlineData(-38, 12)]
    // After 60 seconds, a resident has taken the second seat, and must get up for the friend.
    [InlineData(38, 60)]
    public void Friend_gets_the_second_seat_instead_of_a_resident(float startZ, double secondsUntilArrival)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Ben spends the waiting time standing at startZ and holds no seat, so residents are free
        // to take it.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(28, 0, startZ)));
        SitDown(park, anna);
        park.Run(secondsUntilArrival);
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(28, 0, -44)));
        SitDown(park, ben);
        park.Run(0.3);
        // Both uids must be among the seated players, so a resident who came first can't have kept
        // the place.
        Assert.All([anna, ben], player =>
            Assert.Contains(player.Uid, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Values)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_can_walk_away_when_the_other_player_disconnects(bool isGameOver)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) SitDown(park, player);
        // Starts the game by a direct request, without a pattern button or a question to answer.
        anna.Do(
            () =>
                GameService.Instance.OnSendCSFacilityStart(
                    FacilityType.TpopUpBucket, 6001, DefProto.Facility.Types.ModelType.MtpopUpBucket2, 0, 0));
        park.RunUntil(() => FindHolePanel(ben) is not null);
        // Ben must be in the voice room before anna leaves, or the final wait for a null room
        // would prove nothing.
        park.RunUntil(() => GetVoiceRoomId(ben) is not null);
        // With isGameOver false the body never runs and anna disconnects in the middle of the
        // game. With true she fills the holes from 0 upwards until there is a result.
        for (var hole = 0; isGameOver && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
        {
            anna.Do(() => ClickHole(anna, hole));
            park.Run(0.2);
        }
        anna.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => FindHolePanel(ben) is null && ben.World.FindAll<Text>().Any(text => text.Value == "对方玩家已掉线"));
        park.Run(0.5);
        Assert.False(ben.Do(() => ben.Self!.IsFrozen || ben.Self.IsCarried || ben.Self.IsInFacility()));
        park.RunUntil(() => GetVoiceRoomId(ben) is null);
    }

    [Fact]
    public void Player_places_only_one_sword_when_choosing_a_hole_at_the_last_moment()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna", delay: 0.3), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { anna, ben }) SitDown(park, player);
        park.Run(1);
        anna.Press("协力");
        anna.AnswerQuestion("开始！");
        park.RunUntil(() => FindHolePanel(anna) is not null);
        // The server must refuse a third player in the middle of a game.
        var refusal = "";
        carl.Do(() => GameService.Instance.OnSendCSFacilityReady(FacilityType.TpopUpBucket, 6001, err: (code, _) => refusal = code));
        park.RunUntil(() => refusal != "");
        // Anna clicks 0.7 seconds after her clock shows 0, and her connection adds a delay of 0.3,
        // so the click reaches the server later still. Exactly one sword, in hole 3, must be the
        // outcome.
        park.RunUntil(() => FindHolePanel(anna)!.m_TimeText.Value == "0");
        park.Run(0.7);
        anna.Do(() => ClickHole(anna, 3));
        park.Run(2);
        Assert.Equal([3], anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole));
    }

    [Fact]
    public void Camera_stops_following_a_friend_who_disconnects_in_mid_air()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) SitDown(park, player);
        park.Run(0.5);
        anna.Press("协力");
        anna.AnswerQuestion("开始！");
        park.RunUntil(() => FindHolePanel(anna) is not null);
        for (var hole = 0; anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
        {
            anna.Do(() => ClickHole(anna, hole));
            park.Run(0.3);
        }
        park.Run(2);
        // Anna's camera has risen above 30 with the flight. Once ben is gone, it must come back
        // down to between 0 and 8 instead of staying in the air.
        Assert.True(Height() > 30);
        park.CloseClient(ben);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "玩家已掉线"));
        Assert.InRange(Height(), 0, 8);

        float Height() => anna.World.Visuals.MainCamera!.Transform.Position.Y;
    }

    private static string? GetVoiceRoomId(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    private static PopUpBucketItem FindBucket(ParkPlayer player) =>
        player.World.FindAll<PopUpBucketItem>().First(bucket => bucket.m_BuildingId == 6001);

    /// <summary>
    /// Skips panels that are marked as closed but still exist in the world, so null means that no
    /// panel is open for play.
    /// </summary>
    private static ParkOnVergePanel? FindHolePanel(ParkPlayer player) =>
        player.World.FindAll<ParkOnVergePanel>().FirstOrDefault(panel => !panel.m_IsClose);

    /// <summary>
    /// Picks the hole by its place in the order that FindAll yields, so a panel must exist and the
    /// index must be below its number of holes.
    /// </summary>
    private static void ClickHole(ParkPlayer player, int holeIndex) => player.World.FindAll<ParkOnVergeNumItem>()[holeIndex].OnClick();

    /// <summary>
    /// Seats a player through the same click handler that a click on the bucket's middle uses.
    /// Pop-ups are cleared beforehand, and the method returns only once the player is carried, so
    /// callers can go on without a wait of their own.
    /// </summary>
    private static void SitDown(TestPark park, ParkPlayer player)
    {
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        player.Do(() => GameManager.Instance.HandleClick(Global.TAG_PopUpBucket, FindBucket(player).m_MiddleTransform));
        park.RunUntil(() => player.Self!.IsCarried);
    }
}

using System.Numerics;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

public sealed class ChessboardTests
{
    private const int Id = 13001;

    [Fact]
    public void Two_play_and_a_third_sees_each_chessman_where_it_was_put()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        Sit(anna, Gobang.WhiteSlotID);
        Sit(ben, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        // Carl can't take a seat that is already taken.
        Sit(carl, Gobang.WhiteSlotID);
        anna.Do(() => GameService.Instance.GobangNewChessman(Id, true, Board(anna).BoardCoordToWorldPosition(0, 12)));
        park.Run(0.3);
        Assert.True(anna.Do(() => Board(anna).GetSelfHandleChessman()) is { IsWhiteSide: true });
        var way = anna.Do(() => Board(anna).BoardCoordToWorldPosition(4, -3));
        anna.Do(() => GameService.Instance.GobangMoveChessman(Id, way));
        park.Run(0.3);
        Assert.InRange(Vector3.Distance(way, Chessmen(carl).Single().Transform.Position), 0, 0.01f);
        anna.Do(() => GameService.Instance.GobangPutdownChessman(Id, 9, -9));
        park.Run(0.3);
        Assert.Equal([(9, -9)], Points(carl));

        // Ben picks up a piece, and puts it on a point where another piece lies. The piece must return to its old place.
        anna.Do(() => GameService.Instance.GobangNewChessman(Id, false, default));
        anna.Do(() => GameService.Instance.GobangPutdownChessman(Id, 0, 0));
        park.Run(0.3);
        var taken = Chessmen(ben).Single(chessman => chessman.IsWhiteSide).ID;
        ben.Do(() => GameService.Instance.GobangPickupChessman(Id, taken, true, default));
        park.Run(0.3);
        Assert.Equal(2, Chessmen(carl).Count);
        ben.Do(() => GameService.Instance.GobangPutdownChessman(Id, 0, 0));
        park.RunUntil(() => Points(carl) is [(0, 0), (9, -9)]);

        anna.Do(() => anna.Self!.GobangOpView!.Back());
        anna.Do(() => anna.Self!.moveVector = new(0, 1));
        park.RunUntil(() => !anna.Self!.IsCarried);
        Assert.False(anna.Self!.IsFrozen || carl.See(anna)!.IsCarried);
        Assert.Equal(2, Chessmen(ben).Count);
        ben.Do(() => GameService.Instance.GobangReset(Id));
        park.Run(0.3);
        Assert.Empty(Points(carl));
    }

    [Fact]
    public void Two_who_sit_down_in_the_same_moment_play_each_other()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben")];
        foreach (var friend in friends) Sit(friend, Gobang.WhiteSlotID);
        park.RunUntil(() => Array.TrueForAll(friends, friend => friend.Self!.IsInBoardView));
    }

    [Fact]
    public void Of_three_who_sit_down_in_the_same_moment_the_third_reads_why_they_stand()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben"), park.Join("carl")];
        foreach (var friend in friends)
            friend.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.TryPlayGobang(
                Board(friend), Board(friend).WhiteSlot));
        park.Run(0.5);
        var late = friends.Single(friend => !friend.Self!.IsCarried);
        Assert.Contains(late.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "该设施已有玩家游玩");
    }

    [Fact]
    public void On_a_slow_line_a_chessman_is_seen_where_the_hand_is_and_not_back_in_the_pot()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 0.2);
        Sit(anna, Gobang.WhiteSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView);
        park.Run(1);
        var point = anna.Do(() => Board(anna).BoardCoordToWorldPosition(3, -4));
        anna.Hand.Drag(Seen(Board(anna).Object.Find("WhiteChessHeap")!.Transform.Position + new Vector3(0, 0.1f, 0)), Seen(point));
        for (var i = 0; i < 60; i++)
        {
            park.Run();
            foreach (var chessman in Chessmen(anna)) Assert.InRange(Vector3.Distance(point, chessman.Transform.Position), 0, 0.5f);
        }
        park.RunUntil(() => Points(anna) is [(3, -4)]);

        Vector2 Seen(Vector3 place) => anna.World.Visuals.Main!.ToScreen(place) is var seen ? new Vector2(seen.X, seen.Y) : default;
    }

    [Fact]
    public void Who_clicks_on_a_chessman_comes_to_the_board()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Sit(anna, Gobang.WhiteSlotID);
        Put(anna, 0);
        ben.Do(() =>
        {
            ben.Self!.ForceSetPosition(Board(ben).Transform.Position + new Vector3(-1, 0, -3.5f));
            CameraController.Instance!.LookForward(Vector3.UnitZ, 25);
        });
        park.Run(1);
        var seen = ben.World.Visuals.Main!.ToScreen(Chessmen(ben).Single().Transform.Position + new Vector3(0, 0.02f, 0));
        ben.Hand.Press(new Vector2(seen.X, seen.Y));
        park.RunUntil(() => ben.Self!.IsInBoardView);
    }

    [Fact]
    public void A_gift_over_the_board_is_seen_before_the_game_goes_on()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Sit(anna, Gobang.WhiteSlotID);
        Sit(ben, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        park.Run(0.3);
        ben.Do(() => GameService.Instance.GobangNewChessman(Id, false, default));
        anna.Do(() => anna.Self!.GobangOpView!.OnFailureGift());
        park.Run(0.3);
        anna.Press(Assert.IsType<SendCarriageGiftController>(anna.Window).OnClickGive);
        park.RunUntil(() => Board(ben).HasGifts && Board(anna).HasGifts);
        Assert.False(anna.Self!.IsInBoardView || ben.Self!.IsInBoardView);
        park.Run(5);
        Assert.True(anna.Self.IsInBoardView && ben.Self!.IsInBoardView && !Board(ben).HasGifts);
        // Ben's new piece is gone, because he couldn't put it down while the gift was shown.
        Assert.Empty(Chessmen(anna));
        anna.Do(() => anna.Self.GobangOpView!.Back());
        park.Run(3);
        Assert.InRange(anna.Do(() => CameraController.Instance!.tpCameraPosObj.Transform.Angles.X), 0, 15);
    }

    [Fact]
    public void Whoever_is_interrupted_with_a_chessman_in_hand_stays_seated_and_takes_it_from_nobody()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        Sit(anna, Gobang.BlackSlotID);
        park.RunUntil(() => anna.Self!.IsInBoardView);
        Put(anna, 2, 1);
        park.Run(0.5);
        // The chat covers the player's pieces, so it must be visible only while they are writing.
        anna.Hand.Press(Key.Enter);
        anna.Hand.Type("来");
        Assert.NotNull(anna.World.FindFirst<MainWorldChat>());
        anna.Hand.Press(Key.Enter);
        Assert.Null(anna.World.FindFirst<MainWorldChat>());
        var seen = anna.World.Visuals.Main!.ToScreen(Assert.Single(Chessmen(anna)).Transform.Position);
        var (input, place) = (anna.World.Input.Frame, new Vector2(seen.X, seen.Y));
        input.Pointer = place;
        park.Run(0.1);
        input.LeftButton = true;
        park.Run(0.3);
        Assert.NotNull(anna.Do(() => Board(anna).GetSelfHandleChessman()));
        anna.Do(() => anna.Self!.GobangOpView!.Back());
        for (var i = 0; i < 20; i++)
        {
            input.Pointer += new Vector2(20, 10);
            park.Run(0.05);
        }
        input.LeftButton = false;
        park.Run(0.5);
        Assert.Equal([(2, 1)], Points(anna));
        Assert.True(anna.Self!.IsCarried);
        Assert.False(anna.Self.IsInBoardView);

        // A player who looks up from the board can open other windows, as on a bench.
        anna.Press("传送");
        park.RunUntil(() => anna.Window is TransferSceneController);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => anna.Window is null);
        park.Run(0.5);
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => !anna.Self.IsCarried);
    }

    /// <summary>Residents sometimes make mistakes, so that beginners can win now and then.</summary>
    [Fact]
    public void A_resident_sits_down_opposite_always_sees_four_in_a_row_and_sometimes_three()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Sit(anna, Gobang.BlackSlotID);
        var seen = 0;
        for (var round = 0; round < 12; round++)
        {
            foreach (var x in new[] { 0, 1, 2 }) Put(anna, x);
            var answer = Answer(1);
            if (answer is (-1, 0) or (3, 0)) seen++;
            // Make a row of four pieces with one open end.
            Put(anna, answer == (3, 0) ? -1 : 3);
            Assert.Contains(Answer(2), new[] { (-2, 0), (-1, 0), (4, 0) });
            anna.Do(() => GameService.Instance.GobangReset(Id));
            park.Run(0.5);
        }
        Assert.InRange(seen, 2, 10);

        (int, int) Answer(int number)
        {
            var before = Points(anna, isWhite: true);
            for (var i = 0; i < 60 && Points(anna, isWhite: true).Count < number; i++) park.Run(0.5);
            // Wait until the resident has put their piece on the board.
            park.Run(1);
            return Points(anna, isWhite: true).Except(before).Single();
        }
    }

    /// <summary>A resident leaves when a friend comes near, but another one comes if the friend doesn't sit down.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_resident_leaves_the_seat_to_a_friend_who_comes_later(bool sitsDown)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Sit(anna, Gobang.BlackSlotID);
        for (var i = 0; i < 60 && anna.Do(() => Board(anna).WhitePlayer) is null; i++) park.Run(0.5);
        Assert.NotNull(anna.Do(() => Board(anna).WhitePlayer));
        ben.Do(() => ben.Self!.ForceSetPosition(Board(ben).Transform.Position + new Vector3(-1, 0, -3)));
        park.RunUntil(() => ben.Do(() => Board(ben).WhitePlayer) is null);
        if (sitsDown) Sit(ben, Gobang.WhiteSlotID);
        park.Wait(40);
        Assert.Equal(sitsDown, anna.Do(() => Board(anna).WhitePlayer!.playerData.uid) == ben.Uid);
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void A_resident_leaves_the_seat_for_a_while_to_a_friend_who_is_near(bool isNear, bool comesLater)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        if (isNear && !comesLater) Come();
        park.Run(1);
        Sit(anna, Gobang.BlackSlotID);
        park.Run(3);
        if (comesLater) Come();
        park.Run(13);
        Assert.Equal(isNear, anna.Do(() => Board(anna).WhitePlayer) is null);
        park.Wait(25);
        Assert.NotNull(anna.Do(() => Board(anna).WhitePlayer));

        // Moves Ben near the player, about as far away as the next board.
        void Come() => ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(-29, 0, -6)));
    }

    /// <summary>
    /// Residents don't start games at a board near a player, and never at the first board, to which the park's map leads.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Residents_leave_friends_a_board(bool isNear)
    {
        using var park = new TestPark(residents: 12);
        var anna = park.Join("anna");
        if (isNear) anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-36, 0, -11)));
        var (haveSat, tookFirst) = (false, false);
        for (var i = 0; i < 150; i++)
        {
            park.Wait(2);
            haveSat |= anna.Do(() => anna.World.FindAll<Gobang>().Any(board => board.WhitePlayer is not null));
            tookFirst |= anna.Do(() => Board(anna).WhitePlayer is not null);
        }
        Assert.Equal((!isNear, false), (haveSat, tookFirst));
    }

    [Fact]
    public void A_resident_also_answers_who_did_not_wait_for_them()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Sit(anna, Gobang.BlackSlotID);
        Put(anna, 0);
        for (var i = 0; i < 200 && Points(anna, isWhite: true).Count == 0; i++) park.Run(0.2);
        // The resident is still holding their first piece.
        Put(anna, 5, 5);
        park.RunUntil(() => Points(anna, isWhite: true).Count == 2);
    }

    [Fact]
    public void On_a_full_board_a_resident_begins_another_game()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Sit(anna, Gobang.BlackSlotID);
        for (var x = -9; x <= 9; x++)
        {
            for (var y = -9; y <= 9; y++)
            {
                // This pattern contains no row of five.
                Put(anna, x, y, isWhite: ((x + 9) / 2 + y) % 2 == 0);
                park.Wait(0.03);
            }
        }
        for (var i = 0; i < 60 && Points(anna).Count < 361; i++) park.Wait(1);
        Assert.Equal(361, Points(anna).Count);
        park.Wait(20);
        Assert.InRange(Points(anna).Count, 0, 20);
    }

    private static void Put(ParkPlayer player, int x, int y = 0, bool isWhite = false) => player.Do(() =>
    {
        GameService.Instance.GobangNewChessman(Id, isWhite, default);
        GameService.Instance.GobangPutdownChessman(Id, x, y);
    });

    private static void Sit(ParkPlayer player, int seat) =>
        player.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tchessboard, Id, default, 0, seat));

    private static Gobang Board(ParkPlayer player) => player.World.FindAll<Gobang>().First(board => board.ID == Id);

    private static List<Chessman> Chessmen(ParkPlayer player) => player.Do(() => player.World.FindAll<Chessman>().ToList());

    private static List<(int, int)> Points(ParkPlayer player, bool? isWhite = null) =>
        [.. Chessmen(player)
            .Where(chessman => isWhite is null || chessman.IsWhiteSide == isWhite)
            .Select(chessman => Board(player).WorldPositionToBoardCoord(chessman.Transform.Position))
            .Order()];
}

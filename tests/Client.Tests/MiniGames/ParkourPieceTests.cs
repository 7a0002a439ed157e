/*
 * Puts players on a parkour course with one obstacle and checks how its pieces react to them, to
 * messages and to time. JoinCourse starts the course, FindPiece looks up a piece of the obstacle,
 * PlacePlayer moves a player onto it, and the assertions then read colliders, positions or
 * counters. SendPieceState stands in for the server where a test needs its decision. Moving a
 * player already lets 0.2 seconds pass, which counts towards the times that the tests measure.
 */
using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Client.Tests.MiniGames;

/// <summary>Tests how platforms, switches and other pieces of a parkour course react to players.</summary>
public sealed class ParkourPieceTests : IDisposable
{
    /// <summary>
    /// The colour that JoinCourse gives each player. Red platforms carry such a player and blue
    /// ones kill them.
    /// </summary>
    private const int Red = 1;

    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    /// <summary>
    /// Clients draw separately from a common seed, so the sequence itself is fixed here. A
    /// different algorithm would fail even if it were just as random.
    /// </summary>
    [Theory]
    [InlineData(0, 1559595546, 1755192844, 1649316166)]
    [InlineData(42, 1434747710, 302596119, 269548474)]
    public void Random_numbers_are_the_same_on_all_clients(int seed, int first, int second, int third)
    {
        var draw = new SeededRandom(seed);
        Assert.Equal([first, second, third], new[] { draw.NextInteger(), draw.NextInteger(), draw.NextInteger() });
    }

    [Fact]
    public void Server_decides_which_platform_a_switch_turns_on()
    {
        var anna = JoinCourse(107);
        var plate = FindPiece<ChunkSwitch_push_random>(anna);
        var platforms = plate.relateChunkObjects.Cast<ChunkDevice>().ToArray();
        // Standing on the plate must not turn anything on by itself. The platforms react to the
        // message sent below.
        PlacePlayer(anna, plate.Transform.Position);
        Assert.DoesNotContain(platforms, platform => platform.boxCollider!.Enabled);

        SendPieceState(anna, plate.ExId, isEntered: true);
        Assert.Equal([false, false, true], platforms.Select(platform => platform.boxCollider!.Enabled));
        SendPieceState(anna, plate.ExId, isEntered: false);
        Assert.DoesNotContain(platforms, platform => platform.boxCollider!.Enabled);
        // Messages about pieces that the client doesn't know must not pile up in memory.
        for (var i = 0; i < 300; i++) SendPieceState(anna, 12345, isEntered: true);
        // At least one unknown message is kept, but 300 of them must not leave more than 101
        // entries. Entering a new match then clears the list.
        Assert.InRange(anna.Do(() => ParkourDataManager.Instance.MachineSyncInfos.Count), 1, 101);
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush(), isLogin: false));
        Assert.Empty(anna.Do(() => ParkourDataManager.Instance.MachineSyncInfos));
    }

    /// <summary>
    /// The offsets test the middle of a platform and two places away from it, so that the whole
    /// surface counts and not just the centre.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1.2f, 0)]
    [InlineData(0, -1.85f)]
    public void Platform_kills_only_players_of_the_other_colour(float offsetX, float offsetZ)
    {
        var anna = JoinCourse(105);
        var offset = new Vector3(offsetX, 0, offsetZ);
        PlacePlayer(anna, FindPiece<ChunkColor>(anna, "red").Transform.Position + offset);
        Assert.False(anna.Self!.IsFrozen);
        PlacePlayer(anna, FindPiece<ChunkColor>(anna, "blue").Transform.Position + offset);
        // The player is frozen after dying and is released at the start position within 1.7
        // seconds. The counter must be exactly 1, so staying on the platform for several frames
        // counts as one death.
        Assert.True(anna.Self.IsFrozen);
        park.Run(1.7);
        Assert.False(anna.Self.IsFrozen);
        Assert.Equal(3, anna.Self.Transform.Position.Z, 0.1f);
        Assert.Equal(1, anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController.deadCount));
    }

    [Fact]
    public void Pair_of_platforms_appears_and_disappears_in_four_steps()
    {
        var anna = JoinCourse(117);
        var first = FindPiece<ChunkColorDoub0>(anna);
        var seen = new List<(bool, bool)>();
        for (var i = 0; i < 8 * 60; i++)
        {
            var now = (first.boxCollider.Enabled, first.chunkColorDoub1.boxCollider.Enabled);
            // Records a state when it differs from the last one. The check for an empty list is
            // needed because LastOrDefault then returns (false, false), which would hide a first
            // state with both platforms off.
            if (seen.LastOrDefault() != now || seen.Count == 0) seen.Add(now);
            park.Run();
        }
        // The course may be at any point of its cycle when the recording starts, so the comparison
        // begins at the first moment with both platforms on.
        var begin = seen.IndexOf((true, true));
        Assert.Equal([(true, true), (false, true), (false, false), (true, false)], seen.Skip(begin).Take(4));
    }

    [Fact]
    public void Platforms_appear_on_time_even_after_many_changes()
    {
        var anna = JoinCourse(117);
        var first = FindPiece<ChunkColorDoub0>(anna);
        WaitForChange();
        // Stops halfway between two changes. With a delayTime of 2, this runs 79 seconds and the
        // next change is due 1 second later. Small delays that add up from change to change would
        // push it out of the allowed 0.1 seconds.
        park.Run(first.delayTime * 39.5);
        var late = WaitForChange() - first.delayTime / 2;
        Assert.InRange(late, -0.1, 0.1);

        // Runs frame by frame until the platform switches and returns the time that took, at 60
        // frames per second. It ends right at the change, which gives the long run above its
        // starting point.
        double WaitForChange()
        {
            var before = first.boxCollider.Enabled;
            var frames = 0;
            for (; first.boxCollider.Enabled == before; frames++) park.Run();
            return frames / 60.0;
        }
    }

    [Fact]
    public void Teammates_see_the_same_platforms_even_when_one_arrives_later()
    {
        var anna = JoinCourse(117);
        // Ben arrives two seconds later, so a cycle that began with each client's own arrival
        // would be out of step.
        park.Run(2);
        var pair = new[] { anna, JoinCourse(117, "ben") }.Select(player => FindPiece<ChunkColorDoub0>(player)).ToArray();
        park.Run(1);
        var differ = 0;
        for (var i = 0; i < 8 * 60; i++)
        {
            park.Run();
            if (pair[0].boxCollider.Enabled != pair[1].boxCollider.Enabled) differ++;
        }
        // Allows 30 of 480 frames, half a second in total, for changes that the two clients don't
        // see in the same frame.
        Assert.InRange(differ, 0, 30);
    }

    /// <summary>A moving platform stops while a player stands on it.</summary>
    [Fact]
    public void Moving_platform_catches_up_after_a_player_has_stopped_it()
    {
        var anna = JoinCourse(119);
        var (first, second) = (FindPiece<ChunkColor_Anim>(anna, "slide1"), FindPiece<ChunkColor_Anim>(anna, "slide2"));
        PlacePlayer(anna, first.Transform.Position);
        var position = first.Transform.Position;
        park.Run(2);
        // Compared without tolerance, since the platform must stand completely still under the
        // player.
        Assert.Equal(position, first.Transform.Position);
        // Takes the player off the platform so that it can move again. The second platform was
        // never stopped and serves as the reference.
        PlacePlayer(anna, FindPiece<ChunkSwitch_Reach>(anna).Transform.Position);
        park.Run(8);
        // One match could be chance if the two platforms just pass each other, so the positions
        // are compared six times, a second apart.
        for (var i = 0; i < 6; i++)
        {
            park.Run(1);
            Assert.Equal(second.Transform.Position.X, first.Transform.Position.X, 0.1f);
        }
    }

    [Fact]
    public void Teammate_on_a_moving_platform_is_shown_on_it()
    {
        const double Delay = 0.15;
        var (anna, ben) = (JoinCourse(119, delay: Delay), JoinCourse(119, "ben", Delay));
        var (own, seen) = (FindPiece<ChunkColor_Anim>(anna, "slide1"), FindPiece<ChunkColor_Anim>(ben, "slide1"));
        for (var landing = 0; landing < 16; landing++)
        {
            // The player leaves the platform before each landing so that it moves again. The
            // landings alternate between its two sides.
            PlacePlayer(anna, FindPiece<ChunkSwitch_Reach>(anna).Transform.Position);
            park.Run(2.5);
            PlacePlayer(anna, own.Transform.Position + new Vector3(landing % 2 == 0 ? 0.9f : -0.9f, 0, 0));
            park.Run(2);
            // Both positions come from Ben's client. What matters is whether he sees Anna on the
            // platform that he sees, not where she stands on her own screen.
            var offset = ben.See(anna)!.Transform.Position - seen.Transform.Position;
            // Anna lands 0.9 from the middle, so 0.4 remains for inaccuracy caused by the delay.
            Assert.InRange(offset.X, -1.3f, 1.3f);
            Assert.InRange(offset.Y, -0.1f, 0.1f);
        }
    }

    [Fact]
    public void Stepping_stone_makes_the_next_one_appear_for_a_few_seconds()
    {
        var anna = JoinCourse(116);
        var stones = anna.Do(
            () =>
                anna.World.FindAll<ChunkDevices_Or_ChgM_EnC>()
                    .Where(stone => stone.chunk.TrackId == 1)
                    .OrderBy(stone => stone.Id)
                    .ToArray());
        bool IsNextStoneSolid() => stones[1].m_Collider[0].Enabled;
        Assert.False(IsNextStoneSolid());
        PlacePlayer(anna, stones[0].Transform.Position);
        Assert.True(IsNextStoneSolid());
        PlacePlayer(anna, new Vector3(-6, 0, 3));
        // Together with the 0.2 seconds in PlacePlayer, the stone must still be solid 3.2 seconds
        // after the player has left and gone after 4.7.
        park.Run(3);
        Assert.True(IsNextStoneSolid());
        park.Run(1.5);
        Assert.False(IsNextStoneSolid());
    }

    /// <summary>The gate stays open for a few seconds so that the teammate can follow, and then closes.</summary>
    [Fact]
    public void Gate_closes_after_both_teammates_have_passed()
    {
        var (anna, ben) = (JoinCourse(118), JoinCourse(118, "ben"));
        var (gate, latch) = (FindPiece<ChunkDevice_Or_DisAct>(anna), FindPiece<ChunkWaitSingleSwitch>(anna));
        // The players pass one after the other: each steps on the latch and then moves four units
        // beyond it. An inactive gate is an open one.
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            PlacePlayer(player, latch.Transform.Position);
            park.Run(0.5);
            PlacePlayer(player, latch.Transform.Position + new Vector3(0, 0, 4));
            park.Run(0.5);
        }
        Assert.False(gate.Object.IsActive);
        park.Run(4);
        Assert.True(gate.Object.IsActive);
    }

    [Fact]
    public void Course_remembers_the_last_twenty_checkpoints_newest_first()
    {
        var anna = JoinCourse(102);
        var course = anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController);
        anna.Do(() =>
        {
            // A repeat of the newest checkpoint is ignored, but an older one may be added again,
            // so 1, 1, 2, 1 becomes 1, 2, 1.
            foreach (var id in (int[])[1, 1, 2, 1]) course.AddRebornRecordList(id);
            Assert.Equal([1, 2, 1], course.ReachedCheckpoints);
            // Adds 20 new checkpoints, 3 to 22, which push out the three older entries.
            for (var id = 3; id < 23; id++) course.AddRebornRecordList(id);
            Assert.Equal(Enumerable.Range(3, 20).Reverse(), course.ReachedCheckpoints);
            // A message that names the newest checkpoint and one with an unused number must not
            // make the list longer.
            ParkourDataManager.Instance.UpdateMachineState(new SCMachineStatePush { ActiveMachineId = { 22, 99 } });
            Assert.Equal(20, course.ReachedCheckpoints.Count);
        });
    }

    /// <summary>
    /// The cases sit on the limits. A time just under 600,000 wins over any falls, but a time of 0
    /// doesn't count as fast. At 600,000 the falls decide: 51 in total give the worst title, 50 the
    /// plain one and none the best, unless the teammate was away.
    /// </summary>
    [Theory]
    [InlineData(599_999, 60, 0, true, "迅捷如风")]
    [InlineData(0, 1, 0, false, "通关成功")]
    [InlineData(600_000, 0, 0, true, "通关成功")]
    [InlineData(600_000, 26, 25, false, "默契为0")]
    [InlineData(600_000, 25, 25, false, "通关成功")]
    [InlineData(600_000, 0, 0, false, "默契满分")]
    public void Photo_title_depends_on_the_teams_time_and_number_of_falls(
        long time, int ownFalls, int teammatesFalls, bool wasTeammateAway, string title) =>
        Assert.Equal(
            title,
            UIParkourPhotograph.ChooseTitle(
                new() { parkourTime = time, selfDeadCount = ownFalls, cpfDeadCount = teammatesFalls, cpOffLined = wasTeammateAway }));

    /// <summary>Puts a red player on a parkour course with a single obstacle.</summary>
    private ParkPlayer JoinCourse(int obstacleId, string name = "anna", double delay = 0.05)
    {
        var anna = park.Join(name, delay);
        // Hands the client the message that starts a match, without a real one. The obstacle
        // stands between two other zones, in the position that FindPiece looks for as track 1.
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush
        {
            ZoneId = { 101, obstacleId, 111 },
            TeamChannel = { [0] = "" },
            UserColor = { [anna.Uid] = (DefProto.Color)Red },
        }, isLogin: false));
        // The player and the course are created some time after the message, and the tests need
        // both.
        park.RunUntil(
            () =>
                anna.Do(
                    () =>
                        GameManager.Instance.selfPlayer is not null
                            && SceneMan.Instance.GetCurrentSceneController() is SceneParkourController));
        park.Run(0.2);
        return anna;
    }

    /// <summary>
    /// An empty name is contained in any name, so leaving it out accepts the first piece of the
    /// type. A missing piece throws.
    /// </summary>
    private static T FindPiece<T>(ParkPlayer player, string name = "") where T : ChunkObject =>
        player.Do(() => player.World.FindAll<T>().First(piece => piece.chunk.TrackId == 1 && piece.Object.Name.Contains(name)));

    private void PlacePlayer(ParkPlayer player, Vector3 position)
    {
        // Sets the player down slightly above the given place and then lets the game run, so that
        // the landing is noticed before the caller looks at the result.
        player.Do(() => player.Self!.ForceSetPosition(position + new Vector3(0, 0.1f, 0)));
        park.Run(0.2);
    }

    /// <summary>
    /// Gives the message to one client directly, so other players on the course don't receive it.
    /// </summary>
    private static void SendPieceState(ParkPlayer player, long pieceId, bool isEntered) =>
        player.Do(() => ParkourDataManager.Instance.UpdateMachineSync(new SCMachineSyncPush
        {
            List =
            {
                new MachineData
                {
                    TimeStamp = 1700000000123,
                    Type = (int)DataType.EplayerEnter,
                    Data = Any.Pack(new MachinePlayerEnter { Uid = player.Uid, MachineId = pieceId, IsEntered = isEntered }),
                },
            },
        }));
}

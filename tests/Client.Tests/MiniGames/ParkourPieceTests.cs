using DefProto;
using Google.Protobuf.WellKnownTypes;
using DataType = DefProto.MachineData.Types.Type;

namespace Client.Tests.MiniGames;

/// <summary>Tests how platforms, switches and other pieces of a parkour course react to players.</summary>
public sealed class ParkourPieceTests : IDisposable
{
    private const int Red = 1;

    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Theory]
    [InlineData(0, 1559595546, 1755192844, 1649316166)]
    [InlineData(42, 1434747710, 302596119, 269548474)]
    public void All_clients_draw_the_same_numbers(int seed, int first, int second, int third)
    {
        var draw = new SeededRandom(seed);
        Assert.Equal([first, second, third], new[] { draw.Raw(), draw.Raw(), draw.Raw() });
    }

    [Fact]
    public void The_server_says_which_cushion_a_switch_brings()
    {
        var anna = Enter(107);
        var plate = Find<ChunkSwitch_push_random>(anna);
        var cushions = plate.relateChunkObjects.Cast<ChunkDevice>().ToArray();
        Stand(anna, plate.Transform.Position);
        Assert.DoesNotContain(cushions, cushion => cushion.boxCollider!.Enabled);

        Tell(anna, plate.ExId, isEntered: true);
        Assert.Equal([false, false, true], cushions.Select(cushion => cushion.boxCollider!.Enabled));
        Tell(anna, plate.ExId, isEntered: false);
        Assert.DoesNotContain(cushions, cushion => cushion.boxCollider!.Enabled);
        // Messages for unknown pieces must not pile up, or be kept for the next course.
        for (var i = 0; i < 300; i++) Tell(anna, 12345, isEntered: true);
        Assert.InRange(anna.Do(() => ParkourDataManager.Instance.MachineSyncInfos.Count), 1, 101);
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush(), isLogin: false));
        Assert.Empty(anna.Do(() => ParkourDataManager.Instance.MachineSyncInfos));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1.2f, 0)]
    [InlineData(0, -1.85f)]
    public void The_wrong_colour_throws_a_runner_back_and_their_own_carries_them(float aside, float ahead)
    {
        var anna = Enter(105);
        var place = new Vector3(aside, 0, ahead);
        Stand(anna, Find<ChunkColor>(anna, "red").Transform.Position + place);
        Assert.False(anna.Self!.IsFrozen);
        Stand(anna, Find<ChunkColor>(anna, "blue").Transform.Position + place);
        Assert.True(anna.Self.IsFrozen);
        park.Run(1.7);
        Assert.False(anna.Self.IsFrozen);
        Assert.Equal(3, anna.Self.Transform.Position.Z, 0.1f);
        Assert.Equal(1, anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController.deadCount));
    }

    [Fact]
    public void A_pair_of_cushions_blinks_in_four_steps()
    {
        var anna = Enter(117);
        var first = Find<ChunkColorDoub0>(anna);
        var seen = new List<(bool, bool)>();
        for (var i = 0; i < 8 * 60; i++)
        {
            var now = (first.boxCollider.Enabled, first.chunkColorDoub1.boxCollider.Enabled);
            if (seen.LastOrDefault() != now || seen.Count == 0) seen.Add(now);
            park.Run();
        }
        var begin = seen.IndexOf((true, true));
        Assert.Equal([(true, true), (false, true), (false, false), (true, false)], seen.Skip(begin).Take(4));
    }

    /// <summary>Teammates tell each other when to jump, so a platform must appear at the same time for both.</summary>
    [Fact]
    public void Cushions_blink_in_time_however_slowly_they_are_drawn()
    {
        var anna = Enter(117);
        var first = Find<ChunkColorDoub0>(anna);
        WaitForChange();
        park.Run(first.delayTime * 39.5);
        var late = WaitForChange() - first.delayTime / 2;
        Assert.InRange(late, -0.1, 0.1);

        double WaitForChange()
        {
            var before = first.boxCollider.Enabled;
            var frames = 0;
            for (; first.boxCollider.Enabled == before; frames++) park.Run();
            return frames / 60.0;
        }
    }

    [Fact]
    public void Mates_see_the_same_cushions_whoever_was_there_first()
    {
        var anna = Enter(117);
        park.Run(2);
        var pair = new[] { anna, Enter(117, "ben") }.Select(player => Find<ChunkColorDoub0>(player)).ToArray();
        park.Run(1);
        var differ = 0;
        for (var i = 0; i < 8 * 60; i++)
        {
            park.Run();
            if (pair[0].boxCollider.Enabled != pair[1].boxCollider.Enabled) differ++;
        }
        Assert.InRange(differ, 0, 30);
    }

    /// <summary>
    /// A platform stops while a player stands on it. Afterwards it must catch up, because it may have stopped longer for one teammate than
    /// for the other.
    /// </summary>
    [Fact]
    public void A_gliding_cushion_that_has_waited_comes_back_into_step()
    {
        var anna = Enter(119);
        var (first, second) = (Find<ChunkColor_Anim>(anna, "slide1"), Find<ChunkColor_Anim>(anna, "slide2"));
        Stand(anna, first.Transform.Position);
        var place = first.Transform.Position;
        park.Run(2);
        Assert.Equal(place, first.Transform.Position);
        Stand(anna, Find<ChunkSwitch_Reach>(anna).Transform.Position);
        park.Run(8);
        for (var i = 0; i < 6; i++)
        {
            park.Run(1);
            Assert.Equal(second.Transform.Position.X, first.Transform.Position.X, 0.1f);
        }
    }

    [Fact]
    public void A_mate_on_a_gliding_cushion_is_seen_on_it()
    {
        const double Delay = 0.15;
        var (anna, ben) = (Enter(119, delay: Delay), Enter(119, "ben", Delay));
        var (own, seen) = (Find<ChunkColor_Anim>(anna, "slide1"), Find<ChunkColor_Anim>(ben, "slide1"));
        for (var landing = 0; landing < 16; landing++)
        {
            Stand(anna, Find<ChunkSwitch_Reach>(anna).Transform.Position);
            park.Run(2.5);
            Stand(anna, own.Transform.Position + new Vector3(landing % 2 == 0 ? 0.9f : -0.9f, 0, 0));
            park.Run(2);
            var way = ben.See(anna)!.Transform.Position - seen.Transform.Position;
            Assert.InRange(way.X, -1.3f, 1.3f);
            Assert.InRange(way.Y, -0.1f, 0.1f);
        }
    }

    [Fact]
    public void A_stone_brings_the_next_one_which_vanishes_after_it_was_left()
    {
        var anna = Enter(116);
        var stones = anna.Do(
            () =>
                anna.World.FindAll<ChunkDevices_Or_ChgM_EnC>()
                    .Where(stone => stone.chunk.TrackId == 1)
                    .OrderBy(stone => stone.Id)
                    .ToArray());
        bool IsThere() => stones[1].m_Collider[0].Enabled;
        Assert.False(IsThere());
        Stand(anna, stones[0].Transform.Position);
        Assert.True(IsThere());
        Stand(anna, new Vector3(-6, 0, 3));
        park.Run(3);
        Assert.True(IsThere());
        park.Run(1.5);
        Assert.False(IsThere());
    }

    /// <summary>The gate stays open for a few seconds so that the teammate can follow, and then closes.</summary>
    [Fact]
    public void A_gate_closes_behind_two_who_came_one_after_the_other()
    {
        var (anna, ben) = (Enter(118), Enter(118, "ben"));
        var (gate, latch) = (Find<ChunkDevice_Or_DisAct>(anna), Find<ChunkWaitSingleSwitch>(anna));
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            Stand(player, latch.Transform.Position);
            park.Run(0.5);
            Stand(player, latch.Transform.Position + new Vector3(0, 0, 4));
            park.Run(0.5);
        }
        Assert.False(gate.Object.IsActive);
        park.Run(4);
        Assert.True(gate.Object.IsActive);
    }

    [Fact]
    public void Checkpoints_are_kept_newest_first_and_no_more_than_twenty()
    {
        var anna = Enter(102);
        var course = anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController);
        anna.Do(() =>
        {
            foreach (var id in (int[])[1, 1, 2, 1]) course.AddRebornRecordList(id);
            Assert.Equal([1, 2, 1], course.Records);
            for (var id = 3; id < 23; id++) course.AddRebornRecordList(id);
            Assert.Equal(Enumerable.Range(3, 20).Reverse(), course.Records);
            ParkourDataManager.Instance.UpdateMachineState(new SCMachineStatePush { ActiveMachineId = { 22, 99 } });
            Assert.Equal(20, course.Records.Count);
        });
    }

    [Theory]
    [InlineData(599_999, 60, 0, true, "迅捷如风")]
    [InlineData(0, 1, 0, false, "通关成功")]
    [InlineData(600_000, 0, 0, true, "通关成功")]
    [InlineData(600_000, 26, 25, false, "默契为0")]
    [InlineData(600_000, 25, 25, false, "通关成功")]
    [InlineData(600_000, 0, 0, false, "默契满分")]
    public void The_picture_says_how_mates_did(long time, int own, int mates, bool wasAway, string title) =>
        Assert.Equal(
            title,
            UIParkourPhotograph.ChooseTitle(new() { parkourTime = time, selfDeadCount = own, cpfDeadCount = mates, cpOffLined = wasAway }));

    /// <summary>Lets a player join a parkour course with a single obstacle. The player runs alone, in red.</summary>
    private ParkPlayer Enter(int obstacle, string name = "anna", double delay = 0.05)
    {
        var anna = park.Join(name, delay);
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush
        {
            ZoneId = { 101, obstacle, 111 },
            TeamChannel = { [0] = "" },
            UserColor = { [anna.Uid] = (DefProto.Color)Red },
        }, isLogin: false));
        park.RunUntil(
            () =>
                anna.Do(
                    () =>
                        GameManager.Instance.selfPlayer is not null
                            && SceneMan.Instance.GetCurrentSceneController() is SceneParkourController));
        park.Run(0.2);
        return anna;
    }

    private static T Find<T>(ParkPlayer player, string name = "") where T : ChunkObject =>
        player.Do(() => player.World.FindAll<T>().First(piece => piece.chunk.TrackId == 1 && piece.Object.Name.Contains(name)));

    private void Stand(ParkPlayer player, Vector3 place)
    {
        player.Do(() => player.Self!.ForceSetPosition(place + new Vector3(0, 0.1f, 0)));
        park.Run(0.2);
    }

    private static void Tell(ParkPlayer player, long piece, bool isEntered) =>
        player.Do(() => ParkourDataManager.Instance.UpdateMachineSync(new SCMachineSyncPush
        {
            List =
            {
                new MachineData
                {
                    TimeStamp = 1700000000123,
                    Type = (int)DataType.EplayerEnter,
                    Data = Any.Pack(new MachinePlayerEnter { Uid = player.Uid, MachineId = piece, IsEntered = isEntered }),
                },
            },
        }));
}

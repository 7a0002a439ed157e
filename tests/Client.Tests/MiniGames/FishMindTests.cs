using Fish = DefProto.FishIO.Types.Fish;

namespace Client.Tests.MiniGames;

/// <summary>Tests when fish that are controlled by the AI flee from each other, and when they attack.</summary>
public sealed class FishMindTests(FishMindTests.Sea sea) : IClassFixture<FishMindTests.Sea>
{
    private readonly FishAI self = sea.Self;
    private readonly FishAI other = sea.Other;

    [Theory]
    [InlineData(0, 0, 0, false, true)]
    [InlineData(39, 0, 0, false, true)]
    [InlineData(-41, 0, 0, false, false)]
    [InlineData(0, 2, 1, false, false)]
    [InlineData(0, 2, 1, true, true)]
    [InlineData(0, 1, 2, false, true)]
    public void It_gets_out_of_the_way_of_who_comes_at_it(float aside, int ownLevel, int level, bool isShielded, bool flees) =>
        sea.Anna.Do(() =>
        {
            Place(self, 100, 180, ownLevel);
            Place(other, 115, 180 + aside, level);
            Shield(self, isShielded);
            var escape = Vector3.Zero;
            // Call the method several times, because the fish looks around only a few times per second.
            var hasSeen = Enumerable.Range(0, 60).Any(_ => self.EscapeDetect(out escape));
            Assert.Equal(flees, hasSeen);
            if (flees) Assert.InRange(MathF.Abs(Vector3.Dot(escape, other.fishData.Direction)), 0, 0.501f);
        });

    [Theory]
    [InlineData(8, 0, 0, false, true)]
    [InlineData(11, 0, 0, false, false)]
    [InlineData(8, 0, 180, false, false)]
    [InlineData(8, 180, 0, false, false)]
    [InlineData(8, 0, 0, true, false)]
    public void It_attacks_who_swims_away_before_it(float distance, float ownWay, float way, bool isShielded, bool attacks) =>
        sea.Anna.Do(() =>
        {
            Place(self, 100, ownWay, 0);
            Place(other, 100 + distance, way, 0);
            Shield(self, isShielded);
            Assert.Equal(attacks ? other : null, self.AttackDetect());
        });

    private static void Place(FishBase fish, float x, float way, int level)
    {
        var (sin, cos) = MathF.SinCos(way * Angle.ToRadians);
        fish.Transform.Position = new Vector3(x, 75, 0);
        fish.Transform.Rotation = Angle.ToRotation(0, 0, way + 180);
        fish.fishData.Direction = new Vector3(cos, sin, 0);
        fish.fishData.WeaponLevel = level;
    }

    private static void Shield(FishBase fish, bool isOn) =>
        fish.UpdateBuff(isOn ? new Fish { Buff = { new DefProto.FishIO.Types.Buff { Type = 2 } } } : new Fish());

    /// <summary>A game that all of these tests share. Each test moves its two fish to where it needs them.</summary>
    public sealed class Sea : IDisposable
    {
        private readonly TestPark park = new();

        public Sea()
        {
            var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
            (rules.ScenePlayerCount, rules.MaxNpcCount) = (2, 2);
            Anna = park.Join("anna");
            park.Play(SubGameType.FishIO, Anna);
            park.RunUntil(() => Anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!.FishDict.Count == 4));
            var game = Anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!);
            var small = game.FishDict.Values.OfType<FishNpc>().ToList();
            (Self, Other) = (small[0], small[1]);
            foreach (var fish in game.FishDict.Values.Except(small)) fish.Transform.Position = new Vector3(5, 5, 0);
        }

        public ParkPlayer Anna { get; }

        public FishAI Self { get; }

        public FishAI Other { get; }

        public void Dispose() => park.Dispose();
    }
}

/*
 * Checks when EscapeDetect and AttackDetect of an AI fish react to a second fish, by placing the
 * two on one horizontal line and calling these methods directly. xUnit creates a single Sea for
 * the class, which starts a game, waits for its fish and picks the two under test. Because both
 * fish are shared between cases, each test first sets the position, direction, weapon level and
 * shield it depends on, then asks for the decision inside the same Anna.Do call.
 */
using Fish = DefProto.FishIO.Types.Fish;

namespace Client.Tests.MiniGames;

/// <summary>Tests that fish controlled by the AI flee and attack in the right situations.</summary>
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
    public void Fish_flees_only_from_dangerous_fish_that_swim_towards_it(
        float angle, int ownWeaponLevel, int otherWeaponLevel, bool isShielded, bool flees) =>
        sea.Anna.Do(() =>
        {
            PlaceFish(self, 100, 180, ownWeaponLevel);
            // Self is at x = 100 and this fish at x = 115, so a heading of 180 degrees points
            // straight at self. The angle is the deviation from that: 39 degrees still counts as
            // swimming towards self, -41 doesn't.
            PlaceFish(other, 115, 180 + angle, otherWeaponLevel);
            SetShield(self, isShielded);
            var escape = Vector3.Zero;
            // Call the method several times, because the fish looks around only a few times per second.
            var hasSeen = Enumerable.Range(0, 60).Any(_ => self.EscapeDetect(out escape));
            Assert.Equal(flees, hasSeen);
            // For an escape vector of length 1, a dot product of about 0.5 means 60 degrees, so
            // the escape route must lead well away from the line along which the other fish swims.
            if (flees) Assert.InRange(MathF.Abs(Vector3.Dot(escape, other.fishData.Direction)), 0, 0.501f);
        });

    [Theory]
    [InlineData(8, 0, 0, false, true)]
    [InlineData(11, 0, 0, false, false)]
    [InlineData(8, 0, 180, false, false)]
    [InlineData(8, 180, 0, false, false)]
    [InlineData(8, 0, 0, true, false)]
    public void Fish_attacks_only_from_close_behind(
        float distance, float ownAngle, float otherAngle, bool isShielded, bool attacks) =>
        sea.Anna.Do(() =>
        {
            PlaceFish(self, 100, ownAngle, 0);
            PlaceFish(other, 100 + distance, otherAngle, 0);
            SetShield(self, isShielded);
            Assert.Equal(attacks ? other : null, self.AttackDetect());
        });

    private static void PlaceFish(FishBase fish, float x, float angle, int weaponLevel)
    {
        var (sin, cos) = MathF.SinCos(angle * Angle.ToRadians);
        fish.Transform.Position = new Vector3(x, 75, 0);
        // The rotation is half a turn away from the direction: angle 0 gives the direction (1, 0)
        // but a rotation of 180 degrees.
        fish.Transform.Rotation = Angle.ToRotation(0, 0, angle + 180);
        fish.fishData.Direction = new Vector3(cos, sin, 0);
        fish.fishData.WeaponLevel = weaponLevel;
    }

    /// <summary>
    /// Turning the shield off needs an update too, because the fish would otherwise keep the shield
    /// of an earlier case.
    /// </summary>
    private static void SetShield(FishBase fish, bool isOn) =>
        fish.UpdateBuff(isOn ? new Fish { Buff = { new DefProto.FishIO.Types.Buff { Type = 2 } } } : new Fish());

    /// <summary>A mini-game shared by these tests. Each test moves the two fish to the positions it needs.</summary>
    public sealed class Sea : IDisposable
    {
        private readonly TestPark park = new();

        public Sea()
        {
            // The limits must be in place before the game starts, because the wait below ends only
            // at exactly four fish.
            var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
            (rules.ScenePlayerCount, rules.MaxNpcCount) = (2, 2);
            Anna = park.Join("anna");
            park.Play(SubGameType.FishIO, Anna);
            park.RunUntil(() => Anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!.FishDict.Count == 4));
            var game = Anna.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!);
            var small = game.FishDict.Values.OfType<FishNpc>().ToList();
            (Self, Other) = (small[0], small[1]);
            // The remaining fish go more than 100 units away from where the tests place their
            // pair.
            foreach (var fish in game.FishDict.Values.Except(small)) fish.Transform.Position = new Vector3(5, 5, 0);
        }

        public ParkPlayer Anna { get; }

        public FishAI Self { get; }

        public FishAI Other { get; }

        public void Dispose() => park.Dispose();
    }
}

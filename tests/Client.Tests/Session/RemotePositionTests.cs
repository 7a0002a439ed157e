using Opcode = DefProto.CSBoatOperate.Types.EOpCode;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Session;

/// <summary>Tests that friends are seen in the right place, even if the connection is slow, unsteady or stalls.</summary>
public sealed class RemotePositionTests : IDisposable
{
    private const double Time = 30;
    private const int BoatId = 5;

    private readonly TestPark park = new();
    private Random random = new();

    /// <summary>The network delay in seconds, and the seed for the player's random movements.</summary>
    public static IEnumerable<object[]> Lines =>
        from delay in new[] { 0.05, 0.15, 0.3 } from seed in new[] { 3, 6 } select new object[] { delay, seed };

    public void Dispose() => park.Dispose();

    [Theory]
    [MemberData(nameof(Lines))]
    public void Who_walks(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        anna.Do(() => anna.Self!.ForceSetPosition(default));
        park.Run(2);
        ben.Do(() => ((OtherPlayer)ben.See(anna)!).SetLimitOptimizeState(true));
        var sighting = new PositionComparison(
            park, () => anna.Self!.Transform.Position, () => ben.See(anna)!.Transform.Position, delay * 2);
        Wander(way => anna.Do(() => anna.Self!.moveVector = way), () => anna.Self!.Transform.Position, 6);
        sighting.Check(pace: 4, near: 0.5f);
    }

    [Theory]
    [MemberData(nameof(Lines))]
    public void Who_sails(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben, carl) = (park.Join("anna", delay), park.Join("ben", delay), park.Join("carl", delay));
        Sail(anna, ben);
        anna.Do(() => Find(anna).Transform.Position = new Vector3(160, -14.6f, -70));
        park.Run(2);
        var sighting = new PositionComparison(park, () => Find(anna).Transform.Position, () => Find(carl).Transform.Position, delay * 2);
        for (var time = 0.0; time < Time;)
        {
            Press(true);
            time += Run(3);
            Press(false);
        }
        sighting.Check(pace: Find(anna).ForwardSpeedMax, near: 1);

        void Press(bool isPressed)
        {
            foreach (var player in new[] { anna, ben })
                if (!isPressed || random.Next(5) > 0) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, isPressed));
        }
    }

    /// <summary>Only one player's client moves the boat. On the other player's screen, it must turn smoothly, too.</summary>
    [Fact]
    public void Who_sails_round_a_bend()
    {
        var (anna, ben) = (park.Join("anna", jitter: 0), park.Join("ben", jitter: 0));
        foreach (var player in new[] { anna, ben }) player.Road!.IsSteady = true;
        Sail(anna, ben);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(2);
        var turn = Find(ben).RotateSpeed / 60;
        for (var frame = 0; frame < 60; frame++)
        {
            var before = Find(ben).Transform.Angles.Y;
            park.Run();
            Assert.InRange(Angle.Difference(before, Find(ben).Transform.Angles.Y), turn * 0.5f, turn * 1.5f);
        }
    }

    /// <summary>Now and then during the race, a machine knocks the player down.</summary>
    [Theory]
    [MemberData(nameof(Lines))]
    public void Who_races(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.RunUntil(() => Game(anna).GameActing);
        var (self, seen) = (Game(anna).GetPlayer(anna.Uid)!, Game(ben).GetPlayer(anna.Uid)!);
        var wheel = anna.World.FindFirst<BridgeRaceMachineWheel>()!.ID;
        var sighting = new PositionComparison(park, () => self.Transform.Position, () => seen.Transform.Position, delay * 2);
        var falls = 0;
        Wander(
            way =>
            {
                if (random.Next(4) == 0)
                    anna.Do(() => GameService.Instance.BridgeRaceMachineHit(wheel, anna.Uid, new Vector3(way.X, 0, way.Y)));
                if (anna.Do(self.inFreeze)) falls++;
                anna.Do(() => Game(anna).mainUI!.MoveInput(way));
            }, () => self.Transform.Position, 8);
        Assert.NotEqual(0, falls);
        sighting.Check(pace: 4, near: 0.5f);

        static SubGameBridgeRace Game(ParkPlayer player) =>
            player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>())!;
    }

    /// <summary>Players aim at each other's fish, so the error must be smaller than a fish.</summary>
    [Theory]
    [MemberData(nameof(Lines))]
    public void Who_swims(double delay, int seed)
    {
        random = new Random(seed);
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.GameTime, rules.ScenePlayerCount) = (100, 2);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        park.Play(SubGameType.FishIO, anna, ben);
        park.RunUntil(() => Game(anna).IsGaming && Game(ben).IsGaming);
        park.Run(2);
        var self = Game(anna).SelfFish!;
        var seen = Game(ben).FishDict[self.fishData.Id];
        // Swim around the middle. At the edge of the sea, other clients stop a fish until they learn that it has turned.
        var middle = new Vector3(Game(anna).GameWidth, Game(anna).GameHeight, 0) / 2;
        var sighting = new PositionComparison(park, () => self.Transform.Position, () => seen.Transform.Position, delay * 2, ahead: 0.3);
        Wander(
            way => anna.Do(() => self.HandleInput(way)),
            () => new Vector3(self.Transform.Position.X - middle.X, 0, self.Transform.Position.Y - middle.Y),
            30);
        sighting.Check(self.fishData.CurrentSpeed, near: self.basicSize);

        static SubGameFishIO Game(ParkPlayer player) =>
            player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>())!;
    }

    private static Boat Find(ParkPlayer player) => player.Do(() => player.World.FindAll<Boat>().First(boat => boat.ID == BoatId));

    private void Sail(ParkPlayer anna, ParkPlayer ben)
    {
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, BoatId, default, ben.Uid, 0));
        park.Run(0.3);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, BoatId, anna.Uid, true));
        park.RunUntil(() => ben.Self!.IsInBoat && anna.Self!.IsInBoat);
    }

    /// <summary>Steers in random directions, as players do, and stops now and then.</summary>
    /// <param name="far">The distance from the origin at which the player turns back, in units.</param>
    private void Wander(Action<Vector2> steer, Func<Vector3> place, float far)
    {
        for (var time = 0.0; time < Time; time += Run(1.5))
        {
            var (at, angle) = (new Vector2(place().X, place().Z), random.NextSingle() * MathF.Tau);
            steer(
                at.Length() > far ? -Vector2.Normalize(at)
                : random.Next(5) == 0 ? default
                : new Vector2(MathF.Cos(angle), MathF.Sin(angle)));
        }
        steer(default);
    }

    private double Run(double atMost)
    {
        var time = 0.3 + atMost * random.NextDouble();
        park.Run(time);
        return time;
    }
}

using Opcode = DefProto.CSBoatOperate.Types.EOpCode;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.Session;

/// <summary>Tests that friends are seen in the right place, even on slow, unsteady or stalling connections.</summary>
public sealed class RemotePositionTests : IDisposable
{
    private const double TestDuration = 30;
    private const int BoatId = 5;

    private readonly TestPark park = new();
    private Random random = new();

    /// <summary>The network delay in seconds, and the seed for the player's random movements.</summary>
    public static IEnumerable<object[]> Connections =>
        from delay in new[] { 0.05, 0.15, 0.3 } from seed in new[] { 3, 6 } select new object[] { delay, seed };

    public void Dispose() => park.Dispose();

    [Theory]
    [MemberData(nameof(Connections))]
    public void Friend_sees_a_walking_player_in_the_right_place(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        anna.Do(() => anna.Self!.ForceSetPosition(default));
        park.Run(2);
        ben.Do(() => ((OtherPlayer)ben.See(anna)!).SetLimitOptimizeState(true));
        var comparison = new PositionComparison(
            park, () => anna.Self!.Transform.Position, () => ben.See(anna)!.Transform.Position, delay * 2);
        MoveRandomly(direction => anna.Do(() => anna.Self!.moveVector = direction), () => anna.Self!.Transform.Position, 6);
        comparison.AssertAccurate(speed: 4, tolerance: 0.5f);
    }

    [Theory]
    [MemberData(nameof(Connections))]
    public void Friend_sees_a_sailing_boat_in_the_right_place(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben, carl) = (park.Join("anna", delay), park.Join("ben", delay), park.Join("carl", delay));
        BoardBoat(anna, ben);
        anna.Do(() => FindBoat(anna).Transform.Position = new Vector3(160, -14.6f, -70));
        park.Run(2);
        var comparison = new PositionComparison(
            park, () => FindBoat(anna).Transform.Position, () => FindBoat(carl).Transform.Position, delay * 2);
        for (var time = 0.0; time < TestDuration;)
        {
            SteerForward(true);
            time += RunForRandomSeconds(3);
            SteerForward(false);
        }
        comparison.AssertAccurate(speed: FindBoat(anna).ForwardSpeedMax, tolerance: 1);

        void SteerForward(bool isPressed)
        {
            foreach (var player in new[] { anna, ben })
                if (!isPressed || random.Next(5) > 0) player.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, isPressed));
        }
    }

    /// <summary>Only the first player's client controls the boat.</summary>
    [Fact]
    public void Turning_boat_moves_smoothly_on_the_second_players_screen()
    {
        var (anna, ben) = (park.Join("anna", jitter: 0), park.Join("ben", jitter: 0));
        foreach (var player in new[] { anna, ben }) player.Connection!.IsSteady = true;
        BoardBoat(anna, ben);
        anna.Do(() => GameService.Instance.UploadBoatOperator(Opcode.Forward, true));
        park.Run(2);
        var turn = FindBoat(ben).RotateSpeed / 60;
        for (var frame = 0; frame < 60; frame++)
        {
            var before = FindBoat(ben).Transform.Angles.Y;
            park.Run();
            Assert.InRange(Angle.GetShortestTurn(before, FindBoat(ben).Transform.Angles.Y), turn * 0.5f, turn * 1.5f);
        }
    }

    /// <summary>Now and then during the race, a machine knocks the player down.</summary>
    [Theory]
    [MemberData(nameof(Connections))]
    public void Friend_sees_a_racing_player_in_the_right_place(double delay, int seed)
    {
        random = new Random(seed);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.RunUntil(() => GetGame(anna).GameActing);
        var (self, seen) = (GetGame(anna).GetPlayer(anna.Uid)!, GetGame(ben).GetPlayer(anna.Uid)!);
        var wheel = anna.World.FindFirst<BridgeRaceMachineWheel>()!.ID;
        var comparison = new PositionComparison(park, () => self.Transform.Position, () => seen.Transform.Position, delay * 2);
        var falls = 0;
        MoveRandomly(
            direction =>
            {
                if (random.Next(4) == 0)
                    anna.Do(() => GameService.Instance.BridgeRaceMachineHit(wheel, anna.Uid, new Vector3(direction.X, 0, direction.Y)));
                if (anna.Do(self.inFreeze)) falls++;
                anna.Do(() => GetGame(anna).mainUI!.MoveInput(direction));
            }, () => self.Transform.Position, 8);
        Assert.NotEqual(0, falls);
        comparison.AssertAccurate(speed: 4, tolerance: 0.5f);

        static SubGameBridgeRace GetGame(ParkPlayer player) =>
            player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>())!;
    }

    /// <summary>Players aim at each other's fish, so the error must be smaller than a fish.</summary>
    [Theory]
    [MemberData(nameof(Connections))]
    public void Friend_sees_a_swimming_fish_in_the_right_place(double delay, int seed)
    {
        random = new Random(seed);
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.GameTime, rules.ScenePlayerCount) = (100, 2);
        var (anna, ben) = (park.Join("anna", delay), park.Join("ben", delay));
        park.Play(SubGameType.FishIO, anna, ben);
        park.RunUntil(() => GetGame(anna).IsGaming && GetGame(ben).IsGaming);
        park.Run(2);
        var self = GetGame(anna).SelfFish!;
        var seen = GetGame(ben).FishDict[self.fishData.Id];
        // The fish must stay near the middle, because turns at the edge briefly look wrong on other screens.
        var middle = new Vector3(GetGame(anna).GameWidth, GetGame(anna).GameHeight, 0) / 2;
        var comparison = new PositionComparison(
            park, () => self.Transform.Position, () => seen.Transform.Position, delay * 2, prediction: 0.3);
        MoveRandomly(
            direction => anna.Do(() => self.HandleInput(direction)),
            () => new Vector3(self.Transform.Position.X - middle.X, 0, self.Transform.Position.Y - middle.Y),
            30);
        comparison.AssertAccurate(self.fishData.CurrentSpeed, tolerance: self.basicSize);

        static SubGameFishIO GetGame(ParkPlayer player) =>
            player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>())!;
    }

    private static Boat FindBoat(ParkPlayer player) => player.Do(() => player.World.FindAll<Boat>().First(boat => boat.ID == BoatId));

    private void BoardBoat(ParkPlayer inviter, ParkPlayer invitee)
    {
        inviter.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, BoatId, default, invitee.Uid, 0));
        park.Run(0.3);
        invitee.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, BoatId, inviter.Uid, true));
        park.RunUntil(() => invitee.Self!.IsInBoat && inviter.Self!.IsInBoat);
    }

    /// <summary>Steers in random directions, as players do, and stops now and then.</summary>
    /// <param name="maxDistance">The distance from the origin at which the player turns back, in units.</param>
    private void MoveRandomly(Action<Vector2> steer, Func<Vector3> getPosition, float maxDistance)
    {
        for (var time = 0.0; time < TestDuration; time += RunForRandomSeconds(1.5))
        {
            var (at, angle) = (new Vector2(getPosition().X, getPosition().Z), random.NextSingle() * MathF.Tau);
            steer(
                at.Length() > maxDistance ? -Vector2.Normalize(at)
                : random.Next(5) == 0 ? default
                : new Vector2(MathF.Cos(angle), MathF.Sin(angle)));
        }
        steer(default);
    }

    private double RunForRandomSeconds(double maxExtraSeconds)
    {
        var time = 0.3 + maxExtraSeconds * random.NextDouble();
        park.Run(time);
        return time;
    }
}

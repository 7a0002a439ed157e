/*
 * Runs a simulated park, feeds players' input frames with held keys or finger positions, and
 * checks how the steered thing then moves. StartDriving brings Anna into the right game or boat
 * and returns a function that looks up the transform to watch. The key and finger steps then
 * change her input, and AssertMoves lets the park run and compares the movement with the wanted
 * direction. Input stays held until it is cleared, so each step must release it before the next
 * one. The shared-boat test needs only the sign of the boat's turn.
 */
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

/// <summary>Tests that players can steer characters and vehicles by keyboard and by touch.</summary>
public sealed class DrivingTests
{
    private const int BoatId = 8;

    /// <summary>
    /// Way is both the expected direction and the direction of the finger's drag, with positive Y
    /// pointing up the screen. Button is the name of the object that is looked up below
    /// UIBoatOperator.
    /// </summary>
    private static readonly (Key Letter, Key Arrow, Vector2 Way, string Button)[] Ways =
    [
        (Key.W, Key.Up, Vector2.UnitY, "forward"),
        (Key.S, Key.Down, -Vector2.UnitY, "back"),
        (Key.D, Key.Right, Vector2.UnitX, "right"),
        (Key.A, Key.Left, -Vector2.UnitX, "left"),
    ];

    public enum Driven
    {
        Walker,
        Runner,
        Fish,
        Tank,
        BridgeRacer,
        Boat,
    }

    [Theory]
    [InlineData(Driven.Walker)]
    [InlineData(Driven.Runner)]
    [InlineData(Driven.Fish)]
    [InlineData(Driven.Tank)]
    [InlineData(Driven.BridgeRacer)]
    [InlineData(Driven.Boat)]
    public void Character_or_vehicle_goes_where_the_player_steers(Driven kind)
    {
        // Only the boat needs a resident, because StartDriving names the first one as Anna's
        // partner.
        using var park = new TestPark(residents: kind == Driven.Boat ? 1 : 0);
        var anna = park.Join("anna");
        var getTransform = StartDriving(park, kind, anna);
        var input = anna.World.Input.Frame;
        // The directions alternate between opposites, so that the character doesn't reach an obstacle.
        foreach (var (letter, _, direction, _) in Ways) CheckKey(direction, letter);
        foreach (var (_, arrow, direction, _) in Ways) CheckKey(direction, arrow);
        foreach (var (_, _, direction, button) in Ways)
        {
            input.IsFinger = true;
            // The finger rests on the control before it presses. A joystick then needs a drag of
            // 90 while the press is held, whereas a boat button already stands for one direction,
            // so the finger stays on it.
            input.PointerPosition = kind == Driven.Boat ? FindButton(button) : FindJoystick();
            park.Run(0.1);
            input.IsLeftButtonDown = true;
            park.Run(0.05);
            if (kind != Driven.Boat) input.PointerPosition += direction * 90;
            AssertMoves(direction, "finger");
            input.IsLeftButtonDown = input.IsFinger = false;
            park.Run(0.1);
        }

        void CheckKey(Vector2 direction, Key key)
        {
            input.HeldKeys.Add(key);
            AssertMoves(direction, $"{key}");
            input.HeldKeys.Clear();
        }

        // Skips the first 0.2 seconds, so that the change of direction isn't measured, and
        // compares the next 0.3. A cosine above 0.8 allows about 37 degrees of deviation: a
        // movement of (30, 5) passes for right with 0.99, but (20, 20) fails with 0.71. Standing
        // still also fails, because normalizing a zero vector gives NaN.
        void AssertMoves(Vector2 direction, string control)
        {
            park.Run(0.2);
            var (before, yaw, speed) = (getTransform().Position, getTransform().Angles.Y, anna.Self?.OwnerBoat?.CurrentSpeed ?? 0);
            park.Run(0.3);
            // A boat is judged by its turn and its gain in speed, so a turn of 1 with a gain of
            // 0.4 gives (1, 2), which counts as forward with 0.89. For the others, both positions
            // are projected after the run with the same camera view, so a camera that follows
            // doesn't hide the movement.
            var movement = kind == Driven.Boat
                ? new Vector2(Angle.GetShortestTurn(yaw, getTransform().Angles.Y), (anna.Self!.OwnerBoat!.CurrentSpeed - speed) * 5)
                : anna.Do(() => GetScreenPosition(getTransform().Position) - GetScreenPosition(before));
            Assert.True(Vector2.Dot(Vector2.Normalize(movement), direction) > 0.8f,
                $"By {control} it goes {movement}, and not {direction}.");
        }

        Vector2 GetScreenPosition(Vector3 position)
        {
            var seen = anna.World.Visuals.MainCamera!.ToScreen(position);
            return new Vector2(seen.X, seen.Y);
        }

        Vector2 FindButton(string name) => anna.Do(() => ButtonSearch.Middle(anna.World.FindFirst<UIBoatOperator>()!.Object.Find(name)!));

        Vector2 FindJoystick() => anna.Do(() => ButtonSearch.Middle(
            (anna.World.FindFirst<SubGameVirtualJoystick>() ?? (Component)anna.World.FindFirst<Joystick>()!).Object));
    }

    /// <summary>The left engine alone turns the boat to the right, and the right engine alone turns it to the left.</summary>
    [Fact]
    public void Players_in_a_shared_boat_control_one_engine_each()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        BoardBoat(anna, ben.Uid);
        park.Run(0.3);
        // Ben has to accept Anna's request, which gets 0.3 seconds to reach him first.
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, BoatId, anna.Uid, true));
        park.RunUntil(() => anna.Self!.IsInBoat && ben.Self!.IsInBoat);
        var boat = anna.Do(() => anna.World.FindAll<Boat>().First(boat => boat.ID == BoatId));
        // The first key is Anna's and the second is Ben's, with Key.None for a player who holds
        // nothing. A turn of 1 is to the right, where the yaw grows. Anna's S reverses the left
        // engine and so turns the boat left, and two equal engines cancel each other out.
        foreach (var (
            keys, turn) in new[] { ((Key.W, Key.None), 1), ((Key.None, Key.W), -1), ((Key.S, Key.None), -1), ((Key.W, Key.W), 0) })
        {
            anna.World.Input.Frame.HeldKeys.Add(keys.Item1);
            ben.World.Input.Frame.HeldKeys.Add(keys.Item2);
            park.Run(0.5);
            var before = boat.Transform.Angles.Y;
            park.Run(0.5);
            // Rounding makes a slight drift count as no turn: 0.3 becomes 0, while 2.4 becomes 2
            // and has the sign 1.
            Assert.Equal(turn, Math.Sign(MathF.Round(Angle.GetShortestTurn(before, boat.Transform.Angles.Y))));
            anna.World.Input.Frame.HeldKeys.Clear();
            ben.World.Input.Frame.HeldKeys.Clear();
            park.Run(0.5);
        }
    }

    private static Func<Transform> StartDriving(TestPark park, Driven kind, ParkPlayer anna)
    {
        // A walker needs no preparation and stays in the park, so it has no case here.
        switch (kind)
        {
            case Driven.Boat:
                BoardBoat(anna,
                    park.Server.Players.SelectMany(player => player.Scene?.Players ?? []).OfType<Server.Resident>().First().Uid);
                park.RunUntil(() => anna.Self!.IsInBoat);
                break;
            case Driven.Runner: park.Play(SubGameType.Parkour, anna); break;
            case Driven.Fish: park.Play(SubGameType.FishIO, anna); break;
            case Driven.Tank: park.Play(SubGameType.Tank, anna); break;
            case Driven.BridgeRacer: park.Play(SubGameType.BridgeRace, anna); break;
        }
        park.Run(5);
        // Drive the tank out of its base first, because the walls there would block its way.
        if (kind == Driven.Tank) anna.Hand.Press(Key.A, 0.8);
        // The transform is looked up again on each call, so the test doesn't hold on to an object
        // that the game may replace. Walker and Runner share the last case.
        return () => anna.Do(() => kind switch
        {
            Driven.Boat => anna.Self!.OwnerBoat!.Transform,
            Driven.Fish => Game<SubGameFishIO>().SelfFish!.Transform,
            Driven.Tank => Game<SubGameTankBattle>().SelfTank!.Transform,
            Driven.BridgeRacer => Game<SubGameBridgeRace>().GetPlayer(anna.Uid)!.Transform,
            _ => anna.Self!.Transform,
        });

        static T Game<T>() where T : SubGameBase => SubGameManager.Instance.GetCurrentSubGame<T>()!;
    }

    private static void BoardBoat(ParkPlayer player, long partnerUid) =>
        player.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, BoatId, default, partnerUid, 0));
}

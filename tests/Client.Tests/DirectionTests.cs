using DefProto;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests;

/// <summary>Tests that things move or point in the right direction, such as a thrown ball or an arrow on the screen.</summary>
public sealed class DirectionTests : IDisposable
{
    private const int Coin = 0;
    private const int Clown = 2;

    private readonly TestPark park = new();

    public enum Thing
    {
        DropTower,
        DogsBall,
        FishArrow,
        LostBalloon,
        SpunBall,
    }

    public static TheoryData<Thing> Things => [.. Enum.GetValues<Thing>()];

    public void Dispose() => park.Dispose();

    [Theory, MemberData(nameof(Things))]
    public void Object_moves_or_points_in_the_expected_direction(Thing thing)
    {
        var anna = park.Join("anna");
        var (actual, expected) = thing switch
        {
            Thing.DropTower => MeasureRiderThrowDirection(anna),
            Thing.DogsBall => MeasureDogBallDirection(anna),
            Thing.FishArrow => MeasureFishArrowDirection(anna),
            Thing.LostBalloon => MeasureDuelDamageSide(anna, park.Join("ben")),
            _ => MeasureBallBounceDirection(anna, park.Join("ben")),
        };
        Assert.True(GetCosineBetween(actual, expected) > 0.8f, $"It goes {actual}, and not {expected}.");
    }

    private static float GetCosineBetween(Vector3 firstDirection, Vector3 secondDirection) =>
        Vector3.Dot(Vector3.Normalize(firstDirection), Vector3.Normalize(secondDirection));

    /// <summary>Returns the direction in which the drop tower throws a rider, and the expected direction, away from the tower.</summary>
    private (Vector3 Seen, Vector3 Right) MeasureRiderThrowDirection(ParkPlayer anna)
    {
        anna.WalkInto("ParkMegaDropCollider");
        anna.AnswerQuestion("出发！");
        park.RunUntil(() => anna.Self!.IsCarried);
        var seat = anna.Self!.Transform.Position;
        park.Wait(9);
        park.RunUntil(() => !anna.Self.IsCarried);
        park.Run(0.5);
        var tower = anna.World.FindFirst<ParkMegaDrop>()!.Transform.Position;
        return ((anna.Self.Transform.Position - seat) with { Y = 0 }, (seat - tower) with { Y = 0 });
    }

    /// <summary>Throws a ball for the dog. The seen direction is down if the ball sinks into the floor, and up otherwise.</summary>
    private (Vector3 Seen, Vector3 Right) MeasureDogBallDirection(ParkPlayer anna)
    {
        const int Fetch = PetDog.SpecialPlayBallIDSuccess;
        anna.Do(() =>
        {
            var dog = PetDog.CreateDog();
            dog.SetShowModel(new PetAspect { Id = 7, PetId = 1 });
            dog.PlayAction(
                TableManager.Instance.GetPetActions(row => row.ID == Fetch)!,
                new SCPetHouseActionPush { Action = Fetch, ParamPosition = new() { X = 1, Y = 3 } });
        });
        var ball = anna.World.FindFirst<TennisBall>()!;
        var lowest = ball.Transform.Position.Y;
        park.RunUntil(() =>
        {
            if (ball.IsAlive) lowest = Math.Min(lowest, ball.Transform.Position.Y);
            return !ball.IsAlive;
        });
        return (Vector3.UnitY * (lowest + 0.01f), Vector3.UnitY);
    }

    /// <summary>Finds the least accurate arrow to an off-screen fish. Returns its direction, and the fish's real direction.</summary>
    private (Vector3 Seen, Vector3 Right) MeasureFishArrowDirection(ParkPlayer anna)
    {
        park.Play(SubGameType.FishIO, anna);
        park.RunUntil(() => anna.World.FindFirst<UIFishIndicator>() is not null);
        return anna.Do(
            () => anna.World.FindAll<UIFishIndicator>().Select(Compare)
                .MinBy(direction => GetCosineBetween(direction.Seen, direction.Right)));

        (Vector3 Seen, Vector3 Right) Compare(UIFishIndicator arrow)
        {
            var direction = GetScreenPosition(anna, arrow.HostFish!.Transform.Position) - anna.World.Ui.ToSurface(arrow.Transform.Position);
            return (arrow.Transform.Up, new Vector3(direction, 0));
        }
    }

    /// <summary>Returns the side of Anna's screen on which Ben's lost balloons appear, and the side on which he stands.</summary>
    private (Vector3 Seen, Vector3 Right) MeasureDuelDamageSide(ParkPlayer anna, ParkPlayer ben)
    {
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Do(((DuelInviteeController)ben.Window!).Agree);
        foreach (var (player, skill) in new[] { (anna, Clown), (ben, Coin) })
        {
            park.RunUntil(() => player.World.FindFirst<UIDuelPanel>() is { SkillPanelGo.IsActive: true });
            player.Do(() =>
            {
                var panel = player.World.FindFirst<UIDuelPanel>()!;
                panel.allSkillItems[skill].Toggle.IsOn = true;
                panel.OnConfirmSkill();
            });
        }
        park.RunUntil(() => anna.World.FindFirst<UIDuelSkillDamageEffect>() is not null);
        var middle = anna.World.Surface.Width / 2;
        var loss = anna.World.Ui.ToSurface(anna.World.FindFirst<UIDuelSkillDamageEffect>()!.Transform.Position);
        return (Vector3.UnitX * (loss.X - middle), Vector3.UnitX * (GetScreenPosition(anna, anna.See(ben)!.Transform.Position).X - middle));
    }

    /// <summary>
    /// Strikes the white ball with spin. Returns the direction in which it bounces off the cushion, and the expected one.
    /// </summary>
    private (Vector3 Seen, Vector3 Right) MeasureBallBounceDirection(ParkPlayer anna, ParkPlayer ben)
    {
        park.Play(SubGameType.Billiard, anna, ben);
        park.RunUntil(() => Table(anna).cueController is not null && Table(ben).cueController is not null);
        park.Run(2);
        var player = Table(anna).cueController!.isServer ? anna : ben;
        Press(player.World.FindFirst<CueSpinShow>()!.Transform.Position);
        park.Run(1);
        var white = player.World.FindFirst<SpinController>()!.Transform;
        Press(white.Position + white.Right);
        park.Run(1);
        // Aim so that the white ball hits no other ball.
        Press(new Vector3(2, BallTable.BreakLine, 0));
        var (bar, ball) = (player.World.FindFirst<ShotPowerScript>()!, Table(player).balls[0].Transform);
        var (top, bottom) = (bar.rest.Transform.Position, bar.posEnd.Transform.Position);
        player.Hand.Drag(GetScreenPosition(player, top), GetScreenPosition(player, Vector3.Lerp(top, bottom, 0.4f)));
        var farthest = ball.Position;
        park.RunUntil(() =>
        {
            if (ball.Position.X > farthest.X) farthest = ball.Position;
            return ball.Position.X < farthest.X - 0.5f;
        });
        // The 0.05 prevents tiny deviations, which come from inaccurate aim, from counting as spin.
        return (new Vector3(0, ball.Position.Y - farthest.Y, 0.05f), -Vector3.UnitY);

        static BilliardGameManager Table(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance);

        void Press(Vector3 position)
        {
            player.Hand.Press(GetScreenPosition(player, position), 0.1);
            park.Run(0.2);
        }
    }

    /// <summary>Returns where a position in the world appears on a player's screen.</summary>
    private static Vector2 GetScreenPosition(ParkPlayer player, Vector3 position)
    {
        var seen = player.Do(() => player.World.Visuals.MainCamera!.ToScreen(position));
        return new Vector2(seen.X, seen.Y);
    }
}

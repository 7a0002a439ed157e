using State = DefProto.Billiards.Types.State;

namespace Client.Tests.MiniGames;

public sealed class BilliardTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_take_turns_see_the_same_table_and_somebody_wins()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Billiard, anna, ben);
        park.RunUntil(() => Game(anna).CurrentRoundState is { State: State.Sstarting } && Game(ben).CurrentRoundState is not null);
        var (first, second) = Cue(anna).isServer ? (anna, ben) : (ben, anna);
        Assert.False(Cue(second).isServer);
        Assert.Equal(Places(first), Places(second));

        Pull(second, 1);
        Assert.Equal(State.Sstarting, Game(first).CurrentRoundState!.State);
        Pull(first, 1);
        park.RunUntil(() => Game(second).CurrentRoundState!.State == State.Sshotting);
        RunOn(() => Game(second).CurrentRoundId == 2);
        park.Run(1);
        Assert.Equal(Places(first), Places(second));
        Assert.NotEqual(Cue(first).isServer, Cue(second).isServer);
    }

    private static SubGameBilliard Game(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>()!);

    private static CueControllerTarnby Cue(ParkPlayer player) => player.Do(() => BilliardGameManager.Instance.cueController!);

    private static string Places(ParkPlayer player) => player.Do(() => string.Join(" ", BilliardGameManager.Instance.balls.Select(ball =>
        ball.ballActive ? $"{ball.Transform.Position.X:F2},{ball.Transform.Position.Y:F2}" : "-")));

    /// <summary>A shot may take its time.</summary>
    private void RunOn(Func<bool> condition)
    {
        for (var i = 0; i < 90 && !condition(); i++) park.Run(0.5);
        Assert.True(condition());
    }

    /// <summary>Draws the power bar down by a share of its length and lets go.</summary>
    private void Pull(ParkPlayer player, float share)
    {
        var bar = player.World.FindFirst<ShotPowerScript>()!;
        var (top, bottom) = (bar.rest.Transform.Position, bar.posEnd.Transform.Position);
        Point(player, top, true);
        park.Run(0.3);
        Point(player, Vector3.Lerp(top, bottom, share), true);
        park.Run(0.2);
        player.World.Input.Frame.LeftButton = false;
        park.Run(0.2);
    }

    private static void Point(ParkPlayer player, Vector3 place, bool down) => player.Do(() =>
    {
        var seen = player.World.Visuals.Main!.ToScreen(place);
        player.World.Input.Frame.Pointer = new System.Numerics.Vector2(seen.X, seen.Y);
        player.World.Input.Frame.LeftButton = down;
    });
}

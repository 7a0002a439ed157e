namespace Client;

/// <summary>The balls that both sides still have to pot, the own ones at the left.</summary>
public sealed class PotedBallsGUIController : Component
{
    private const int Black = 8;

    /// <summary>By number, from 1 on.</summary>
    public Image[] balls = [];
    public SceneObject left;
    public SceneObject right;
    public ChangeBallsMessageText ballsTypeMessage;

    /// <summary>The black ball, once it is the last one of a side.</summary>
    public SceneObject selfBlack8Ball;
    public SceneObject otherBlack8Ball;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    public static PotedBallsGUIController? Find(World world) => world.FindFirst<PotedBallsGUIController>();

    /// <summary>Shows who plays what, as soon as it is settled.</summary>
    public void showPotedBalls(bool ownSolid)
    {
        var isSpectator = SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsSpectator: true };
        ballsTypeMessage.Object.IsActive = !isSpectator;
        if (!isSpectator)
        {
            ballsTypeMessage.changeSprite(ownSolid);
            ballsTypeMessage.Get<Animator>()?.Play("BallsMessageAnimation");
        }
        for (var ball = 1; ball < BallTable.Count; ball++)
        {
            if (ball == Black) continue;
            var icon = balls[ball - 1].Object;
            icon.SetParent(ball < Black == ownSolid ? left : right);
            // Those that fell before it was settled who plays what never had an icon to shrink.
            icon.IsActive = Table.balls.Length == 0 || Table.balls[ball].ballActive;
        }
        left.IsActive = right.IsActive = true;
        Refresh();
    }

    internal void OnPoted(int ball)
    {
        if (left.IsActive && ball != Black) balls[ball - 1].Get<Animator>()?.Play("PotedBallsGUIAnimation");
        Refresh();
    }

    /// <summary>The icon has shrunk away; those behind it close up.</summary>
    public void Refresh()
    {
        for (var ball = 1; ball < BallTable.Count && Table.balls.Length > 0; ball++)
            if (ball != Black && Table.balls[ball].ballActive) balls[ball - 1].Object.IsActive = true;
        selfBlack8Ball.IsActive = Table.IsCleared(own: true);
        otherBlack8Ball.IsActive = Table.IsCleared(own: false);
    }

    protected override void OnStart() =>
        left.IsActive = right.IsActive = ballsTypeMessage.Object.IsActive = selfBlack8Ball.IsActive = otherBlack8Ball.IsActive = false;
}

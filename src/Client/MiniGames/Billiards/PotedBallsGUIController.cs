namespace Client;

/// <summary>Shows the balls that each billiards team still has to pot. The player's own team is on the left.</summary>
public sealed class PotedBallsGUIController : Component
{
    private const int Black = 8;

    /// <summary>The icons of the balls, in the order of their numbers. The white ball has none.</summary>
    public Image[] balls = [];
    public SceneObject left;
    public SceneObject right;
    public ChangeBallsMessageText ballsTypeMessage;

    /// <summary>Shown when the player's team only has to pot the black ball.</summary>
    public SceneObject selfBlack8Ball;
    public SceneObject otherBlack8Ball;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    public static PotedBallsGUIController? Find(World world) => world.FindFirst<PotedBallsGUIController>();

    /// <summary>Shows which team plays the solid balls and which the striped ones.</summary>
    public void showPotedBalls(bool playsSolids)
    {
        var isSpectator = SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { IsSpectator: true };
        ballsTypeMessage.Object.IsActive = !isSpectator;
        if (!isSpectator)
        {
            ballsTypeMessage.changeSprite(playsSolids);
            ballsTypeMessage.Get<Animator>()?.Play("BallsMessageAnimation");
        }
        for (var ball = 1; ball < BallTable.Count; ball++)
        {
            if (ball == Black) continue;
            var icon = balls[ball - 1].Object;
            icon.SetParent(ball < Black == playsSolids ? left : right);
            // Hide the icons of balls that were potted before the teams were assigned solid or striped balls.
            icon.IsActive = Table.balls.Length == 0 || Table.balls[ball].ballActive;
        }
        left.IsActive = right.IsActive = true;
        UpdateIcons();
    }

    internal void OnBallPotted(int ballNumber)
    {
        if (left.IsActive && ballNumber != Black) balls[ballNumber - 1].Get<Animator>()?.Play("PotedBallsGUIAnimation");
        UpdateIcons();
    }

    /// <summary>Shows an icon for each ball on the table. Teams that have potted all their balls get the icon of the black one.</summary>
    public void UpdateIcons()
    {
        for (var ball = 1; ball < BallTable.Count && Table.balls.Length > 0; ball++)
            if (ball != Black && Table.balls[ball].ballActive) balls[ball - 1].Object.IsActive = true;
        selfBlack8Ball.IsActive = Table.HasPottedAllBalls(ownTeam: true);
        otherBlack8Ball.IsActive = Table.HasPottedAllBalls(ownTeam: false);
    }

    protected override void OnStart() =>
        left.IsActive = right.IsActive = ballsTypeMessage.Object.IsActive = selfBlack8Ball.IsActive = otherBlack8Ball.IsActive = false;
}

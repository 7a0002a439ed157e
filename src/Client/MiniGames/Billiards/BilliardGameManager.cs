namespace Client;

/// <summary>Keeps the components of a billiards match, and what has happened during the current shot.</summary>
public sealed class BilliardGameManager : Singleton<BilliardGameManager>, IOnClear
{
    public CueControllerTarnby? cueController;
    public GameControllerTarnby? gameControllerScript;

    /// <summary>The balls, in the order of their numbers. Number 0 is the white ball.</summary>
    public LockZPosition[] balls = [];

    /// <summary>Marks the white ball while the player may move it.</summary>
    public SceneObject? ballHand;

    public MovingPlatforms? movingPlatforms;

    /// <summary>Whether the countdown for the current turn is paused.</summary>
    public bool stopTimer = true;

    /// <summary>Time limit for each turn, in real seconds.</summary>
    public float playerTime = 60;

    /// <summary>The scene time, in seconds, at which the latest potted ball starts to roll into the tray.</summary>
    public double messageTime;

    /// <summary>Whether the solid and striped balls have been assigned to the teams.</summary>
    public bool playersHaveTypes;

    /// <summary>Whether the player's team has the solid balls. For spectators, whether the left team has them.</summary>
    public bool ownSolids;

    // The events of the current shot. They are judged when all balls have stopped.
    public bool firstBallTouched;
    public int ballTouchedBand;
    public bool validPot;
    public bool noTypesPotedSolid;
    public bool noTypesPotedStriped;
    public bool wasFault;
    public string faultMessage = "";
    public bool iWon;
    public bool iLost;

    /// <summary>Whether the first shot of the match has been played.</summary>
    public bool ballsStriked;

    public bool hasCueInHand;

    /// <summary>
    /// Numbers of the balls that have hit a cushion. The first shot of a match must pot a ball, or drive at least four to the cushions.
    /// </summary>
    public HashSet<int> ballTouchBeforeStrike { get; } = [];

    public int solidPoted => Count(1);

    public int stripedPoted => Count(9);

    public LockZPosition? whiteBall => balls.FirstOrDefault();

    /// <summary>Returns whether a team has potted all its balls, and now has to pot the black one.</summary>
    public bool HasPottedAllBalls(bool ownTeam) => playersHaveTypes && (ownSolids == ownTeam ? solidPoted : stripedPoted) == 7;

    /// <summary>Returns whether the rules allow a team to aim at a ball now.</summary>
    public bool IsLegalTarget(int ballNumber, bool ownTeam)
    {
        if (!playersHaveTypes) return ballNumber != 8;
        if (ballNumber == 8) return HasPottedAllBalls(ownTeam);
        return ballNumber < 8 == (ownSolids == ownTeam) && !HasPottedAllBalls(ownTeam);
    }

    public void OnClear() { }

    // Count potted balls instead of keeping a score, so that clients with the same ball positions always agree.
    private int Count(int firstBallNumber) => balls.Skip(firstBallNumber).Take(7).Count(ball => !ball.ballActive);
}

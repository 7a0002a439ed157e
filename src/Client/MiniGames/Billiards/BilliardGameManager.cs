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

    /// <summary>When the latest potted ball starts to roll into the tray for potted balls, in seconds of scene time.</summary>
    public double messageTime;

    /// <summary>Whether it's decided which team plays the solid balls and which the striped ones.</summary>
    public bool playersHaveTypes;

    /// <summary>Whether the player's team plays the solid balls. For spectators, whether the left team does.</summary>
    public bool ownSolids;

    // What has happened during the current shot. The rules judge these facts when all balls have stopped.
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
    /// Numbers of the balls that have hit a cushion. Unless the first shot of a match pots a ball, at least four balls must hit one.
    /// </summary>
    public HashSet<int> ballTouchBeforeStrike { get; } = [];

    public int solidPoted => Count(1);

    public int stripedPoted => Count(9);

    public LockZPosition? whiteBall => balls.FirstOrDefault();

    /// <summary>Returns whether a team has potted all its balls, and now has to pot the black one.</summary>
    public bool HasPottedAllBalls(bool ownTeam) => playersHaveTypes && (ownSolids == ownTeam ? solidPoted : stripedPoted) == 7;

    /// <summary>Returns whether the rules allow a team to aim for a ball now.</summary>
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

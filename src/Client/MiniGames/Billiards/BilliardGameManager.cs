namespace Client;

/// <summary>What the components of a billiards table know in common: each other, and how the shot goes.</summary>
public sealed class BilliardGameManager : Singleton<BilliardGameManager>, IOnClear
{
    public CueControllerTarnby? cueController;
    public GameControllerTarnby? gameControllerScript;

    /// <summary>By number; 0 is the white one.</summary>
    public LockZPosition[] balls = [];

    /// <summary>Shows that the white ball may be moved.</summary>
    public SceneObject? ballHand;

    public MovingPlatforms? movingPlatforms;

    /// <summary>The clock of the turn stands still.</summary>
    public bool stopTimer = true;

    /// <summary>How long a turn lasts, in real seconds.</summary>
    public float playerTime = 60;

    /// <summary>When a potted ball was last sent to the tray.</summary>
    public double messageTime;

    /// <summary>It is settled who plays which balls.</summary>
    public bool playersHaveTypes;

    /// <summary>The own team plays the solids; for who watches, the left one.</summary>
    public bool ownSolids;

    // How the present shot goes.
    public bool firstBallTouched;
    public int ballTouchedBand;
    public bool validPot;
    public bool noTypesPotedSolid;
    public bool noTypesPotedStriped;
    public bool wasFault;
    public string faultMessage = "";
    public bool iWon;
    public bool iLost;

    /// <summary>The break has been played.</summary>
    public bool ballsStriked;

    public bool hasCueInHand;

    /// <summary>The balls that have met a cushion in the break.</summary>
    public HashSet<int> ballTouchBeforeStrike { get; } = [];

    public int solidPoted => Count(1);

    public int stripedPoted => Count(9);

    public LockZPosition? whiteBall => balls.FirstOrDefault();

    /// <summary>The balls of the own side, or of the other one, are all down: the black one is next.</summary>
    public bool IsCleared(bool own) => playersHaveTypes && (ownSolids == own ? solidPoted : stripedPoted) == 7;

    /// <summary>Whether one side may play at a ball now.</summary>
    public bool IsTarget(int ball, bool own)
    {
        if (!playersHaveTypes) return ball != 8;
        if (ball == 8) return IsCleared(own);
        return ball < 8 == (ownSolids == own) && !IsCleared(own);
    }

    public void OnClear() { }

    // Counted from the balls themselves, so that all clients agree once they have the same picture.
    private int Count(int first) => balls.Skip(first).Take(7).Count(ball => !ball.ballActive);
}

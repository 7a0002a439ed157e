namespace Client;

/// <summary>Stairs to the next level of the bridge race. A team builds them brick by brick.</summary>
public sealed class BridgeRaceBridge : AdvanceComponent
{
    private const float StepSize = 0.19f;
    private const float MaxBuildDistance = 0.8f;

    public long bridgeId;
    public int levelID;
    public int MaxBrickCount = 100;
    public SceneObject nodeBricksContainer;

    /// <summary>A barrier for the local player. It stands where their team's bricks end, or at the foot of another team's bridge.</summary>
    public SceneObject nodeBlockSelf;

    /// <summary>A transparent brick that shows where the next brick will be laid.</summary>
    public SceneObject nodeBlockAll;

    /// <summary>Racers must be close to this object to lay the next brick.</summary>
    public SceneObject nodeFront;

    /// <summary>Keeps racers on the upper level from walking down an unfinished bridge.</summary>
    public SceneObject? nodeGate;

    /// <summary>An arrow above the next step to build, or at the foot of a finished bridge.</summary>
    public SceneObject? nodeGuide;

    private readonly List<BridgeRaceBrick> brickList = [];

    /// <summary>The team that owns the bridge, or 0 if no team does.</summary>
    [NotASetting]
    public int teamID { get; private set; }

    private static SubGameBridgeRace? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    private Vector3 Top => Step(brickList.Count);

    public int GetBrickCount() => brickList.Count;

    public bool IsFinished() => brickList.Count >= MaxBrickCount;

    public bool CanGetOn(BridgeRacePlayer player) => teamID == 0 || teamID == player.GetTeamID();

    public bool CanPutBrick(BridgeRacePlayer player) =>
        CanGetOn(player) && !IsFinished() && Vector3.Distance(player.Transform.Position, nodeFront.Transform.Position) < MaxBuildDistance;

    public void UpdateData(DefProto.BridgeRace.Types.Bridge data)
    {
        SetTeamID(data.TeamId);
        MaxBrickCount = data.NeedBricks;
        levelID = data.LevelId;
        SetBrickCount(data.CurBricks);
    }

    /// <summary>Gives the bridge to a team, and changes the colour of its bricks.</summary>
    public void SetTeamID(int team)
    {
        var brickCount = brickList.Count;
        var hasNewOwner = teamID > 0 && team != teamID;
        if (hasNewOwner) RemoveBricksDownTo(0);
        teamID = team;
        if (hasNewOwner) SetBrickCount(brickCount);
    }

    public void SetBrickCount(int count)
    {
        count = Math.Max(count, 0);
        RemoveBricksDownTo(count);
        while (brickList.Count < count && AddBrick(false)) { }
        UpdateBlockNodeState();
    }

    /// <summary>Adds a brick to the top of the bridge. Returns false if the brick's model can't be loaded.</summary>
    public bool AddBrick(bool updateBarriers) => BridgeRaceBrick.CreateBrick(teamID) is { } brick && AddBrick(brick, updateBarriers);

    public bool AddBrick(BridgeRaceBrick brick, bool updateBarriers)
    {
        if (teamID == 0) teamID = brick.teamID;
        if (teamID != brick.teamID) return false;
        brick.AttachTo(nodeBricksContainer, BridgeRaceBrick.BrickState.BRIDGE, Top);
        brickList.Add(brick);
        if (updateBarriers) UpdateBlockNodeState();
        return true;
    }

    public void UpdateBlockNodeState()
    {
        var isOwn = teamID == Game?.GetSelfTeamID();
        nodeBlockSelf.IsActive = Game?.IsSpectator() != true && !(isOwn && IsFinished());
        nodeBlockSelf.Transform.LocalPosition = isOwn ? Top : default;
        nodeBlockAll.IsActive = !IsFinished();
        nodeBlockAll.Transform.LocalPosition = Top;
        nodeFront.Transform.LocalPosition = Step(Math.Max(brickList.Count - 1, 0));
        nodeGate?.IsActive = !IsFinished();
    }

    public void SetGuideArrowVisible(bool isVisible)
    {
        nodeGuide?.IsActive = isVisible;
        nodeGuide?.Transform.LocalPosition = IsFinished() ? default : Top;
    }

    private static Vector3 Step(int stepNumber) => new(0, StepSize * stepNumber, StepSize * stepNumber);

    private void RemoveBricksDownTo(int remainingCount)
    {
        for (var i = brickList.Count - 1; i >= remainingCount; i--)
        {
            Util.DestroySceneObject(brickList[i]);
            brickList.RemoveAt(i);
        }
    }
}

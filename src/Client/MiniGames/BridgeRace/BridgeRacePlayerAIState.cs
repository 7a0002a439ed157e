namespace Client;

/// <summary>What a resident is doing in the bridge race, such as collecting bricks or building a bridge.</summary>
public abstract class BridgeRacePlayerAIState(BridgeRaceOtherPlayer player)
{
    /// <summary>Number of the highest level, where the finish is.</summary>
    protected const int MaxLevelID = 3;

    /// <summary>If a resident has more bricks than this, they go to a bridge and lay them.</summary>
    protected const int BrickTakeCount = 30;

    protected BridgeRaceOtherPlayer player { get; } = player;

    protected SubGameBridgeRace? subGame { get; } = SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    /// <summary>The bridge on which the resident is standing, or null if they aren't on a bridge of their own team.</summary>
    private protected BridgeRaceBridge? CurrentTeamBridge =>
        player.GetCurBridge() is { } bridge && bridge.teamID == player.GetTeamID() ? bridge : null;

    public virtual void OnEnter() { }

    public virtual void Update() { }
}

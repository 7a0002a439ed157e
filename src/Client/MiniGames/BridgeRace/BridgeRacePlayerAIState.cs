namespace Client;

/// <summary>What a bot is about.</summary>
public abstract class BridgeRacePlayerAIState(BridgeRaceOtherPlayer player)
{
    /// <summary>The level with the end.</summary>
    protected const int MaxLevelID = 3;

    /// <summary>With more bricks than this a bot goes to lay them.</summary>
    protected const int BrickTakeCount = 30;

    protected BridgeRaceOtherPlayer player { get; } = player;

    protected SubGameBridgeRace? subGame { get; } = SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    /// <summary>The bridge that the bot stands on, if it is its team's.</summary>
    private protected BridgeRaceBridge? OwnBridge =>
        player.GetCurBridge() is { } bridge && bridge.teamID == player.GetTeamID() ? bridge : null;

    public virtual void OnEnter() { }

    public virtual void Update() { }
}

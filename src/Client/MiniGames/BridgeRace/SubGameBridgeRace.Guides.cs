namespace Client;

/// <summary>Shows the player the way up in the bridge race, and explains why they can't use a bridge.</summary>
public sealed partial class SubGameBridgeRace
{
    private const float BridgeFootDistance = 1.6f;
    private const double ExplanationInterval = 2.5;

    private double lastExplanationTime;

    /// <summary>Shows the player why they can't go on.</summary>
    internal void ShowExplanation(string reason)
    {
        lastExplanationTime = World.Current.Time.RealNow;
        Util.ShowFlyText(reason);
    }

    /// <summary>Shows arrows at the bridges that the player can build or cross now.</summary>
    private void UpdateGuideArrows(BridgeRaceSelfPlayer ownRacer)
    {
        var (level, teamBridge, canLay) = (GetPlayerLevelID(ownRacer), GetPlayerLevelTeamBridge(ownRacer), ownRacer.GetBrickCount() > 0);
        foreach (var bridge in allBridges)
        {
            var isUsable = teamBridge is null ? canLay && bridge.teamID == 0 : teamBridge == bridge && (canLay || teamBridge.IsFinished());
            bridge.SetGuideArrowVisible(GameActing && bridge.levelID == level && isUsable);
        }
    }

    /// <summary>Tells a player who keeps running against a barrier why they can't pass.</summary>
    private void ExplainBarrierIfBlocked(BridgeRaceSelfPlayer ownRacer)
    {
        if (!GameActing || !ownRacer.IsBlocked || World.Current.Time.RealNow - lastExplanationTime < ExplanationInterval) return;
        var (level, teamBridge, position) = (GetPlayerLevelID(ownRacer), GetPlayerLevelTeamBridge(ownRacer), ownRacer.Transform.Position);
        var touchedBridge = ownRacer.GetCurBridge()
            ?? allBridges.Find(
                bridge => bridge.levelID == level && Vector3.Distance(bridge.Transform.Position, position) < BridgeFootDistance);
        var reason = touchedBridge is null ? null
            : !touchedBridge.CanGetOn(ownRacer) ? "该楼梯已被其他队伍占领"
            : teamBridge is not null && teamBridge != touchedBridge ? "您的队伍已经占领其他楼梯"
            : ownRacer.GetBrickCount() == 0 ? "收集砖块前往终点"
            : null;
        if (reason is not null) ShowExplanation(reason);
    }
}

namespace Client;

/// <summary>Shows the player the way up in the bridge race, and explains why they can't use a bridge.</summary>
public sealed partial class SubGameBridgeRace
{
    private const float FootReach = 1.6f;
    private const double TimeToRead = 2.5;

    private double explained;

    /// <summary>Shows the player why they can't go on. The time is stored, so that the message isn't repeated too soon.</summary>
    internal void Explain(string why)
    {
        explained = World.Current.Time.RealNow;
        Util.ShowFlyText(why);
    }

    /// <summary>
    /// Shows arrows at the bridges that the player can use now. Without bricks, this is only a finished bridge of their own team.
    /// </summary>
    private void ShowWay(BridgeRaceSelfPlayer self)
    {
        var (level, own, canLay) = (GetPlayerLevelID(self), GetPlayerLevelTeamBridge(self), self.GetBrickCount() > 0);
        foreach (var bridge in allBridges)
        {
            var leadsOn = own is null ? canLay && bridge.teamID == 0 : own == bridge && (canLay || own.IsFinished());
            bridge.ShowGuide(GameActing && bridge.levelID == level && leadsOn);
        }
    }

    /// <summary>If a barrier blocks the player, tells them why. The message is repeated while they keep pushing.</summary>
    private void ExplainBarrier(BridgeRaceSelfPlayer self)
    {
        if (!GameActing || !self.IsHeldUp || World.Current.Time.RealNow - explained < TimeToRead) return;
        var (level, own, place) = (GetPlayerLevelID(self), GetPlayerLevelTeamBridge(self), self.Transform.Position);
        var met = self.GetCurBridge()
            ?? allBridges.Find(bridge => bridge.levelID == level && Vector3.Distance(bridge.Transform.Position, place) < FootReach);
        var why = met is null ? null
            : !met.CanGetOn(self) ? "该楼梯已被其他队伍占领"
            : own is not null && own != met ? "您的队伍已经占领其他楼梯"
            : self.GetBrickCount() == 0 ? "收集砖块前往终点"
            : null;
        if (why is not null) Explain(why);
    }
}

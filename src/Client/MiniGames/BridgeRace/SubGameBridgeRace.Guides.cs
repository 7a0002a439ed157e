namespace Client;

/// <summary>Where the player's way up is, and why it isn't where they push.</summary>
public sealed partial class SubGameBridgeRace
{
    private const float FootReach = 1.6f;
    private const double TimeToRead = 2.5;

    private double explained;

    /// <summary>Tells the player why a way is closed. Whoever goes on pushing reads it again only after a while.</summary>
    internal void Explain(string why)
    {
        explained = World.Current.Time.RealNow;
        Util.ShowFlyText(why);
    }

    /// <summary>
    /// Arrows stand at the stairs that the player can go on with: those of the team, whoever has finished them, or free ones. Who has no
    /// bricks to lay has to find some first.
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

    /// <summary>Whoever pushes against a barrier reads why, as long as they push.</summary>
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

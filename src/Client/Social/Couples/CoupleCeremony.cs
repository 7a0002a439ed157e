namespace Client;

/// <summary>
/// The ceremony in which two players who have become a couple stand in front of the wishing tree. Partners who aren't in the scene are left
/// out.
/// </summary>
public sealed class CoupleCeremony
{
    private const float Aside = 0.7f;
    private const float Ahead = 1.5f;

    /// <summary>Anyone closer to the middle of the ceremony than this, in units, would stand in the couple's way.</summary>
    private const float Width = Aside + StandingPlaces.ElbowRoom;

    private readonly List<Player> pair = [];
    private readonly Vector3 tree;
    private readonly InteractiveTip? tip;

    public CoupleCeremony(Vector3 tree, InteractiveTip? tip, Player? player1, Player? player2)
    {
        (this.tree, this.tip) = (tree, tip);
        Middle = tree - new Vector3(0, 0, Ahead);
        Enter(player1, Aside);
        Enter(player2, -Aside);
        if (IsOwn) Limit(true);
    }

    /// <summary>The point on the ground between the two partners.</summary>
    public Vector3 Middle { get; }

    public bool HasEnded { get; private set; }

    /// <summary>Whether the local player is one of the two partners.</summary>
    public bool IsOwn => pair.Exists(one => one.isSelf);

    public bool IsOf(Player player) => pair.Contains(player);

    public void End()
    {
        if (HasEnded) return;
        HasEnded = true;
        foreach (var player in pair)
        {
            if (!player.IsAlive()) continue;
            var place = player.playerData.position;
            player.ForceSetPosition(player.FindStandingPlace(place));
            if (player is SelfPlayer self)
            {
                // During the ceremony, the camera faced the couple. Turn it to the tree, because the trunk may be in front of it now.
                CameraController.Instance?.TurnSlowly(tree - place);
            }
            player.ContinueSyncWithService(this);
            player.IsInCpFlow = false;
            player.TurnToPartner(0);
        }
        if (IsOwn) Limit(false);
    }

    private void Enter(Player? player, float aside)
    {
        if (player is null) return;
        player.IsInCpFlow = true;
        pair.Add(player);
        // Report a position at the side to the server. Other players may see another couple's ceremony, and this player would stand in the
        // middle of it.
        if (player is SelfPlayer self && Vector3.Distance(self.Transform.Position, Middle) < Width)
            self.SitAt(Middle, self.FindStandingPlace(Middle + new Vector3(MathF.CopySign(Width, aside), 0, 0)));
        player.ForceSetPosition(Middle + new Vector3(aside, 0, 0));
        player.ForceSetRotation(180);
        player.TurnToPartner(aside);
        player.PauseSyncWithService(this);
    }

    /// <summary>Marks the local player as busy during their ceremony, so that they stay in place and get no invitations.</summary>
    private void Limit(bool on)
    {
        if (tip.IsAlive()) tip.Ban(on);
        if (on) GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        else GameManager.Instance.EndTask(this);
    }
}

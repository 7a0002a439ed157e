namespace Client;

/// <summary>
/// Two who have just become a couple stand before the wishing tree for a while. Whoever is missing in the scene is missing
/// here too. A ceremony puts back its own two and nobody else, once, however it ends.
/// </summary>
public sealed class CoupleCeremony
{
    private const float Aside = 0.7f;
    private const float Ahead = 1.5f;

    /// <summary>So far from the middle nobody stands in one of the two.</summary>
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

    /// <summary>Between the two, on the ground.</summary>
    public Vector3 Middle { get; }

    public bool HasEnded { get; private set; }

    /// <summary>The player is one of the two.</summary>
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
                // The camera has looked from the other side: now the trunk may stand before it.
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
        // Whoever sees another couple there sees nobody between the two.
        if (player is SelfPlayer self && Vector3.Distance(self.Transform.Position, Middle) < Width)
            self.SitAt(Middle, self.FindStandingPlace(Middle + new Vector3(MathF.CopySign(Width, aside), 0, 0)));
        player.ForceSetPosition(Middle + new Vector3(aside, 0, 0));
        player.ForceSetRotation(180);
        player.TurnToPartner(aside);
        player.PauseSyncWithService(this);
    }

    /// <summary>Nothing calls the player away meanwhile.</summary>
    private void Limit(bool on)
    {
        if (tip.IsAlive()) tip.Ban(on);
        if (on) GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        else GameManager.Instance.EndTask(this);
    }
}

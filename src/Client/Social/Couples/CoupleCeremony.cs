namespace Client;

/// <summary>The ceremony in front of the wishing tree in which two players become a couple.</summary>
public sealed class CoupleCeremony
{
    private const float PartnerOffset = 0.7f;
    private const float TreeDistance = 1.5f;

    /// <summary>The distance from the centre of the ceremony at which there is room for someone else, in units.</summary>
    private const float ClearDistance = PartnerOffset + StandingPlaces.ElbowRoom;

    private readonly List<Player> pair = [];
    private readonly Vector3 tree;
    private readonly InteractiveTip? tip;

    public CoupleCeremony(Vector3 tree, InteractiveTip? tip, Player? player1, Player? player2)
    {
        (this.tree, this.tip) = (tree, tip);
        Middle = tree - new Vector3(0, 0, TreeDistance);
        PlacePartner(player1, PartnerOffset);
        PlacePartner(player2, -PartnerOffset);
        if (IsOwn) SetPlayerBusy(true);
    }

    /// <summary>The point on the ground between the two partners.</summary>
    public Vector3 Middle { get; }

    public bool HasEnded { get; private set; }

    /// <summary>Whether the local player is one of the two partners.</summary>
    public bool IsOwn => pair.Exists(one => one.isSelf);

    public bool Includes(Player player) => pair.Contains(player);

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
                // Turn the camera towards the tree. Otherwise, the trunk might be between the camera and the player.
                CameraController.Instance?.TurnSlowly(tree - place);
            }
            player.ContinueSyncWithService(this);
            player.IsInCpFlow = false;
            player.SetLaughDirection(0);
        }
        if (IsOwn) SetPlayerBusy(false);
    }

    private void PlacePartner(Player? player, float offsetFromMiddle)
    {
        if (player is null) return;
        player.IsInCpFlow = true;
        pair.Add(player);
        // Report a position beside the ceremony, because another couple may be having their ceremony in the same place.
        if (player is SelfPlayer self && Vector3.Distance(self.Transform.Position, Middle) < ClearDistance)
            self.ReportSeatedPosition(
                Middle, self.FindStandingPlace(Middle + new Vector3(MathF.CopySign(ClearDistance, offsetFromMiddle), 0, 0)));
        player.ForceSetPosition(Middle + new Vector3(offsetFromMiddle, 0, 0));
        player.ForceSetRotation(180);
        player.SetLaughDirection(offsetFromMiddle);
        player.PauseSyncWithService(this);
    }

    /// <summary>Marks the local player as busy during their ceremony, so that they stay in place and get no invitations.</summary>
    private void SetPlayerBusy(bool isBusy)
    {
        if (tip.IsAlive()) tip.Ban(isBusy);
        if (isBusy) GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        else GameManager.Instance.EndTask(this);
    }
}

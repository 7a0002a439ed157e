namespace Client;

/// <summary>
/// Two who have just become a couple stand before the wishing tree for a while. Whoever is missing in the scene is missing
/// here too. A ceremony puts back its own two and nobody else, once, however it ends.
/// </summary>
public sealed class CoupleCeremony
{
    private const float Aside = 0.7f;
    private const float Ahead = 1.5f;

    private readonly List<(Player Player, Vector3 Place)> pair = [];
    private readonly Vector3 tree;
    private readonly InteractiveTip? tip;
    private bool hasEnded;

    public CoupleCeremony(Vector3 tree, InteractiveTip? tip, Player? player1, Player? player2)
    {
        (this.tree, this.tip) = (tree, tip);
        Enter(player1, tree + new Vector3(Aside, 0, -Ahead));
        Enter(player2, tree + new Vector3(-Aside, 0, -Ahead));
        if (IsOwn) Limit(true);
    }

    /// <summary>The player is one of the two.</summary>
    public bool IsOwn => pair.Exists(one => one.Player.isSelf);

    public bool IsOf(Player player) => pair.Exists(one => one.Player == player);

    public void End()
    {
        if (hasEnded) return;
        hasEnded = true;
        foreach (var (player, place) in pair)
        {
            if (!player.IsAlive()) continue;
            player.ForceSetPosition(player.FindRoom(place));
            if (player is SelfPlayer self)
            {
                // The camera has looked from the other side: now the trunk may stand before it.
                CameraController.Instance?.TurnSlowly(tree - place);
            }
            player.ContinueSyncWithService(this);
            player.IsInCpFlow = false;
        }
        if (IsOwn) Limit(false);
    }

    private void Enter(Player? player, Vector3 place)
    {
        if (player is null) return;
        player.IsInCpFlow = true;
        pair.Add((player, player.Transform.Position));
        player.ForceSetPosition(place);
        player.ForceSetRotation(180);
        player.PauseSyncWithService(this);
    }

    /// <summary>Nothing calls the player away meanwhile.</summary>
    private void Limit(bool on)
    {
        if (tip.IsAlive()) tip.Ban(on);
        if (on) GameManager.Instance.BeginTask(this, Controls.Moving);
        else GameManager.Instance.EndTask(this);
    }
}

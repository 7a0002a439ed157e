namespace Client;

/// <summary>A platform that only runners of its own colour may touch; some are deadly for all.</summary>
public sealed class ChunkColor : ChunkSwitch
{
    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "color");
        if (IsNamed("die")) PlayerDie(player, "color");
    }
}

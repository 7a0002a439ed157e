namespace Client;

/// <summary>A platform that kills players who run in the other colour. Some of these platforms kill everyone.</summary>
public sealed class ChunkColor : ChunkSwitch
{
    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillByColor(player, "color");
        if (IsNamed("die")) PlayerDie(player, "color");
    }
}

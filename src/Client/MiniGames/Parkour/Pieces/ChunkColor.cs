namespace Client;

/// <summary>A red or blue platform that kills players of the other colour. Some of these platforms kill everyone.</summary>
public sealed class ChunkColor : ChunkSwitch
{
    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        KillIfWrongColor(player, "color");
        if (ObjectNameContains("die")) PlayerDie(player, "color");
    }
}

/*
 * Kills any player who enters its trigger, after the usual step-on handling, and starts its
 * turning animation at the shared server-time position once the scene is entered.
 */
namespace Client;

/// <summary>A rotating arm that kills every player it touches.</summary>
public sealed class ChunkDevice_RollerKiller : ChunkSwitch
{
    private const string Turning = "Revolve360";

    public Animator animator;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        PlayerDie(player, "chunk");
    }

    protected override void OnStart()
    {
        base.OnStart();
        RunWhenInScene(() => PlaySynchronized(animator, Turning));
    }
}

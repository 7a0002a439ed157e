namespace Server;

/// <summary>
/// Who wants to leave what they do with others. Each <see cref="Ride"/> says what may end before, such as a game or the way home; after a
/// short time they are out, whatever the others say, do or don't do.
/// </summary>
public sealed class WaysOut(ParkServer server) : Feature(server)
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(25);

    private readonly Dictionary<Player, ServerClock.Timer> leaving = [];

    internal bool IsLeaving(Player player) => leaving.ContainsKey(player);

    /// <summary>Somebody wants to go. To say it again changes nothing.</summary>
    /// <returns>Whether it is news.</returns>
    internal bool Begin(Player player, Ride ride)
    {
        if (IsLeaving(player)) return false;
        leaving[player] = Server.Clock.After(Patience, () => LetGo(player, ride));
        return true;
    }

    /// <summary>They are out, or would rather stay.</summary>
    internal void End(Player player)
    {
        if (leaving.Remove(player, out var timer)) timer.Stop();
    }

    /// <summary>Whoever stays reads why it is over.</summary>
    private void LetGo(Player player, Ride ride)
    {
        foreach (var mate in ride.MatesOf(player).Where(mate => mate != player)) Notices.Mention(mate, $"{player.Name}想先走了");
        ride.Leave(player.Scene!, player);
    }
}

using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Who hosts. With others around it is the player who opened the park; where they are not, or forget it, a resident does, so that
/// there is always a contest to take part in. Whoever would rather play leaves it to a resident, and who wants to can do it themselves.
/// </summary>
public sealed partial class Contests
{
    /// <summary>A player who hosts and begins nothing for so long lets the others wait.</summary>
    private static readonly TimeSpan MostIdle = TimeSpan.FromMinutes(1.5);

    private Player? host;
    private long opener;

    /// <summary>Who is to host by the players' own wish: one of them, or 0 for a resident.</summary>
    private long? preferred;

    internal bool IsHost(Player player) => host is not null && host.Uid == player.Uid;

    public override void OnLogin(Player player)
    {
        if (opener == 0) opener = player.Uid;
    }

    /// <summary>Who goes while teams form leaves the place to others; a game that has begun waits for them.</summary>
    public override void OnLogout(Player player)
    {
        visits.Remove(player);
        if (phase is not (Phase.Ready or Phase.Start) || FindTeam(player) is not var (team, _)) return;
        Remove(team, player.Uid);
        PushTeams([team]);
    }

    /// <summary>A resident hosts from now on, until a player wants to.</summary>
    private void HandOn()
    {
        preferred = 0;
        ChooseHost();
        Say("那接下来我来主持，你们一起玩吧！");
    }

    private void ChooseHost()
    {
        var isPlayed = phase is not (Phase.End or Phase.Ready);
        var hasResigned = preferred == 0 && host is not Resident && !isPlayed;
        if (host is not null && phase != Phase.End && IsHere(host.Uid) && !hasResigned) return;
        var campers = Server.Get<Campers>().All;
        var resident = campers.FirstOrDefault(camper => FindTeam(camper) is null) ?? campers.FirstOrDefault();
        var players = visits.Keys;
        // Whoever plays goes on playing, and whoever has chosen a team stays in it: a resident leads instead.
        var next = isPlayed || preferred == 0 ? resident
            : players.FirstOrDefault(player => player.Uid == preferred)
                ?? (players.Count > 1 ? players.FirstOrDefault(player => player.Uid == opener && FindTeam(player) is null) : null);
        next ??= resident ?? players.FirstOrDefault();
        if (next == host) return;
        // Who led until now has as long to join a team as the others had.
        if (host is not null && visits.TryGetValue(host, out var visit)) visit.FreeSince = Server.Clock.Now;
        host = next;
        sentOff.Clear();
        if (!isPlayed)
        {
            DropAbsent();
            MakeRoom();
        }
        foreach (var scene in Server.Get<Scenes>().All.Where(IsPlace))
        {
            scene.Info.HostPlayerUid = host?.Uid ?? 0;
            scene.HasSinging = false;
        }
        foreach (var player in Visitors) player.Push("room.host.update", new SCUpdateHostedPlayer { HostPlayerId = host?.Uid ?? 0 });
        // Whoever is still in a team after a round has not asked for another one; only a host who resigns wants to play it.
        if (phase == Phase.Ready && result is not null && !hasResigned) End();
    }
}

using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Who hosts: a resident, so that there is always a contest to take part in, until a player asks to. Who has asked hosts for as long
/// as they are there, unless they would rather play, or forget it.
/// </summary>
public sealed partial class Contests
{
    /// <summary>A player who hosts and begins nothing for so long lets the others wait.</summary>
    private static readonly TimeSpan MostIdle = TimeSpan.FromMinutes(1.5);

    /// <summary>A player may lead so long what never begins, or stand on the stage, while another one wants to host.</summary>
    private static readonly TimeSpan Turn = TimeSpan.FromMinutes(5);

    /// <summary>Who has hosted twice in a short time leaves it to others: while somebody begins nothing, nobody plays.</summary>
    private readonly RateLimit<long> terms;
    private Player? host;
    private DateTimeOffset hostSince;

    /// <summary>How long players have hosted since the last contest, away from the stage.</summary>
    private TimeSpan idled;

    /// <summary>Until then a resident leads the next contest, whoever wants to host.</summary>
    private DateTimeOffset owedUntil;

    /// <summary>The visit of whoever wants to host after the player who does.</summary>
    private Visit? successor;

    /// <summary>The visit during which a player has asked to host; none when a resident is to.</summary>
    private Visit? volunteered;

    private bool IsOwed => Server.Clock.Now < owedUntil;

    private Player? Volunteer => visits.FirstOrDefault(entry => entry.Value == volunteered).Key;

    internal bool IsHost(Player player) => host is not null && host.Uid == player.Uid;

    public override void OnLogout(Player player) => visits.Remove(player);

    /// <summary>Whoever waits for it hosts from now on, or else a resident, until a player wants to.</summary>
    private void HandOn()
    {
        volunteered = null;
        ChooseHost();
        if (Volunteer is not { } next) Say("那接下来我来主持，你们一起玩吧！");
        else if (IsOwed) Say($"先跟我玩一场，下一场换{next.Name}来主持！");
    }

    /// <summary>They and others talk, perhaps about what to play.</summary>
    private bool IsInTalk(Player player)
    {
        var talkers = visits.Keys
            .Where(visitor => Server.Clock.Now - visits[visitor].LastWord < MostIdle || Server.Get<VoiceRooms>().HasOpenMic(visitor))
            .ToList();
        return talkers.Count > 1 && talkers.Contains(player);
    }

    /// <summary>Nobody hosts for good who begins nothing, nor do several in turn.</summary>
    private void TakeTurns()
    {
        if (host is null or Resident || phase is not (Phase.End or Phase.Ready)) return;
        if (!IsAtStage) idled += StepTime;
        if (idled >= Turn) (idled, owedUntil) = (default, Server.Clock.Now + Turn);
        var isAwaited = successor is not null && visits.ContainsValue(successor) && Server.Clock.Now - hostSince >= Turn;
        if (isAwaited || IsOwed) HandOn();
    }

    private void ChooseHost()
    {
        if (Volunteer is null) (volunteered, successor) = (successor, null);
        var isPlayed = phase is not (Phase.End or Phase.Ready);
        var isHere = host is not null && IsHere(host.Uid);
        // A punishment waits for its host's word, which won't come any more.
        var hasResigned = isHere && host is not Resident && host != Volunteer && (!isPlayed || phase == Phase.Show);
        if (isHere && phase != Phase.End && !hasResigned) return;
        var campers = Server.Get<WoodsResidents>().All;
        // Whoever plays goes on playing: a resident leads instead.
        var chosen = (isPlayed || IsOwed ? null : Volunteer)
            ?? campers.FirstOrDefault(camper => FindTeam(camper) is null)
            ?? campers.FirstOrDefault();
        if (chosen == host) return;
        // Who led until now has as long to join a team as the others had.
        if (host is not null && visits.TryGetValue(host, out var visit)) visit.FreeSince = Server.Clock.Now;
        (host, hostSince) = (chosen, Server.Clock.Now);
        sentOff.Clear();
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

using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Decides who hosts the contests in the woods. A resident does, unless a player has asked to host.</summary>
public sealed partial class Contests
{
    /// <summary>How long a player may host without opening a contest or talking to others before someone else takes over.</summary>
    private static readonly TimeSpan MaxIdleTime = TimeSpan.FromMinutes(1.5);

    /// <summary>How long a player may host without starting a game while another player wants to host.</summary>
    private static readonly TimeSpan MaxHostingTime = TimeSpan.FromMinutes(5);

    /// <summary>
    /// Limits how often a player can become the host, because no game is played while players only take turns at hosting.
    /// </summary>
    private readonly RateLimit<long> hostingLimit;
    private Player? host;
    private DateTimeOffset hostSince;

    /// <summary>Total time for which players have hosted since the last game. Time at the stage doesn't count.</summary>
    private TimeSpan timeWithoutGame;

    /// <summary>Until this time, a resident hosts even if players want to, so that a game is played at last.</summary>
    private DateTimeOffset residentHostsUntil;

    /// <summary>The visit of the player who hosts next. A visit is a player's stay in the woods.</summary>
    private Visit? nextHostVisit;

    /// <summary>
    /// The visit of the player who has asked to host, or null if a resident hosts. When the visit ends, so does the request.
    /// </summary>
    private Visit? volunteerVisit;

    private bool MustResidentHost => Server.Clock.Now < residentHostsUntil;

    private Player? Volunteer => visits.FirstOrDefault(entry => entry.Value == volunteerVisit).Key;

    internal bool IsHost(Player player) => host is not null && host.Uid == player.Uid;

    public override void OnLogout(Player player) => visits.Remove(player);

    /// <summary>Lets the next player in line host, or a resident if no player is waiting.</summary>
    private void PassOnHosting()
    {
        volunteerVisit = null;
        ChooseHost();
        if (Volunteer is not { } next) SayAsHost("那接下来我来主持，你们一起玩吧！");
        else if (MustResidentHost) SayAsHost($"先跟我玩一场，下一场换{next.Name}来主持！");
    }

    /// <summary>Returns whether a player is talking with other players. They may be deciding what to play.</summary>
    private bool IsTalkingToOthers(Player player)
    {
        var talkers = visits.Keys
            .Where(visitor => Server.Clock.Now - visits[visitor].LastMessageTime < MaxIdleTime
                || Server.Get<VoiceRooms>().HasOpenMic(visitor))
            .ToList();
        return talkers.Count > 1 && talkers.Contains(player);
    }

    /// <summary>Replaces a host who doesn't start a game. If several players in a row start none, a resident hosts the next one.</summary>
    private void ReplaceIdleHost()
    {
        if (host is null or Resident || phase is not (Phase.End or Phase.Ready)) return;
        if (!IsAtStage) timeWithoutGame += StepTime;
        if (timeWithoutGame >= MaxHostingTime) (timeWithoutGame, residentHostsUntil) = (default, Server.Clock.Now + MaxHostingTime);
        var isAwaited = nextHostVisit is not null && visits.ContainsValue(nextHostVisit) && Server.Clock.Now - hostSince >= MaxHostingTime;
        if (isAwaited || MustResidentHost) PassOnHosting();
    }

    private void ChooseHost()
    {
        if (Volunteer is null) (volunteerVisit, nextHostVisit) = (nextHostVisit, null);
        var isPlayed = phase is not (Phase.End or Phase.Ready);
        var isHere = host is not null && IsHere(host.Uid);
        // A host who resigns during the losers' punishment must be replaced at once, because the punishment waits for the host to end it.
        var hasResigned = isHere && host is not Resident && host != Volunteer && (!isPlayed || phase == Phase.Show);
        if (isHere && phase != Phase.End && !hasResigned) return;
        var residents = Server.Get<WoodsResidents>().Present;
        // Players in a game go on playing, so only a resident can take over as host.
        var chosen = (isPlayed || MustResidentHost ? null : Volunteer)
            ?? residents.FirstOrDefault(resident => FindTeam(resident) is null)
            ?? residents.FirstOrDefault();
        if (chosen == host) return;
        // Give the previous host as much time to join a team as the others had.
        if (host is not null && visits.TryGetValue(host, out var visit)) visit.FreeSince = Server.Clock.Now;
        (host, hostSince) = (chosen, Server.Clock.Now);
        residentsSentOff.Clear();
        foreach (var scene in Server.Get<Scenes>().All.Where(IsContestScene))
        {
            scene.Info.HostPlayerUid = host?.Uid ?? 0;
            scene.HasSinging = false;
        }
        foreach (var player in Visitors) player.Push("room.host.update", new SCUpdateHostedPlayer { HostPlayerId = host?.Uid ?? 0 });
        // The teams are left over from the last game, so close the contest. If the host has resigned, keep the teams, because the host may
        // want to play.
        if (phase == Phase.Ready && result is not null && !hasResigned) CloseContest();
    }
}

using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Decides who hosts the contests in the woods. A resident does, unless a player has asked to host.</summary>
public sealed partial class Contests
{
    /// <summary>How long a player may host without opening a contest or talking to others.</summary>
    private static readonly TimeSpan MaxIdleTime = TimeSpan.FromMinutes(1.5);

    /// <summary>How long a player may host if another player wants to host, or if no game is started.</summary>
    private static readonly TimeSpan MaxHostingTime = TimeSpan.FromMinutes(5);

    /// <summary>How long players need to move to the stage or back.</summary>
    private static readonly TimeSpan MoveTime = TimeSpan.FromSeconds(5);

    /// <summary>
    /// Limits how often each player can become the host, so that players don't keep replacing each other without playing.
    /// </summary>
    private readonly RateLimit<long> hostingLimit;
    private Player? host;
    private DateTimeOffset hostSince;

    /// <summary>Limits how often the others are told the same about a player.</summary>
    private readonly RateLimit<string> nameNoticeLimit;

    /// <summary>Total time for which players have hosted since the last game. Time at the stage doesn't count.</summary>
    private TimeSpan timeWithoutGame;

    /// <summary>
    /// How long the host has been away from the others, less the time for which they have been back since. Otherwise, guests could keep the
    /// role by coming back for a moment again and again.
    /// </summary>
    private TimeSpan hostAbsence;

    /// <summary>Until this time, only residents can host, because players have hosted for too long without starting a game.</summary>
    private DateTimeOffset residentHostsUntil;

    /// <summary>Identifies the player who is waiting to host after another player, or null.</summary>
    private Visit? nextHostVisit;

    /// <summary>Identifies the player who has asked to host, or null. The request ends when they leave.</summary>
    private Visit? volunteerVisit;

    private bool IsHostAbsent => hostAbsence > MaxAbsence;

    private bool MustResidentHost => Server.Clock.Now < residentHostsUntil;

    private Player? Volunteer => visits.FirstOrDefault(entry => entry.Value == volunteerVisit).Key;

    internal bool IsHost(Player player) => host is not null && host.Uid == player.Uid;

    public override void OnLogout(Player player) => visits.Remove(player);

    /// <summary>Returns whether a player is the host and can decide something for everyone. The others are told who hosts.</summary>
    internal bool TryActAsHost(Player player)
    {
        if (!IsHost(player)) return false;
        NamePlayerToOthers(player, $"现在由{player.Name}主持");
        return true;
    }

    /// <summary>Tells the others who has decided something for them, because they can't see it.</summary>
    private void NamePlayerToOthers(Player player, string text)
    {
        if (player is Resident || !nameNoticeLimit.TryUse(text)) return;
        // Wait until everyone has arrived where the host may be taking them.
        Server.Clock.RunAfter(MoveTime, () =>
        {
            foreach (var other in Visitors.Where(other => other != player)) Notices.ShowToast(other, text);
        });
    }

    /// <summary>Lets the next player in line host, or a resident if no player is waiting.</summary>
    private void SwitchToNextHost()
    {
        volunteerVisit = null;
        ReplaceHostIfNeeded();
        if (Volunteer is not { } next) SayAsHost("那接下来我来主持，你们一起玩吧！");
        else if (MustResidentHost) SayAsHost($"先跟我玩一场，下一场换{next.Name}来主持！");
    }

    /// <summary>
    /// Returns whether a player is talking with others. A host who does so doesn't count as idle, because they may be choosing a contest.
    /// </summary>
    private bool IsTalkingToOthers(Player player)
    {
        var talkers = visits.Keys
            .Where(visitor => Server.Clock.Now - visits[visitor].LastMessageTime < MaxIdleTime
                || Server.Get<VoiceRooms>().HasOpenMic(visitor))
            .ToList();
        return talkers.Count > 1 && talkers.Contains(player);
    }

    /// <summary>Replaces a player who is away, or has hosted for too long without a game or while another player wants to host.</summary>
    private void LimitHostingTime()
    {
        if (host is null or Resident) return;
        hostAbsence = !IsWithOthers(host) ? hostAbsence + StepTime : hostAbsence > StepTime ? hostAbsence - StepTime : default;
        var mustStop = IsHostAbsent;
        if (phase is Phase.End or Phase.Ready)
        {
            if (!IsAtStage) timeWithoutGame += StepTime;
            if (timeWithoutGame >= MaxHostingTime) (timeWithoutGame, residentHostsUntil) = (default, Server.Clock.Now + MaxHostingTime);
            var isAwaited = nextHostVisit is not null && visits.ContainsValue(nextHostVisit);
            mustStop |= MustResidentHost || (isAwaited && Server.Clock.Now - hostSince >= MaxHostingTime);
        }
        if (mustStop) SwitchToNextHost();
    }

    private void ReplaceHostIfNeeded()
    {
        if (Volunteer is null) (volunteerVisit, nextHostVisit) = (nextHostVisit, null);
        var isPlayed = phase is not (Phase.End or Phase.Ready);
        var isHere = host is not null && IsInContestArea(host.Uid);
        // Immediately replace a host who resigns during the losers' punishment, so that the new host can end the punishment.
        var hasResigned = isHere && host is not Resident && host != Volunteer && (!isPlayed || phase == Phase.Show || IsHostAbsent);
        if (isHere && phase != Phase.End && !hasResigned) return;
        var residents = Server.Get<WoodsResidents>().Present;
        // During a game, only a resident can take over as host, because the players are playing.
        var chosen = (isPlayed || MustResidentHost ? null : Volunteer)
            ?? residents.FirstOrDefault(resident => FindTeam(resident) is null)
            ?? residents.FirstOrDefault();
        if (chosen == host) return;
        // The previous host can play now, so give them time to join a team.
        if (host is not null && visits.TryGetValue(host, out var visit)) visit.FreeSince = Server.Clock.Now;
        (host, hostSince, hostAbsence) = (chosen, Server.Clock.Now, default);
        residentsSentOff.Clear();
        foreach (var scene in Server.Get<Scenes>().All.Where(IsContestScene))
        {
            scene.Info.HostPlayerUid = host?.Uid ?? 0;
            scene.HasSinging = false;
        }
        foreach (var player in Visitors) player.Push("room.host.update", new SCUpdateHostedPlayer { HostPlayerId = host?.Uid ?? 0 });
        // Close the contest if the host leaves between two games, but not if they only resign.
        if (phase == Phase.Ready && result is not null && !hasResigned) CloseContest();
    }
}

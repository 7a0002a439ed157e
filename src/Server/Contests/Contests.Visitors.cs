using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Keeps track of the players in the woods and at the stage, so that contests wait until they are ready.</summary>
public sealed partial class Contests
{
    /// <summary>How long a player may be away before their visit ends. Moving between the woods and the stage takes a moment.</summary>
    private static readonly TimeSpan MaxAbsence = TimeSpan.FromSeconds(10);

    /// <summary>How long a contest waits for players who have just arrived or are busy.</summary>
    private static readonly TimeSpan MaxWaitTime = TimeSpan.FromMinutes(1.5);

    /// <summary>
    /// Distance from the square up to which players can walk. Only during a game, they are taken to other parts of the woods.
    /// </summary>
    private const float WoodsRadius = 160;

    private readonly Dictionary<Player, Visit> visits = [];

    /// <summary>Since when at least one player has been in a team for the next game. It's the current time if there is none.</summary>
    private DateTimeOffset firstJoinTime;

    /// <summary>The players in the woods and at the stage.</summary>
    private IEnumerable<Player> Visitors => Server.Players.Where(player => IsContestScene(player.Scene));

    /// <summary>Whether everyone is at the stage, because it is open and no game is being played.</summary>
    private bool IsAtStage => phase is Phase.End or Phase.Ready && (willStageOpen ?? Server.Get<Stages>().IsOpen);

    private bool IsInContestArea(long uid) =>
        visits.Keys.Any(player => player.Uid == uid) || IsContestScene(Server.Get<Residents>().Find(uid)?.Scene);

    /// <summary>Returns whether a player has been free for the given time since the current phase began.</summary>
    private bool HasBeenFreeFor(Player player, TimeSpan duration) =>
        visits.TryGetValue(player, out var visit)
            && Server.Clock.Now - (visit.FreeSince > phaseStart ? visit.FreeSince : phaseStart) > duration;

    /// <summary>Returns whether a player is where everyone should be now: at the stage or in the woods.</summary>
    internal bool IsWithOthers(Player player) => IsVisibleIn(IsAtStage ? "stage" : "main", player);

    /// <summary>
    /// Returns whether a player is in a scene where others can see them. There can be several scenes of the same type. A player who is
    /// alone in one where no contests take place can't be seen.
    /// </summary>
    private bool IsVisibleIn(string sceneType, Player player) => player.Scene is { } scene && scene.Type == sceneType
        && (sceneType != "main"
            || phase is not (Phase.End or Phase.Ready)
            || Vector3.Distance(player.Position, Woods.Square) < WoodsRadius)
        && (scene.HumanPlayerCount > 1 || scene == FindOrOpenScene(sceneType));

    /// <summary>
    /// Returns whether everyone has been free for the time they need. Players who are at the closed stage, or in the woods while the stage
    /// is open, don't count, because the others can't see whom they are waiting for.
    /// </summary>
    private bool IsEveryoneFree(Func<Player, TimeSpan> getNeededTime)
    {
        var present = Visitors.Where(IsWithOthers).ToList();
        return present.Count > 0 && present.TrueForAll(player => HasBeenFreeFor(player, getNeededTime(player)));
    }

    /// <summary>Returns whether the contest has waited long enough for all players.</summary>
    private bool HasWaitedLongEnough(Func<Player, TimeSpan> getNeededTime) =>
        IsEveryoneFree(getNeededTime)
        || Server.Clock.Now - firstJoinTime > (Visitors.Any(IsSinging) ? MaxHostingTime : MaxWaitTime);

    /// <summary>Returns whether a player is busy, so that a contest should wait for them.</summary>
    private bool IsBusy(Player player) =>
        // All players are about to move to the stage or back.
        willStageOpen is not null
            // The host is looking after the open stage.
            || (player == host && IsAtStage)
            // Singers may finish their song.
            || IsSinging(player)
            // The host is speaking to everyone.
            || Server.Get<Broadcasts>().IsBroadcasting(player);

    private void StartOrContinueVisit(Player player)
    {
        if (player is Resident) return;
        // A player who moves between the woods and the stage continues the same visit.
        if (!visits.TryGetValue(player, out var visit)) visits[player] = visit = new Visit { FreeSince = Server.Clock.Now };
        visit.LastSeen = Server.Clock.Now;
    }

    private void UpdateVisits()
    {
        var now = Server.Clock.Now;
        foreach (var player in Visitors)
        {
            if (!visits.ContainsKey(player)) StartOrContinueVisit(player);
            visits[player].LastSeen = now;
            if (IsBusy(player)) visits[player].FreeSince = now;
        }
        foreach (var (player, visit) in visits.ToArray())
            if (now - visit.LastSeen > MaxAbsence) visits.Remove(player);
        if (phase != Phase.Ready || !visits.Keys.Any(player => FindTeam(player) is not null)) firstJoinTime = now;
    }

    private sealed class Visit
    {
        public DateTimeOffset LastSeen { get; set; }

        public DateTimeOffset LastMessageTime { get; set; }

        /// <summary>When the player arrived, or was last busy with something else.</summary>
        public DateTimeOffset FreeSince { get; set; }

        /// <summary>The team to which the player was invited last.</summary>
        public ContestTeam? InvitedTeam { get; set; }

        /// <summary>Uids of the players who have invited this player into their teams.</summary>
        public HashSet<long> InviterUids { get; } = [];
    }
}

using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// The players who are there, and who of them still needs time. A contest goes on when nobody does, or they have had more than enough:
/// whatever else somebody has to do first belongs into <see cref="IsBusy"/>.
/// </summary>
public sealed partial class Contests
{
    /// <summary>Changing from one place to the other takes a moment.</summary>
    private static readonly TimeSpan MostAway = TimeSpan.FromSeconds(10);

    /// <summary>So long anybody waits for whoever comes in anew or is taken by something else.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromMinutes(1.5);

    private readonly Dictionary<Player, Visit> visits = [];

    /// <summary>Since when players have been in the teams that form; wherever they are led meanwhile.</summary>
    private DateTimeOffset joined;

    /// <summary>The players in the woods and at the stage.</summary>
    private IEnumerable<Player> Visitors => Server.Players.Where(player => IsPlace(player.Scene));

    /// <summary>The stage is where everybody is now: it is open, and nothing is played.</summary>
    private bool IsAtStage => phase is Phase.End or Phase.Ready && (stageNext ?? Server.Get<Stages>().IsOpen);

    private bool IsHere(long uid) => visits.Keys.Any(player => player.Uid == uid) || IsPlace(Server.Get<Residents>().Find(uid)?.Scene);

    /// <summary>Somebody has had so long to read, to choose and to join, since the phase began and since they were free to.</summary>
    private bool HasHad(Player player, TimeSpan time) =>
        visits.TryGetValue(player, out var visit) && Server.Clock.Now - (visit.FreeSince > since ? visit.FreeSince : since) > time;

    /// <summary>All who are there have, or one in a team has waited long enough for the others. Who sings may finish the song.</summary>
    private bool HaveHad(Func<Player, TimeSpan> time) => Visitors.All(player => HasHad(player, time(player)))
        || Server.Clock.Now - joined > (Visitors.Any(IsSinging) ? Turn : LongestWait);

    /// <summary>Somebody does something else, and their time begins only after it.</summary>
    private bool IsBusy(Player player) =>
        // All are about to go to the stage, or back.
        stageNext is not null
            // Whoever holds the stage open has something going on.
            || (player == host && IsAtStage)
            // Nobody is called away in the middle of their song; in the dark nobody sings.
            || IsSinging(player)
            // Whoever speaks to everybody has not forgotten them.
            || Server.Get<Broadcasts>().IsSpeaking(player);

    private void Arrive(Player player)
    {
        if (player is Resident) return;
        // From the woods to the stage it is one visit.
        if (!visits.TryGetValue(player, out var visit)) visits[player] = visit = new Visit();
        visit.LastSeen = visit.FreeSince = Server.Clock.Now;
    }

    private void LookRound()
    {
        var now = Server.Clock.Now;
        foreach (var player in Visitors)
        {
            if (!visits.ContainsKey(player)) Arrive(player);
            visits[player].LastSeen = now;
            if (IsBusy(player)) visits[player].FreeSince = now;
        }
        foreach (var (player, visit) in visits.ToArray())
            if (now - visit.LastSeen > MostAway) visits.Remove(player);
        if (phase != Phase.Ready || !visits.Keys.Any(player => FindTeam(player) is not null)) joined = now;
    }

    private sealed class Visit
    {
        public DateTimeOffset LastSeen { get; set; }

        public DateTimeOffset LastWord { get; set; }

        /// <summary>When they came, or were done with what they did before.</summary>
        public DateTimeOffset FreeSince { get; set; }

        /// <summary>The team into which they were called last.</summary>
        public ContestTeam? Call { get; set; }

        /// <summary>The players who would like them in their own team.</summary>
        public HashSet<long> Callers { get; } = [];
    }
}

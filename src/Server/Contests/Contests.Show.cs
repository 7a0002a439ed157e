using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>After the game the losers go to prison. The others watch and say when they are satisfied; the winners have a hammer.</summary>
public sealed partial class Contests
{
    private const int Hammer = 200001;
    private const int Blows = 4;

    /// <summary>A host may forget that others stand and wait.</summary>
    private static readonly TimeSpan MostShow = TimeSpan.FromMinutes(3);

    /// <summary>So long those who watch laugh about one thing; what comes meanwhile is lost on them.</summary>
    private static readonly TimeSpan LaughTime = TimeSpan.FromSeconds(2);

    private readonly HashSet<long> votes = [];
    private readonly HashSet<long> silenced = [];
    private readonly HashSet<long> hammers = [];
    private int blows;
    private DateTimeOffset laughed;

    private bool IsSatisfied => Voters().IsSubsetOf(votes);

    /// <summary>Somebody has seen enough.</summary>
    [Route("room.show.vote")]
    public Answer<SCShowVote> Vote(Player player, Scene scene, CSShowVote request)
    {
        if (phase != Phase.Show || !Voters().Contains(player.Uid)) return NotNow;
        if (votes.Add(player.Uid)) PushState();
        return new SCShowVote();
    }

    /// <summary>Somebody has said something or shown a feeling. If they are in prison, that satisfies one of those who watch.</summary>
    internal void Amuse(Player player)
    {
        if (visits.TryGetValue(player, out var visit)) visit.LastWord = Server.Clock.Now;
        if (phase != Phase.Show
            || silenced.Contains(player.Uid)
            || FindTeam(player)?.Team.Id != result!.DefeatId
            || Server.Clock.Now - laughed < LaughTime)
            return;
        laughed = Server.Clock.Now;
        var listener = Server.Get<WoodsResidents>().All.FirstOrDefault(
            camper => Voters().Contains(camper.Uid) && !votes.Contains(camper.Uid));
        if (listener is not null) Vote(listener, listener.Scene!, new CSShowVote());
    }

    /// <summary>The host silences somebody, also one who has turned their microphone on again.</summary>
    [Route("room.show.forbidden")]
    public Answer<SCForbiddenPlayer> Forbid(Player player, Scene scene, CSForbiddenPlayer request)
    {
        if (!IsHost(player)) return NotTheHost;
        if (phase != Phase.Show) return NotNow;
        if (silenced.Add(request.PlayerId) && Server.Find(request.PlayerId) is { } other) Notices.ShowToast(other, "主持人请你先安静一会儿");
        PushState();
        return new SCForbiddenPlayer();
    }

    /// <summary>Whether somebody may use a hammer for nothing now; each winner may once.</summary>
    internal bool TakeHammer(Player player, int id)
    {
        if (phase != Phase.Show || id != Hammer || FindTeam(player)?.Team.Id != result!.WinnerId || !hammers.Add(player.Uid)) return false;
        player.Push("room.game.update_push", Describe(player));
        return true;
    }

    private GameShowData DescribeShow(Player player)
    {
        var voters = Voters();
        return new()
        {
            ClosePlayer = { silenced },
            Cur = voters.Count(votes.Contains),
            Max = voters.Count,
            Voted = votes.Contains(player.Uid),
            UseFreeProps = hammers.Contains(player.Uid),
        };
    }

    /// <summary>Those who watch. Nobody waits for the vote of somebody who has gone.</summary>
    private HashSet<long> Voters() =>
        [.. Mates().Where(entry => entry.Team.Id != result!.DefeatId && IsHere(entry.Mate.PlayerId)).Select(entry => entry.Mate.PlayerId)];

    private void BeginShow()
    {
        votes.Clear();
        silenced.Clear();
        hammers.Clear();
        blows = 0;
        Enter(Phase.Show);
    }

    private void PlayShow()
    {
        // Players who have lost do something for it.
        var patience = teams[result!.DefeatId].Players.Any(mate => Server.Find(mate.PlayerId) is not null) ? 300 : 90;
        foreach (var (team, mate) in Mates().ToArray())
        {
            if (Server.Get<Residents>().Find(mate.PlayerId) is not { } resident) continue;
            Server.Get<Residents>().Pause(resident);
            if (team.Id == result.DefeatId) Pace(resident);
            else if (Server.Random.Next(patience) == 0) Vote(resident, resident.Scene!, new CSShowVote());
            if (team.Id == result.WinnerId && blows < Blows && Server.Random.Next(60) == 0) Strike(resident);
        }
        var waited = Server.Clock.Now - since;
        if (waited > MostShow || (waited > LongestShow && IsSatisfied)) Reopen();
    }

    private void Pace(Resident resident)
    {
        if (resident is not { Goal: null, Scene: { } scene } || Server.Random.Next(10) > 0) return;
        Server.Get<Residents>().WalkTo(resident, scene.FindStandingPlace(Woods.Around(Server.Random, Woods.Prison, 6), resident), 1.5f);
    }

    /// <summary>A resident who has won uses their hammer on one who has lost.</summary>
    private void Strike(Resident winner)
    {
        var losers = teams[result!.DefeatId].Players.Select(mate => winner.Scene?.Find(mate.PlayerId)).OfType<Player>().ToList();
        if (losers.Count == 0) return;
        blows++;
        Server.Get<Goods>().Use(
            winner, winner.Scene!,
            new CSPropsUse { Id = Hammer, Amount = 1, TargetPlayerId = losers[Server.Random.Next(losers.Count)].Uid });
    }
}

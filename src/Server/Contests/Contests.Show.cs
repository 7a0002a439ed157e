using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Runs the losers' punishment after a game. The losers stay in prison until the other players or the host release them.</summary>
public sealed partial class Contests
{
    private const int HammerId = 200001;
    private const int MaxResidentBlows = 4;

    /// <summary>Longest duration of the losers' punishment, in case the contest host forgets to end it.</summary>
    private static readonly TimeSpan MaxPunishmentTime = TimeSpan.FromMinutes(3);

    /// <summary>How long the losers must wait before they can win another vote for their release.</summary>
    private static readonly TimeSpan LaughTime = TimeSpan.FromSeconds(2);

    private readonly HashSet<long> votes = [];
    private readonly HashSet<long> mutedPlayers = [];
    private readonly HashSet<long> hammerUsers = [];
    private int residentBlows;
    private DateTimeOffset lastLaughTime;

    private bool HaveAllVoted => FindVoterUids().IsSubsetOf(votes);

    /// <summary>Counts a vote to end the losers' punishment.</summary>
    [Route("room.show.vote")]
    public Answer<SCShowVote> VoteForRelease(Player player, Scene scene, CSShowVote request)
    {
        if (phase != Phase.Show || !FindVoterUids().Contains(player.Uid)) return NotNow;
        if (votes.Add(player.Uid)) PushContestState();
        return new SCShowVote();
    }

    /// <summary>Handles a player who says something or shows an emoji. In prison, this wins the losers a vote for their release.</summary>
    internal void OnSpeechOrEmoji(Player player)
    {
        if (visits.TryGetValue(player, out var visit)) visit.LastMessageTime = Server.Clock.Now;
        if (phase != Phase.Show
            || mutedPlayers.Contains(player.Uid)
            || FindTeam(player)?.Team.Id != result!.DefeatId
            || Server.Clock.Now - lastLaughTime < LaughTime)
            return;
        lastLaughTime = Server.Clock.Now;
        var voter = Server.Get<WoodsResidents>().Present.FirstOrDefault(
            resident => FindVoterUids().Contains(resident.Uid) && !votes.Contains(resident.Uid));
        if (voter is not null) VoteForRelease(voter, voter.Scene!, new CSShowVote());
    }

    /// <summary>
    /// Returns whether a player can speak in a voice room. In the one that all teams share, only the host, the winners and the losers can,
    /// because the others have no portrait that shows who is speaking.
    /// </summary>
    internal bool CanSpeak(Player player, string room) => result?.ChannelId != room
        || IsHost(player)
        || (FindTeam(player)?.Team.Id is { } id && (id == result.WinnerId || id == result.DefeatId) && !mutedPlayers.Contains(player.Uid));

    /// <summary>Lets the contest host mute a player during the losers' punishment.</summary>
    [Route("room.show.forbidden")]
    public Answer<SCForbiddenPlayer> MutePlayer(Player player, Scene scene, CSForbiddenPlayer request)
    {
        if (!TryActAsHost(player)) return NotTheHost;
        if (phase != Phase.Show) return NotNow;
        if (mutedPlayers.Add(request.PlayerId) && Server.Find(request.PlayerId) is { } other) Notices.ShowToast(other, "主持人请你先安静一会儿");
        PushContestState();
        return new SCForbiddenPlayer();
    }

    /// <summary>Lets a member of the winning team hit someone with the hammer once for free. Returns whether the use is free.</summary>
    internal bool TryUseFreeHammer(Player player, int propsId)
    {
        if (phase != Phase.Show || propsId != HammerId || FindTeam(player)?.Team.Id != result!.WinnerId || !hammerUsers.Add(player.Uid))
            return false;
        player.Push("room.game.update_push", CreateGameUpdate(player));
        return true;
    }

    private GameShowData CreateShowData(Player player)
    {
        var voters = FindVoterUids();
        return new()
        {
            ClosePlayer = { mutedPlayers },
            Cur = voters.Count(votes.Contains),
            Max = voters.Count,
            Voted = votes.Contains(player.Uid),
            UseFreeProps = hammerUsers.Contains(player.Uid),
        };
    }

    /// <summary>
    /// Returns the uids of everyone who votes on releasing the losers. These are the members of the other teams who haven't left.
    /// </summary>
    private HashSet<long> FindVoterUids() =>
        [.. GetAllMembers().Where(entry => entry.Team.Id != result!.DefeatId && IsInContestArea(entry.Mate.PlayerId))
            .Select(entry => entry.Mate.PlayerId)];

    private void BeginPunishment()
    {
        votes.Clear();
        mutedPlayers.Clear();
        hammerUsers.Clear();
        residentBlows = 0;
        EnterPhase(Phase.Show);
    }

    private void UpdatePunishment()
    {
        // Residents vote after 18 seconds on average, or after a minute if there are players in prison.
        var averageVoteSteps = teams[result!.DefeatId].Players.Any(mate => Server.Find(mate.PlayerId) is not null) ? 300 : 90;
        foreach (var (team, mate) in GetAllMembers().ToArray())
        {
            if (Server.Get<Residents>().Find(mate.PlayerId) is not { } resident) continue;
            Server.Get<Residents>().DelayNextDecision(resident);
            if (team.Id == result.DefeatId) WalkAroundPrison(resident);
            else if (Server.Random.Next(averageVoteSteps) == 0) VoteForRelease(resident, resident.Scene!, new CSShowVote());
            if (team.Id == result.WinnerId && residentBlows < MaxResidentBlows && Server.Random.Next(60) == 0) HitLoser(resident);
        }
        var waited = Server.Clock.Now - phaseStart;
        if (waited > MaxPunishmentTime || (waited > UsualPunishmentTime && HaveAllVoted)) EndPunishment();
    }

    private void WalkAroundPrison(Resident resident)
    {
        if (resident is not { Goal: null, Scene: { } scene } || Server.Random.Next(10) > 0) return;
        Server.Get<Residents>()
            .WalkTo(resident, scene.FindStandingPlace(Woods.PickPositionNear(Server.Random, Woods.Prison, 6), resident), 1.5f);
    }

    /// <summary>Makes a resident of the winning team hit one of the losers with the hammer.</summary>
    private void HitLoser(Resident winner)
    {
        var losers = teams[result!.DefeatId].Players.Select(mate => winner.Scene?.Find(mate.PlayerId)).OfType<Player>().ToList();
        if (losers.Count == 0) return;
        residentBlows++;
        Server.Get<Goods>().UseProps(
            winner, winner.Scene!,
            new CSPropsUse { Id = HammerId, Amount = 1, TargetPlayerId = losers[Server.Random.Next(losers.Count)].Uid });
    }
}

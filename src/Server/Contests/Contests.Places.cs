using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Forms the teams of a contest. Residents invite players into the teams of their friends and fill empty seats, but players may choose
/// another team.
/// </summary>
public sealed partial class Contests
{
    private const int DefaultTeamSize = 4;

    /// <summary>The players in the woods or at the stage who may join a team: all except the host.</summary>
    private IEnumerable<Player> Contestants => Visitors.Where(player => player != host);

    private void FormTeams()
    {
        RemoveAbsentMembers();
        AddTeams();
        InvitePlayersToTeams();
        foreach (var team in teams.Values)
            while (CountSeatsForResidents(team) < 0 && RemoveResident(team)) { }
        if (Server.Random.Next(3) == 0) AddResidentToTeam();
    }

    /// <summary>
    /// Adds teams until there is a seat for every player. The number of teams stays even, because some contests are played by two camps.
    /// </summary>
    private void AddTeams()
    {
        var (added, needed) = (new List<ContestTeam>(), CountNeededTeams(Contestants.Count()));
        while (teams.Count < Math.Max(MinTeams, needed + needed % 2)) added.Add(AddTeam());
        if (added.Count > 0) PushTeams(added, addedIds: added.Select(team => team.Id));
    }

    private static int CountNeededTeams(int players) => (players + MaxTeamSize - 1) / MaxTeamSize;

    /// <summary>Has residents invite players without a team to join their friends.</summary>
    private void InvitePlayersToTeams()
    {
        var playersWithoutTeam = Contestants.Where(player => FindIntendedTeam(player) is null && HasHadTime(player, Patience)).ToList();
        if (playersWithoutTeam.Count == 0) return;
        var relationships = Server.Get<Relationships>();
        foreach (var group in GroupPlayers([.. Contestants]))
        {
            foreach (var player in group.Intersect(playersWithoutTeam))
            {
                var friends = group.FindAll(
                    other => FindIntendedTeam(other) is not null && relationships.GetRelationship(player, other) > Relationship.None);
                var team = teams.Values.Where(team => FindIntendedMembers(team).Count() < MaxTeamSize).MaxBy(team => (
                    FindIntendedMembers(team).Count(friends.Contains), FindIntendedMembers(team).Count(group.Contains),
                    -FindIntendedMembers(team).Count()))!;
                SendResidentInvitation(player, team);
                // The friends' team is full, so invite the friends to the new team, too.
                if (!friends.Exists(friend => FindIntendedTeam(friend) == team))
                    friends.ForEach(friend => SendResidentInvitation(friend, team));
            }
        }
    }

    private void SendResidentInvitation(Player invitee, ContestTeam team)
    {
        var inviter = Server.Get<WoodsResidents>().Present.FirstOrDefault(resident =>
            resident.Scene == invitee.Scene && Server.Get<Invitations>().Ask(resident.Uid, invitee.Uid, typeof(Contests)) is null);
        if (inviter is null) return;
        visits[invitee].InvitedTeam = team;
        invitee.Push("room.team.invite_push", new SCTeamInvite { TeamId = team.Id, SrcPlayerId = inviter.Uid });
    }

    /// <summary>
    /// Divides players into groups that should play in the same team. If there are enough residents to play against, all players may be one
    /// group.
    /// </summary>
    private List<List<Player>> GroupPlayers(List<Player> players)
    {
        var residentCount = Server.Get<WoodsResidents>().Present.Count(resident => resident != host);
        var count = Math.Max(residentCount > players.Count / 2 ? 1 : MinTeams, CountNeededTeams(players.Count));
        var groups = Server.Get<Relationships>().DivideIntoGroups(players, count);
        // The groups may differ in size, because residents fill the teams. So move players who were separated from their closest friend
        // into that friend's group.
        var relationships = players.ToDictionary(player => player, Server.Get<Relationships>().RelationshipsOf);
        List<Player> GroupOf(Player player) => groups.Find(group => group.Contains(player))!;
        bool PrefersGroupOf(Player player, Player friend) => GroupOf(player).Max(relationships[player]) < relationships[player](friend);
        foreach (var player in players)
        {
            if (players.Find(friend => PrefersGroupOf(player, friend) && PrefersGroupOf(friend, player)
                && GroupOf(friend).Count < MaxTeamSize) is not { } friend)
                continue;
            GroupOf(player).Remove(player);
            GroupOf(friend).Add(player);
        }
        return groups;
    }

    /// <summary>
    /// Returns the player's team. If they have none, returns the team to which they are invited, as long as it has a seat for them.
    /// </summary>
    private ContestTeam? FindIntendedTeam(Player player) => FindTeam(player)?.Team
        ?? (visits.GetValueOrDefault(player)?.InvitedTeam is { } team && FindTeam(team.Id) == team && !HasNoSeatForPlayers(team)
            ? team : null);

    private IEnumerable<Player> FindIntendedMembers(ContestTeam team) => Contestants.Where(player => FindIntendedTeam(player) == team);

    private bool HasNoSeatForPlayers(ContestTeam team) => team.Players.Count(mate => Server.Find(mate.PlayerId) is not null) >= MaxTeamSize;

    /// <summary>
    /// Returns how many more residents may join a team. Seats stay free for invited players who are still deciding, and always at least
    /// one.
    /// </summary>
    private int CountSeatsForResidents(ContestTeam team)
    {
        var awaited = FindIntendedMembers(team).Count(
            player => FindTeam(player) is null && phase == Phase.Ready && !HasHadTime(player, ReadingTime));
        return MaxTeamSize - team.Players.Count - Math.Max(1, awaited);
    }

    /// <summary>Removes a resident from a team to free a seat for a player.</summary>
    /// <returns>False if there is no resident in the team.</returns>
    private bool RemoveResident(ContestTeam team)
    {
        if (team.Players.FirstOrDefault(mate => Server.Get<Residents>().Find(mate.PlayerId) is not null) is not { } resident) return false;
        team.Players.Remove(resident);
        PushTeams([team]);
        return true;
    }

    /// <summary>Merges teams that are too small to play into larger ones, as long as two teams remain.</summary>
    private void MergeSmallTeams()
    {
        while (teams.Values.Where(team => team.Players.Count > 0).OrderBy(team => team.Players.Count).ToList()
            is [{ Players.Count: < MinTeamSize } small, _, _, ..] filled)
        {
            var next = filled.Skip(1).FirstOrDefault(team => team.Players.Count + small.Players.Count <= MaxTeamSize);
            if (next is null) return;
            next.Players.Add(small.Players);
            small.Players.Clear();
            PushTeams([small, next]);
        }
    }

    /// <summary>Moves a resident into the team that most needs another member.</summary>
    /// <returns>False if no team needs one, or no resident is available.</returns>
    private bool AddResidentToTeam()
    {
        if (FindResidentForTeam() is not var (mate, team)) return false;
        JoinTeam(mate, mate.Scene!, new CSTeamJoin { Id = team.Id });
        return FindTeam(mate)?.Team == team;
    }

    /// <summary>
    /// Returns the team that most needs another member, with a resident who has no team or can leave a larger one. Returns null if there is
    /// no such pair.
    /// </summary>
    private (Resident Mate, ContestTeam Team)? FindResidentForTeam()
    {
        // Fill up all teams until they are as large as the largest one.
        var most = teams.Values.Select(team => team.Players.Count).Append(Contestants.Any() ? MinTeamSize : DefaultTeamSize).Max();
        var open = teams.Values.Where(team => team.Players.Count < most && CountSeatsForResidents(team) > 0).ToList();
        var team = open.Where(team => team.Players.Count < MinTeamSize).MaxBy(team => team.Players.Count)
            ?? open.MinBy(team => team.Players.Count);
        int GetTeamSize(Resident resident) => FindTeam(resident)?.Team.Players.Count ?? int.MaxValue;
        return Server.Get<WoodsResidents>().Present.Where(resident => resident != host).MaxBy(GetTeamSize) is { } mate
            && GetTeamSize(mate) > team?.Players.Count + 1 ? (mate, team!) : null;
    }
}

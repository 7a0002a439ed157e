using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Forms the teams of a contest. Residents invite players to join their friends, and fill the empty seats.</summary>
public sealed partial class Contests
{
    private const int DefaultTeamSize = 4;

    /// <summary>The players who may join a team. This is everyone in the woods or at the stage, except the host.</summary>
    private IEnumerable<Player> Contestants => Visitors.Where(player => player != host);

    private void FormTeams()
    {
        RemoveAbsentMembers();
        AddTeams();
        InvitePlayersToTeams();
        foreach (var team in teams.Values)
            while (CountSeatsForResidents(team) < 0 && TryRemoveResident(team)) { }
        if (Server.Random.Next(3) == 0) TryAddResidentToTeam();
    }

    /// <summary>
    /// Adds teams until every player can have a seat. The number of teams is even, because some contests divide them into two sides.
    /// </summary>
    private void AddTeams()
    {
        var (added, needed) = (new List<ContestTeam>(), CountNeededTeams(Contestants.Count()));
        while (teams.Count < Math.Max(MinTeams, needed + needed % 2)) added.Add(AddTeam());
        if (added.Count > 0) PushTeams(added, addedIds: added.Select(team => team.Id));
    }

    private static int CountNeededTeams(int playerCount) => (playerCount + MaxTeamSize - 1) / MaxTeamSize;

    /// <summary>Makes residents invite players without a team. If possible, each player is invited to a friend's team.</summary>
    private void InvitePlayersToTeams()
    {
        var scenesWithResidents = Server.Get<WoodsResidents>().Present.Select(resident => resident.Scene).ToHashSet();
        var playersWithoutTeam = Contestants.Where(player => FindJoinedOrInvitedTeam(player) is null && HasBeenFreeFor(player, Patience)
            && scenesWithResidents.Contains(player.Scene)).ToList();
        if (playersWithoutTeam.Count == 0) return;
        var relationships = Server.Get<Relationships>();
        foreach (var group in GroupPlayers([.. Contestants]))
        {
            foreach (var player in group.Intersect(playersWithoutTeam))
            {
                var getRelationship = relationships.GetRelationshipLookup(player);
                var friends = group.FindAll(
                    other => FindJoinedOrInvitedTeam(other) is not null && getRelationship(other) > Relationship.None);
                var members = Contestants.ToLookup(FindJoinedOrInvitedTeam);
                var team = teams.Values.Where(team => members[team].Count() < MaxTeamSize).MaxBy(
                    team => (members[team].Count(friends.Contains), members[team].Count(group.Contains), -members[team].Count()))!;
                InviteThroughResident(player, team);
                // No friend's team had a free seat, so invite the player's friends to this team as well.
                if (!friends.Exists(friend => FindJoinedOrInvitedTeam(friend) == team))
                    friends.ForEach(friend => InviteThroughResident(friend, team));
            }
        }
    }

    private void InviteThroughResident(Player invitee, ContestTeam team)
    {
        var inviter = Server.Get<WoodsResidents>().Present.FirstOrDefault(resident =>
            resident.Scene == invitee.Scene
                && Server.Get<Invitations>().CheckCanInvite(resident.Uid, invitee.Uid, typeof(Contests)) is null);
        if (inviter is null && FindJoinedOrInvitedTeam(invitee) is not null) return;
        // Reserve a seat even if the player has blocked all residents. Otherwise, the players would be grouped again in every step.
        visits[invitee].InvitedTeam = team;
        if (inviter is not null) invitee.Push("room.team.invite_push", new SCTeamInvite { TeamId = team.Id, SrcPlayerId = inviter.Uid });
    }

    /// <summary>
    /// Divides players into groups that should play together. All players can be one group if there are enough residents to play against.
    /// </summary>
    private List<List<Player>> GroupPlayers(List<Player> players)
    {
        var residentCount = Server.Get<WoodsResidents>().Present.Count(resident => resident != host);
        var count = Math.Max(residentCount > players.Count / 2 ? 1 : MinTeams, CountNeededTeams(players.Count));
        var groups = Server.Get<Relationships>().DivideIntoGroups(players, count);
        // Move players to the group of their closest friend. The groups may differ in size, because residents fill the teams.
        var relationships = players.ToDictionary(player => player, Server.Get<Relationships>().GetRelationshipLookup);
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

    /// <summary>Returns the team that a player has joined, or can join by invitation. Returns null if there is none.</summary>
    private ContestTeam? FindJoinedOrInvitedTeam(Player player) => FindTeam(player)?.Team
        ?? (visits.GetValueOrDefault(player)?.InvitedTeam is { } team && FindTeam(team.Id) == team && !IsFullOfHumanPlayers(team)
            ? team : null);

    private IEnumerable<Player> FindMembersAndInvitees(ContestTeam team) =>
        Contestants.Where(player => FindJoinedOrInvitedTeam(player) == team);

    private bool IsFullOfHumanPlayers(ContestTeam team) =>
        team.Players.Count(mate => Server.Find(mate.PlayerId) is not null) >= MaxTeamSize;

    /// <summary>
    /// Returns how many more residents may join a team. If the number is negative, residents must leave to free seats for players.
    /// </summary>
    private int CountSeatsForResidents(ContestTeam team)
    {
        var awaited = FindMembersAndInvitees(team).Count(
            player => FindTeam(player) is null && phase == Phase.Ready && !HasBeenFreeFor(player, ReadingTime));
        return MaxTeamSize - team.Players.Count - Math.Max(1, awaited);
    }

    /// <summary>Removes a resident from a team to free a seat for a player. Returns whether there was a resident in the team.</summary>
    private bool TryRemoveResident(ContestTeam team)
    {
        if (team.Players.FirstOrDefault(mate => Server.Get<Residents>().Find(mate.PlayerId) is not null) is not { } resident) return false;
        team.Players.Remove(resident);
        PushTeams([team]);
        return true;
    }

    /// <summary>Moves the members of teams that are too small into other teams, as long as two teams remain.</summary>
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

    /// <summary>Moves a resident into the team that most needs another member. Returns whether a resident has joined a team.</summary>
    private bool TryAddResidentToTeam()
    {
        if (FindResidentForTeam() is not var (mate, team)) return false;
        JoinTeam(mate, mate.Scene!, new CSTeamJoin { Id = team.Id });
        return FindTeam(mate)?.Team == team;
    }

    /// <summary>
    /// Returns the team that most needs another member, and a resident who can join it. Returns null if there is no such team or resident.
    /// </summary>
    private (Resident Mate, ContestTeam Team)? FindResidentForTeam()
    {
        // Residents fill all teams up to the size of the largest one.
        var largestSize = teams.Values.Select(team => team.Players.Count).Append(Contestants.Any() ? MinTeamSize : DefaultTeamSize).Max();
        var open = teams.Values.Where(team => team.Players.Count < largestSize && CountSeatsForResidents(team) > 0).ToList();
        var team = open.Where(team => team.Players.Count < MinTeamSize).MaxBy(team => team.Players.Count)
            ?? open.MinBy(team => team.Players.Count);
        int GetTeamSize(Resident resident) => FindTeam(resident)?.Team.Players.Count ?? int.MaxValue;
        return Server.Get<WoodsResidents>().Present.Where(resident => resident != host).MaxBy(GetTeamSize) is { } mate
            && GetTeamSize(mate) > team?.Players.Count + 1 ? (mate, team!) : null;
    }
}

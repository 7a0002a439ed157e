using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Who belongs into which team while teams form: players beside those with whom they have come, and residents wherever they are
/// missing. It is worked out from who is there now, whoever hosts; players may always choose otherwise.
/// </summary>
public sealed partial class Contests
{
    private const int UsualMates = 4;

    /// <summary>Those who may play.</summary>
    private IEnumerable<Player> Contestants => Visitors.Where(player => player != host);

    private void FormTeams()
    {
        DropAbsent();
        AddTeams();
        CallGuests();
        foreach (var team in teams.Values)
            while (RoomIn(team) < 0 && MakeRoom(team)) { }
        if (Server.Random.Next(3) == 0) MoveResident();
    }

    /// <summary>There is a place for everybody, and nobody plays in a camp of fewer teams.</summary>
    private void AddTeams()
    {
        var (added, needed) = (new List<ContestTeam>(), TeamsFor(Contestants.Count()));
        while (teams.Count < Math.Max(FewestTeams, needed + needed % 2)) added.Add(AddTeam());
        if (added.Count > 0) PushTeams(added, added: added.Select(team => team.Id));
    }

    private static int TeamsFor(int players) => (players + MostMates - 1) / MostMates;

    /// <summary>Calls everybody who has no place yet to those with whom they have come.</summary>
    private void CallGuests()
    {
        var free = Contestants.Where(player => PlaceOf(player) is null && HasHad(player, Patience)).ToList();
        if (free.Count == 0) return;
        var relationships = Server.Get<Relationships>();
        foreach (var group in Divide([.. Contestants]))
        {
            foreach (var guest in group.Intersect(free))
            {
                var friends = group.FindAll(other => PlaceOf(other) is not null && relationships.Between(guest, other) > Relationship.None);
                var team = teams.Values.Where(team => PlayersOf(team).Count() < MostMates).MaxBy(team => (
                    PlayersOf(team).Count(friends.Contains), PlayersOf(team).Count(group.Contains), -PlayersOf(team).Count()))!;
                Call(guest, team);
                // When there is no room where the friends are, these are asked to come over.
                if (!friends.Exists(friend => PlaceOf(friend) == team)) friends.ForEach(friend => Call(friend, team));
            }
        }
    }

    private void Call(Player guest, ContestTeam team)
    {
        var caller = Server.Get<WoodsResidents>().All.FirstOrDefault(camper =>
            camper.Scene == guest.Scene && Server.Get<Invitations>().Ask(camper.Uid, guest.Uid, typeof(Contests)) is null);
        if (caller is null) return;
        visits[guest].Call = team;
        guest.Push("room.team.invite_push", new SCTeamInvite { TeamId = team.Id, SrcPlayerId = caller.Uid });
    }

    /// <summary>Who plays with whom: all in one team, when they fit in and others are left to play against.</summary>
    private List<List<Player>> Divide(List<Player> players)
    {
        var campers = Server.Get<WoodsResidents>().All.Count(camper => camper != host);
        var count = Math.Max(campers > players.Count / 2 ? 1 : FewestTeams, TeamsFor(players.Count));
        var groups = Server.Get<Relationships>().Divide(players, count);
        // Residents even out the teams: no two who have come together need part for that.
        var relationships = players.ToDictionary(player => player, Server.Get<Relationships>().RelationshipsOf);
        List<Player> GroupOf(Player player) => groups.Find(group => group.Contains(player))!;
        bool Misses(Player player, Player friend) => GroupOf(player).Max(relationships[player]) < relationships[player](friend);
        foreach (var player in players)
        {
            if (players.Find(friend => Misses(player, friend) && Misses(friend, player) && GroupOf(friend).Count < MostMates) is not { } friend)
                continue;
            GroupOf(player).Remove(player);
            GroupOf(friend).Add(player);
        }
        return groups;
    }

    /// <summary>The team that a player is in, or else the one that has called them, as long as it has room for them.</summary>
    private ContestTeam? PlaceOf(Player player) => FindTeam(player)?.Team
        ?? (visits.GetValueOrDefault(player)?.Call is { } team && FindTeam(team.Id) == team && !IsFullOfPlayers(team) ? team : null);

    private IEnumerable<Player> PlayersOf(ContestTeam team) => Contestants.Where(player => PlaceOf(player) == team);

    private bool IsFullOfPlayers(ContestTeam team) => team.Players.Count(mate => Server.Find(mate.PlayerId) is not null) >= MostMates;

    /// <summary>
    /// How many more residents a team takes. They leave a place to everybody who has been called and still thinks about it, and always one
    /// to whoever would rather play there.
    /// </summary>
    private int RoomIn(ContestTeam team)
    {
        var awaited = PlayersOf(team).Count(
            player => FindTeam(player) is null && phase == Phase.Ready && !HasHad(player, ReadingTime));
        return MostMates - team.Players.Count - Math.Max(1, awaited);
    }

    /// <summary>A resident leaves their place to a player.</summary>
    /// <returns>False when there is none in the team.</returns>
    private bool MakeRoom(ContestTeam team)
    {
        if (team.Players.FirstOrDefault(mate => Server.Get<Residents>().Find(mate.PlayerId) is not null) is not { } resident) return false;
        team.Players.Remove(resident);
        PushTeams([team]);
        return true;
    }

    /// <summary>Nobody stands by because too few have come to their team: they join the next larger one, as long as two are left.</summary>
    private void JoinSmallTeams()
    {
        while (teams.Values.Where(team => team.Players.Count > 0).OrderBy(team => team.Players.Count).ToList()
            is [{ Players.Count: < FewestMates } small, _, _, ..] filled)
        {
            var next = filled.Skip(1).FirstOrDefault(team => team.Players.Count + small.Players.Count <= MostMates);
            if (next is null) return;
            next.Players.Add(small.Players);
            small.Players.Clear();
            PushTeams([small, next]);
        }
    }

    /// <summary>Has a resident join the team that needs somebody most.</summary>
    /// <returns>False when nobody is needed, or can be spared.</returns>
    private bool MoveResident()
    {
        if (FindMate() is not var (mate, team)) return false;
        Join(mate, mate.Scene!, new CSTeamJoin { Id = team.Id });
        return FindTeam(mate)?.Team == team;
    }

    /// <summary>The team that needs somebody most, and a resident who has none, or is in one that can spare them.</summary>
    private (Resident Mate, ContestTeam Team)? FindMate()
    {
        // All grow as large as the largest.
        var most = teams.Values.Select(team => team.Players.Count).Append(Contestants.Any() ? FewestMates : UsualMates).Max();
        var open = teams.Values.Where(team => team.Players.Count < most && RoomIn(team) > 0).ToList();
        var team = open.Where(team => team.Players.Count < FewestMates).MaxBy(team => team.Players.Count)
            ?? open.MinBy(team => team.Players.Count);
        int SizeBehind(Resident camper) => FindTeam(camper)?.Team.Players.Count ?? int.MaxValue;
        return Server.Get<WoodsResidents>().All.Where(camper => camper != host).MaxBy(SizeBehind) is { } mate
            && SizeBehind(mate) > team?.Players.Count + 1 ? (mate, team!) : null;
    }
}

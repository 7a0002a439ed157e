using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Lets teams from two lobbies play against each other. During the match, all players belong to the first lobby.</summary>
public sealed partial class Lobby
{
    /// <summary>Uids of the players from the other team's lobby. Unlike player objects, uids stay the same after another login.</summary>
    private readonly HashSet<long> opponentUids = [];
    private Lobby? opponentLobby;

    /// <summary>Whether a second team is playing in this lobby for the current match.</summary>
    internal bool HasOpponents => Mode == ModeType.Mt2V2FreeMatch && Phase is Phase.Gaming or Phase.Settlement;

    /// <summary>Whether the players in this lobby form a single team, which still needs opponents.</summary>
    internal bool IsTeam => Mode == ModeType.Mt2V2FreeMatch && !HasOpponents;

    /// <summary>
    /// Brings in another team that is searching for opponents. If there is none, residents play against this team instead.
    /// </summary>
    internal void BringInOpponents()
    {
        FillSeatsWithResidents();
        var rivals = server.Get<Lobbies>().FindSearchingLobby(Game, except: this);
        rivals?.FillSeatsWithResidents();
        SeatBothTeams(rivals);
    }

    /// <summary>Gives this lobby's team the even seat numbers, and the other team the odd ones.</summary>
    private void SeatBothTeams(Lobby? rivalLobby)
    {
        Phase = Phase.Gaming;
        SeatTeam(seats.Values.ToList(), 0);
        if (rivalLobby is null) return;
        opponentLobby = rivalLobby;
        SeatTeam(rivalLobby.seats.Values.ToList(), 1);
        foreach (var visitor in rivalLobby.members)
        {
            server.Get<VoiceRooms>().RemoveMember(visitor, rivalLobby.VoiceRoom);
            opponentUids.Add(visitor.Uid);
            members.Add(visitor);
        }
        rivalLobby.members.Clear();
        rivalLobby.seats.Clear();
        // Mark the other lobby as playing, so that new players don't join it during the match.
        rivalLobby.Phase = Phase.Gaming;
    }

    /// <summary>Returns the lobby that a player's team came from.</summary>
    internal Lobby GetHomeLobby(Player player) => opponentLobby is not null && opponentUids.Contains(player.Uid) ? opponentLobby : this;

    /// <summary>Sends each team back to its own lobby after a match.</summary>
    private void SeparateTeams()
    {
        if (!HasOpponents) return;
        var all = seats.ToList();
        seats.Clear();
        foreach (var (number, seat) in all) (number % 2 == 0 || opponentLobby is null ? this : opponentLobby).seats[number / 2] = seat;
        if (opponentLobby is not { } other) return;
        opponentLobby = null;
        foreach (var visitor in members.Where(member => opponentUids.Contains(member.Uid)).ToList())
        {
            server.Get<VoiceRooms>().RemoveMember(visitor, VoiceRoom);
            members.Remove(visitor);
            other.members.Add(visitor);
        }
        opponentUids.Clear();
        other.Phase = Phase.Ready;
        other.LastSeatChange = server.Clock.Now;
        other.PushState();
        if (other.members.Count == 0) server.Get<Lobbies>().RemoveLaterIfEmpty(other);
    }

    private void SeatTeam(List<Seat> teamSeats, int firstSeat)
    {
        if (firstSeat == 0) seats.Clear();
        foreach (var (number, seat) in teamSeats.Index()) seats[firstSeat + number * 2] = seat;
    }
}

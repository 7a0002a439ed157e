using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Two lobbies of one team each that play at one table: for the match the second one's people are in the first.</summary>
public sealed partial class Lobby
{
    /// <summary>By uid, as who loses their line comes back to the table.</summary>
    private readonly HashSet<long> visitors = [];
    private Lobby? homeLobby;

    /// <summary>Two teams play from here, though the lobby has seats for one.</summary>
    internal bool HasOpponents => Mode == ModeType.Mt2V2FreeMatch && Phase is Phase.Gaming or Phase.Settlement;

    /// <summary>All seats of the lobby belong to one side.</summary>
    internal bool IsTeam => Mode == ModeType.Mt2V2FreeMatch && !HasOpponents;

    /// <summary>A team that searches meets another one that does, or two residents.</summary>
    internal void JoinOpponents()
    {
        FillSeats();
        var rivals = server.Get<Lobbies>().FindSearching(Game, except: this);
        rivals?.FillSeats();
        Face(rivals);
    }

    /// <summary>Seats the own team at the even places and another lobby's at the odd ones; residents take those that stay empty.</summary>
    private void Face(Lobby? other)
    {
        Phase = Phase.Gaming;
        PlaceTeam(seats.Values.ToList(), 0);
        if (other is null) return;
        homeLobby = other;
        PlaceTeam(other.seats.Values.ToList(), 1);
        foreach (var visitor in other.members)
        {
            server.Get<VoiceRooms>().Remove(visitor, other.VoiceRoom);
            visitors.Add(visitor.Uid);
            members.Add(visitor);
        }
        other.members.Clear();
        other.seats.Clear();
        // Nobody new comes in there meanwhile.
        other.Phase = Phase.Gaming;
    }

    /// <summary>The lobby of the player's own team.</summary>
    internal Lobby HomeLobbyOf(Player player) => homeLobby is not null && visitors.Contains(player.Uid) ? homeLobby : this;

    /// <summary>Each team is in its own lobby again.</summary>
    private void SplitOpponents()
    {
        if (!HasOpponents) return;
        var all = seats.ToList();
        seats.Clear();
        foreach (var (number, seat) in all) (number % 2 == 0 || homeLobby is null ? this : homeLobby).seats[number / 2] = seat;
        if (homeLobby is not { } other) return;
        homeLobby = null;
        foreach (var visitor in members.Where(member => visitors.Contains(member.Uid)).ToList())
        {
            server.Get<VoiceRooms>().Remove(visitor, VoiceRoom);
            members.Remove(visitor);
            other.members.Add(visitor);
        }
        visitors.Clear();
        other.Phase = Phase.Ready;
        other.LastMove = server.Clock.Now;
        other.PushState();
    }

    private void PlaceTeam(List<Seat> team, int first)
    {
        if (first == 0) seats.Clear();
        foreach (var (number, seat) in team.Index()) seats[first + number * 2] = seat;
    }
}

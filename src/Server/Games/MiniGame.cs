using DefProto;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>
/// A kind of mini-game, such as parkour. Its players meet in a <see cref="Lobby"/>, and each game they play is a <see cref="GameRoom"/>.
/// </summary>
public abstract class MiniGame : Feature
{
    protected static readonly Refusal NotNow = new("OBE-121", "that can't be done now");

    private protected MiniGame(ParkServer server, GameType kind, int seats) : base(server)
    {
        Kind = kind;
        Seats = seats;
        server.Get<Lobbies>().AddGame(this);
    }

    public GameType Kind { get; }

    /// <summary>Number of seats in a lobby, unless the lobby's mode changes it.</summary>
    public int Seats { get; }

    /// <summary>The server's name for the kind of scene in which this game is played.</summary>
    internal string SceneType
    {
        get
        {
            var scene = Server.Tables.Get<TableSubGame>()?.Rows.Find(row => row.GameID == (long)Kind)?.SceneID;
            return Server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ID == scene)?.ServerType ?? "";
        }
    }

    /// <summary>Returns how many seats a lobby has in its current mode.</summary>
    public int GetSeatCount(Lobby lobby) => lobby.Mode == ModeType.Mt2V2 || lobby.HasOpponents ? Seats * 2 : Seats;

    /// <summary>Returns the team to which a seat belongs. In games without teams, each seat is a team of its own.</summary>
    internal virtual int GetTeamOfSeat(int seat) => seat;

    /// <summary>Returns the numbers of a lobby's seats in the order in which they are given to players.</summary>
    internal virtual IEnumerable<int> GetSeatOrder(Lobby lobby) => Enumerable.Range(0, GetSeatCount(lobby));

    /// <summary>Returns whether the game can be played in a certain mode, such as two against two. Most games have no modes.</summary>
    public virtual bool HasMode(ModeType mode) => false;

    /// <summary>Adds the game's own data to a lobby's description for clients, such as the next level.</summary>
    public virtual void AddDetails(Lobby lobby, HouseGame game) { }

    /// <summary>Whether a lobby always needs opponents from outside before it can start, as in ranked matches.</summary>
    internal virtual bool AlwaysNeedsOpponents => false;

    /// <summary>Whether players without a seat can watch a round.</summary>
    internal virtual bool CanBeWatched => true;

    /// <summary>
    /// Whether the game is played in pairs, as in ranked matches. Players who sit down alone get a resident as their teammate.
    /// </summary>
    internal virtual bool IsPlayedInPairs => false;

    /// <summary>Returns whether a player who comes alone may join the players in a lobby.</summary>
    internal virtual bool AcceptsNewcomer(Lobby lobby, Player player) => true;

    /// <summary>Called when a player joins a lobby, but not when they return from a round.</summary>
    internal virtual void OnPlayerJoined(Lobby lobby, Player player) { }

    /// <summary>Returns the game that a lobby plays. In ranked matches, it's drawn at random.</summary>
    internal virtual MiniGame GetGameToPlay(Lobby lobby) => this;

    internal abstract GameRoom OpenRoom();

    /// <summary>Returns why a lobby can't start a round now, or null if it can.</summary>
    internal virtual Refusal? CheckCanStart(Lobby lobby) => null;

    /// <summary>Invites a resident to take an empty seat in a lobby.</summary>
    internal virtual Resident InviteResident(Lobby lobby) =>
        Server.Get<Residents>().ChooseResidentForMiniGame(lobby.Seats.Values.Select(seat => seat.Player));

    /// <summary>Starts a match when the time to search for opponents is up.</summary>
    internal virtual void StartMatch(Lobby lobby)
    {
        if (lobby.IsTeam) lobby.BringInOpponents();
        lobby.StartGame();
    }

    /// <summary>Called when a lobby's round makes progress.</summary>
    /// <param name="progress">How much of the round is complete, from 0 to 1.</param>
    internal virtual void OnProgress(Lobby lobby, float progress) { }

    /// <summary>Called when the players of a lobby have won or lost their round.</summary>
    public virtual void OnDecided(Lobby lobby, bool isWon) { }

    /// <summary>Called when a lobby's players fail. Returns true if they can still win, which is possible in ranked matches.</summary>
    internal virtual bool TryPostponeDefeat(Lobby lobby) => false;

    internal virtual void OnClosed(Lobby lobby) { }
}

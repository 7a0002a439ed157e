using DefProto;
using Tables;
using GameType = DefProto.HouseGame.Types.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>
/// One kind of mini-game, with its routes. Its lobby, its scene, and those who fill empty seats are the same for all kinds
/// and come from <see cref="Lobbies"/>; a round of it is a <see cref="GameRoom"/>.
/// </summary>
public abstract class MiniGame : Feature
{
    protected static readonly Refusal NotNow = new("OBE-121", "that can't be done now");

    private protected MiniGame(ParkServer server, GameType kind, int seats) : base(server)
    {
        Kind = kind;
        Seats = seats;
        server.Get<Lobbies>().Add(this);
    }

    public GameType Kind { get; }

    /// <summary>How many play, unless the game's mode says otherwise.</summary>
    public int Seats { get; }

    /// <summary>The game's scene under its server name.</summary>
    internal string SceneType
    {
        get
        {
            var scene = Server.Tables.Get<TableSubGame>()?.Rows.Find(row => row.GameID == (long)Kind)?.SceneID;
            return Server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ID == scene)?.ServerType ?? "";
        }
    }

    /// <summary>How many seats a lobby has in its present mode.</summary>
    public int SeatsOf(Lobby lobby) => lobby.Mode == ModeType.Mt2V2 || lobby.HasOpponents ? Seats * 2 : Seats;

    /// <summary>On which side a seat plays; where nobody has a mate, each is a side of its own.</summary>
    internal virtual int SideOf(int seat) => seat;

    /// <summary>In which order players take the seats of a lobby, unless they belong to somebody there.</summary>
    internal virtual IEnumerable<int> OrderOf(Lobby lobby) => Enumerable.Range(0, SeatsOf(lobby));

    /// <summary>Whether the game can be played in a mode; most have none.</summary>
    public virtual bool HasMode(ModeType mode) => false;

    /// <summary>Adds what clients must know of this game's lobby: levels, cues and the like.</summary>
    public virtual void Describe(Lobby lobby, HouseGame game) { }

    /// <summary>Its lobbies look for another one to play against.</summary>
    internal virtual bool IsAgainstOthers => false;

    /// <summary>Whether there is anything to see for who has no seat.</summary>
    internal virtual bool CanBeWatched => true;

    /// <summary>Nobody begins it alone: a resident sits down with whoever does.</summary>
    internal virtual bool NeedsPartner => false;

    /// <summary>Whether somebody who comes by themselves may take the place beside those who are there.</summary>
    internal virtual bool Suits(Lobby lobby, Player player) => true;

    /// <summary>Somebody has come into a lobby that waits for its players, and not from its last round.</summary>
    internal virtual void OnCame(Lobby lobby, Player player) { }

    /// <summary>What a lobby really plays, where that is drawn.</summary>
    internal virtual MiniGame For(Lobby lobby) => this;

    internal abstract GameRoom OpenRoom();

    /// <summary>Why a lobby can't begin now.</summary>
    internal virtual Refusal? Refuse(Lobby lobby) => null;

    /// <summary>Somebody who takes an empty seat.</summary>
    internal virtual Resident Invite(Lobby lobby) => Server.Get<Residents>().Invite(lobby.Seats.Values.Select(seat => seat.Player));

    /// <summary>The search has taken long enough.</summary>
    internal virtual void Match(Lobby lobby)
    {
        if (lobby.IsTeam) lobby.JoinOpponents();
        lobby.Start();
    }

    /// <summary>How far a lobby's round has come, from 0 to 1.</summary>
    internal virtual void OnProgress(Lobby lobby, float share) { }

    /// <summary>A lobby has done what its round asks, or has failed.</summary>
    public virtual void OnDecided(Lobby lobby, bool isWon) { }

    /// <summary>A lobby's round is over without success. It stands still, and shows no defeat, as long as others may do worse.</summary>
    /// <returns>False when it is lost.</returns>
    internal virtual bool TryWait(Lobby lobby) => false;

    internal virtual void OnClosed(Lobby lobby) { }
}

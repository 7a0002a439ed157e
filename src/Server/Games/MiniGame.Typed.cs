using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Base class for mini-games. TRoom is the class that runs a single game.</summary>
public abstract class MiniGame<TRoom>(ParkServer server, GameType kind, int seats) : MiniGame(server, kind, seats) where TRoom : GameRoom,
new()
{
    /// <summary>Returns the round that is being played in a scene, or null before it starts and after it ends.</summary>
    protected static TRoom? FindStartedRound(Scene scene) => FindAnyRound(scene) is { HasBegun: true } room ? room : null;

    /// <summary>Returns the round in a scene, even if it's still waiting for players to arrive.</summary>
    protected static TRoom? FindAnyRound(Scene scene) => scene.Get<SceneRound>().Room as TRoom;

    internal override GameRoom OpenRoom() => new TRoom();
}

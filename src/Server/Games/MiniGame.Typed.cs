using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Base class for mini-games. The type parameter is the class of the game's rounds.</summary>
public abstract class MiniGame<TRoom>(ParkServer server, GameType kind, int seats) : MiniGame(server, kind, seats) where TRoom : GameRoom,
new()
{
    /// <summary>Returns the round that is played in a scene, or null before it starts and after it ends.</summary>
    protected static TRoom? FindStartedRound(Scene scene) => FindAnyRound(scene) is { HasBegun: true } room ? room : null;

    /// <summary>Returns the round of a scene, even if it's still waiting for its players.</summary>
    protected static TRoom? FindAnyRound(Scene scene) => scene.Get<SceneRound>().Room as TRoom;

    internal override GameRoom OpenRoom() => new TRoom();
}

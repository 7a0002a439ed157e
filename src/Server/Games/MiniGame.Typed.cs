using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>A mini-game whose rounds are rooms of one class.</summary>
public abstract class MiniGame<TRoom>(ParkServer server, GameType kind, int seats) : MiniGame(server, kind, seats) where TRoom : GameRoom,
new()
{
    /// <summary>The round that is played in a scene, for the game's routes; none before everybody is there, and when it is over.</summary>
    protected static TRoom? Find(Scene scene) => FindOpen(scene) is { HasBegun: true } room ? room : null;

    /// <summary>The round of a scene, also while it waits for its players.</summary>
    protected static TRoom? FindOpen(Scene scene) => scene.Get<SceneRound>().Room as TRoom;

    internal override GameRoom OpenRoom() => new TRoom();
}

using DefProto;

namespace Client;

/// <summary>
/// A mini-game while it is played. The frame makes it when the player stands in the game's scene, starts it, runs it every
/// frame, and clears it when the player leaves.
/// </summary>
public abstract class SubGameBase
{
    public virtual string GameName => "";

    public virtual int GameId => 0;

    public virtual SubGameType GameType => SubGameType.None;

    /// <summary>Opens the game's windows and listens to what the server tells.</summary>
    public virtual void Init() { }

    /// <param name="players">Who is in the scene already, the player too.</param>
    public virtual void Init(IList<DefProto.Player> players) => Init();

    /// <summary>Stops listening. What stands in the scene goes with it.</summary>
    public virtual void Clear() { }

    public virtual void Update(float deltaTime) { }
}

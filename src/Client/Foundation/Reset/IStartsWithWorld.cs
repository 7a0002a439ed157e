namespace Client;

/// <summary>
/// A service that starts as soon as the game connects to a server. All classes with this interface are found automatically.
/// </summary>
public interface IStartsWithWorld
{
    void Init();
}

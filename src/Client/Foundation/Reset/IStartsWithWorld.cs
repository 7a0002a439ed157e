namespace Client;

/// <summary>A service that has to be there from the moment the world connects. It is found by this, and begun then.</summary>
public interface IStartsWithWorld
{
    void Init();
}

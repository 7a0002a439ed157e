namespace Client;

/// <summary>Drops its state when its holder lets go of it.</summary>
public interface IOnClear
{
    void OnClear() { }
}

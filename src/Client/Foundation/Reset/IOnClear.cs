namespace Client;

/// <summary>A service that discards its state when it is released.</summary>
public interface IOnClear
{
    void OnClear() { }
}

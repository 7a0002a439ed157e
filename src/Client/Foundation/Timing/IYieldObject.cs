namespace Client;

/// <summary>Something of the program's own that a named routine can wait for.</summary>
public interface IYieldObject
{
    bool IsDone();
}

namespace Client;

/// <summary>A condition for which a routine can wait.</summary>
public interface IYieldObject
{
    bool IsDone();
}

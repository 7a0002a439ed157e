namespace Client;

/// <summary>State that can be put back to what it was at the start.</summary>
public interface IClearable
{
    bool HasCleared();

    void Clear();
}

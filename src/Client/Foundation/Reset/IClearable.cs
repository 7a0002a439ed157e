namespace Client;

/// <summary>State that can be reset to its initial values.</summary>
public interface IClearable
{
    bool HasCleared();

    void Clear();
}

namespace Client;

/// <summary>The player's role in a contest.</summary>
public enum ActivityRole
{
    None = 0,
    Player = 1,
    Host = 2,
}

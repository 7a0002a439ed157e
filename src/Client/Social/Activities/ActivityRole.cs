namespace Client;

/// <summary>What the player is in a hosted contest.</summary>
public enum ActivityRole
{
    None = 0,
    Player = 1,
    Host = 2,
}

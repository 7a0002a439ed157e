namespace Client;

/// <summary>The mini-games, by their ids.</summary>
public enum SubGameType : long
{
    None = 0,

    /// <summary>Runs in the park's own world, not in the frame of the others.</summary>
    Parkour = 10001,
    FindSomething = 10002,
    Eliminate = 10003,
    Billiard = 10004,
    Gobang = 10006,
    BombCat = 10007,
    Tank = 10008,
    BridgeRace = 10010,
    FishIO = 10011,

    /// <summary>The ranked mode for couples: the lobby says which game is played.</summary>
    Qualifying = 20000001,
}

namespace Client;

public enum SubGameType : long
{
    None = 0,

    /// <summary>Parkour runs in the park's own world. All other mini-games are run by <see cref="SubGameManager"/>.</summary>
    Parkour = 10001,
    FindSomething = 10002,
    Eliminate = 10003,
    Billiard = 10004,
    Gobang = 10006,
    BombCat = 10007,
    Tank = 10008,
    BridgeRace = 10010,
    FishIO = 10011,

    /// <summary>The ranked mode for pairs. The server chooses the game that they play.</summary>
    Qualifying = 20000001,
}

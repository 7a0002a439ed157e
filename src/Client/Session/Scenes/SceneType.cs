namespace Client;

/// <summary>The types of scenes. Each number is the scene's ID in the table of scenes.</summary>
public enum SceneType
{
    None = 1,
    StartScene = 2,
    MainScene = 3,
    StageScene = 4,
    ParkScene = 5,
    ParkourScene = 6,
    PetHomeScene = 7,
    EliminateScene = 8,
    EliminateScene2 = 9,
    FindSomething = 10,
    SubGameBilliardScene = 11,
    SubGameGobang = 12,
    SubGameBombCat = 13,
    SubGameTank = 14,
    SubGameEliminate = 15,
    SubGameBridgeRace = 17,
    SubGameFishIO = 18,
}

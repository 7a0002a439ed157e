using DefProto;

namespace GameServer;

/// <summary>The farewells of those games whose protocol has one. A new game needs none: whoever leaves its scene has left it.</summary>
public sealed partial class GameService
{
    /// <summary>Says goodbye to the running game, where it knows a word for that. Nobody waits for the answer.</summary>
    public void ExitSubGame(SubGameType gameType)
    {
        switch (gameType)
        {
            case SubGameType.Parkour: Ask<SCParkourQuit>("room.parkour.quit", new CSParkourQuit(), null); break;
            case SubGameType.FindSomething: Ask<SCFindSomethingExit>("room.findsomething.exit", new CSFindSomethingExit(), null); break;
            case SubGameType.Eliminate: Ask<SCMatchThreeExit>("room.matchthree.exit", new CSMatchThreeExit(), null); break;
            case SubGameType.Billiard: Ask<SCBilliardsExit>("room.billiards.exit", new CSBilliardsExit(), null); break;
            case SubGameType.Gobang: Ask<SCGobangExit>("room.gobang.exit", new CSGobangExit(), null); break;
            case SubGameType.BombCat: Ask<SCBombCatExit>("room.bombcat.exit", new CSBombCatExit(), null); break;
            case SubGameType.Tank: Ask<SCTankBattleExit>("room.tankbattle.exit", new CSTankBattleExit(), null); break;
            case SubGameType.BridgeRace: BridgeRaceExit(); break;
            case SubGameType.FishIO: Ask<SCFishIOExit>("room.fishio.exit", new CSFishIOExit(), null); break;
        }
    }
}

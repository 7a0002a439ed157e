using DefProto;

namespace GameServer;

/// <summary>Leaving whichever mini-game runs.</summary>
public sealed partial class GameService
{
    /// <summary>Gives up the running game of a kind. Nobody waits for the answer.</summary>
    public void ExitSubGame(long gameType)
    {
        switch (gameType)
        {
            case 10001: Ask<SCParkourQuit>("room.parkour.quit", new CSParkourQuit(), null); break;
            case 10002: Ask<SCFindSomethingExit>("room.findsomething.exit", new CSFindSomethingExit(), null); break;
            case 10003: Ask<SCMatchThreeExit>("room.matchthree.exit", new CSMatchThreeExit(), null); break;
            case 10004: Ask<SCBilliardsExit>("room.billiards.exit", new CSBilliardsExit(), null); break;
            case 10006: Ask<SCGobangExit>("room.gobang.exit", new CSGobangExit(), null); break;
            case 10007: Ask<SCBombCatExit>("room.bombcat.exit", new CSBombCatExit(), null); break;
            case 10008: Ask<SCTankBattleExit>("room.tankbattle.exit", new CSTankBattleExit(), null); break;
            case 10010: Ask<SCBridgeRaceExit>("room.bridgerace.exit", new CSBridgeRaceExit(), null); break;
            case 10011: Ask<SCFishIOExit>("room.fishio.exit", new CSFishIOExit(), null); break;
        }
    }
}

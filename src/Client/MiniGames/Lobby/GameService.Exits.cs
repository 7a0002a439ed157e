/*
 * Picks the exit request that belongs to the player's mini-game, because each game has its own
 * route and message types. Success callbacks are null, so the replies trigger nothing here, and a
 * caller can go on leaving at once. A game type without a case sends nothing.
 */
using DefProto;

namespace GameServer;

/// <summary>Tells the server when the player leaves a mini-game.</summary>
public sealed partial class GameService
{
    /// <summary>Tells the server that the player is leaving a mini-game, and doesn't wait for an answer.</summary>
    public void ExitSubGame(SubGameType gameType)
    {
        switch (gameType)
        {
            // Parkour's route ends in "quit", while the other routes in this switch end in "exit".
            case SubGameType.Parkour: Ask<SCParkourQuit>("room.parkour.quit", new CSParkourQuit(), null); break;
            case SubGameType.FindSomething: Ask<SCFindSomethingExit>("room.findsomething.exit", new CSFindSomethingExit(), null); break;
            case SubGameType.Eliminate: Ask<SCMatchThreeExit>("room.matchthree.exit", new CSMatchThreeExit(), null); break;
            case SubGameType.Billiard: Ask<SCBilliardsExit>("room.billiards.exit", new CSBilliardsExit(), null); break;
            case SubGameType.Gobang: Ask<SCGobangExit>("room.gobang.exit", new CSGobangExit(), null); break;
            case SubGameType.BombCat: Ask<SCBombCatExit>("room.bombcat.exit", new CSBombCatExit(), null); break;
            case SubGameType.Tank: Ask<SCTankBattleExit>("room.tankbattle.exit", new CSTankBattleExit(), null); break;
            // Bridge race is handed to its own method instead of being asked for here.
            case SubGameType.BridgeRace: BridgeRaceExit(); break;
            case SubGameType.FishIO: Ask<SCFishIOExit>("room.fishio.exit", new CSFishIOExit(), null); break;
        }
    }
}

using DefProto;

namespace Client;

/// <summary>What one of two duellists does in a round.</summary>
internal sealed record DuelMove(
    Player Actor, Player Target, SCDuelStatePush.Types.Player Record, SCDuelStatePush.Types.Player Answer, bool IsSelfDuel);

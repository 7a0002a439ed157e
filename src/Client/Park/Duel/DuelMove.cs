using DefProto;

namespace Client;

/// <summary>The skill that one player uses in a round of a duel, together with the opponent's choice.</summary>
internal sealed record DuelMove(
    Player Actor, Player Target, SCDuelStatePush.Types.Player ActorRecord, SCDuelStatePush.Types.Player TargetRecord, bool IsSelfDuel);

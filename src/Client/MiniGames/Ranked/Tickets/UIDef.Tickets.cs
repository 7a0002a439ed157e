/*
 * Holds the asset paths of the scratch ticket prefabs, as one part of the partial class UIDef. The
 * lobby picks the class A, B or C path for card types 1, 2 and 3, and the win or no-win result by
 * whether the prize is above zero. The compiler can't check these strings, so a prefab that is
 * moved or renamed must be changed here too.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIRankScratchTickets = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_tickets.prefab";
    public const string UIRankScratchTicketsProbability = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_tickets_probability.prefab";
    public const string UIRankScratchTicketClassA = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_tickets_class_a.prefab";
    public const string UIRankScratchTicketClassB = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_tickets_class_b.prefab";
    public const string UIRankScratchTicketClassC = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_tickets_class_c.prefab";
    public const string UIRankScratchTicketResultWin = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_result_win.prefab";
    public const string UIRankScratchTicketResultNotWin = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_scratch_result_notwin.prefab";
    public const string UIRankRedCircle = "Assets/GameRes/Team/RankGame/Prefabs/RedCircle.prefab";
}

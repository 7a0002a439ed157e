using DefProto;

namespace Client;

/// <summary>Texts for the rewards in ranked mode.</summary>
public static class RankRewards
{
    /// <summary>Describes a reward of coins or scratch tickets. Returns empty text if there is neither.</summary>
    public static string FormatReward(Qualifying.Types.Reward reward) => reward switch
    {
        { Coins: not 0 } => $"{reward.Coins}{Util.GetGiftStr()}",
        { Card: { Type: >= 1 and <= 3 } card } => $"{card.Count}张{GetTicketName(card.Type)}",
        _ => "",
    };

    public static string GetTicketName(int ticketType) => ticketType switch
    {
        1 => "C级CP奖券",
        2 => "B级CP奖券",
        3 => "A级CP奖券",
        _ => "",
    };
}

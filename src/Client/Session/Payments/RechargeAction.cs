namespace Client;

/// <summary>A payment for coins, from the player's click to the host app's answer.</summary>
public sealed class RechargeAction
{
    public required int rmb { get; init; }

    public required int coin { get; init; }

    public required string channel { get; init; }

    public required int fkId { get; init; }

    public required string fkStrID { get; init; }

    public required string source { get; init; }

    public required long uuid { get; init; }

    public string? order { get; set; }

    public bool platformSucc { get; set; }

    public string? platformMsg { get; set; }

    /// <summary>0 if the player has paid, 1 if the payment failed, or -1 until the host app has answered.</summary>
    public int platformCode { get; set; } = -1;
}

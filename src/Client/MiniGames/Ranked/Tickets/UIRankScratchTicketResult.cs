namespace Client;

/// <summary>Shows the prize that was won with a scratch ticket.</summary>
public sealed class UIRankScratchTicketResult : UISubPopWindow
{
    public Text ContentText;

    private Arg? arg;

    public override void OnOpened(object? opened)
    {
        base.OnOpened(opened);
        if (opened is not Arg result) return;
        arg = result;
        ContentText.Value = result switch
        {
            { Coin: < 1, SelfInGame: false } => "没有中奖",
            { Coin: < 1 } => "您没有中奖",
            { SelfInGame: false } => $"中得{result.Coin}礼物币！！！",
            _ => $"恭喜您中得{result.Coin}{Util.GetGiftStr()}！！！",
        };
    }

    public void OnClickClose() => Close();

    public override void OnClosed()
    {
        base.OnClosed();
        arg?.Callback();
    }

    /// <param name="Callback">Called when the player closes the window.</param>
    public sealed record Arg(bool SelfInGame, int Coin, Action Callback);
}

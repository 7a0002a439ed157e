/*
 * Shows the cards passed as the argument, in their given order, with a countdown to the end of the
 * operation. OnFrame closes the window when time runs out or the round settles, and the player can
 * close it earlier. Each route ends in OnClosed, which sends the action to the server.
 */
using Card = DefProto.BombCat.Types.Card;
using Phase = DefProto.BombCat.Types.Phase;

namespace Client;

/// <summary>The window that shows a player the next cards in the deck of Bomb Cat.</summary>
public sealed class SubGameBombCatShowCard : UIPopWindow<IEnumerable<Card>>
{
    private static readonly string[] Titles = ["第一张", "第二张", "第三张"];

    public SubGameBombCatShowCardItem _CardTemplate;
    public Text _TimeTxt;

    private long _EndTime;

    protected override void OnOpened(IEnumerable<Card>? arg)
    {
        var template = _CardTemplate.Object;
        template.IsActive = false;
        // A null argument gives no cards. Cards past the third would reuse the last title.
        foreach (var (index, card) in (arg as IEnumerable<Card> ?? []).Index())
        {
            var copy = template.CopyTo(template.Parent);
            copy.IsActive = true;
            copy.Get<SubGameBombCatShowCardItem>()!.SetData(card.Type, Titles[Math.Min(index, Titles.Length - 1)]);
        }
        _EndTime = SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData?.OperationEndTime ?? 0;
    }

    public void OnClickClose() => Close();

    /// <summary>Tells the server that the player has seen the cards, so that their turn continues.</summary>
    public override void OnClosed()
    {
        base.OnClosed();
        GameService.Instance.CSBombCatAction(0);
    }

    protected override void OnFrame()
    {
        if (_EndTime == 0) return;
        var left = _EndTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        _TimeTxt.Value = $"{left / 1000}S后界面关闭";
        var isOver = SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData?.Phase == Phase.Settle;
        // The window closes with less than a second left: 3500 ms shows "3S", while 999 ms closes
        // it.
        if (left >= 1000 && !isOver) return;
        // Zero stops later frames from calling Close again.
        _EndTime = 0;
        Close();
    }
}

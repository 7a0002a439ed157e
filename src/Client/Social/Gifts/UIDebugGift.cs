/*
 * Builds a row per gift and per player by copying two templates, then sends every selected gift to
 * every selected player. OnOpened fills the two row lists from Arg, and OnSendClick reads the
 * selection back from the rows' toggles.
 */
namespace Client;

/// <summary>A window in which developers can give any number of gifts to any number of players.</summary>
public sealed class UIDebugGift : UIPopWindow<UIDebugGift.Arg>
{
    public UIDebugGiftItem giftItemTempl;
    public UIDebugGiftItem playerItemTempl;

    private readonly List<UIDebugGiftItem> giftItems = [];
    private readonly List<UIDebugGiftItem> playerItems = [];

    protected override void OnOpened(Arg? arg)
    {
        // The templates only serve as sources for AddRow, which activates its copies.
        giftItemTempl.Object.IsActive = playerItemTempl.Object.IsActive = false;
        foreach (var id in arg?.gifts ?? [])
        {
            // Ids that are missing from the gift table get no row.
            if (TableManager.Instance.GetGiftByID(id) is not { } row) continue;
            giftItems.Add(giftItemTempl.AddRow(id, $"{row.Name}({row.Price}, {id})"));
            Util.LoadAndSetImageSprite(giftItems[^1].img, row.Icon);
        }
        // With a null arg the comparison is false and the loop doesn't run. Names and ids must be
        // at least as many as icons.
        for (var i = 0; i < arg?.playerIcons.Count; i++)
        {
            playerItems.Add(playerItemTempl.AddRow(arg.playerIds[i], arg.playerNames[i]));
            playerItems[^1].img.Sprite = arg.playerIcons[i];
        }
        GameService.Instance.RefreshAllMoney(0, 0, 0, "DebugGift_Open", 0);
    }

    public void OnSendClick()
    {
        var gifts = giftItems.FindAll(item => item.IsSelected);
        var players = playerItems.FindAll(item => item.IsSelected);
        if (gifts.Count == 0) Util.ShowFlyText("请选择礼物");
        else if (players.Count == 0) Util.ShowFlyText("请选择玩家");
        // No early return is needed above, as an empty list sends nothing. Two gifts and three
        // players make six separate requests.
        foreach (var player in players)
            foreach (var gift in gifts)
                GameService.Instance.GoodsBuyAndUse(
                    (int)gift.id, 1, player.id, DefProto.Type.Egift, _ => Util.ShowFlyText("赠送成功"),
                    (_, _) => Util.ShowFlyText("礼物购买失败，请重试"));
    }

    /// <param name="playerIcons">The portrait of each player, in the same order as their names and ids.</param>
    public sealed record Arg(List<Sprite?> playerIcons, List<string> playerNames, List<long> playerIds, List<int> gifts);
}

/*
 * Sells one fixed gift and lets the player pick its recipient in a sub-window. OnClickTargetName
 * opens that sub-window with FetchPlayers as its source and OnChoose as its callback; OnChoose
 * stores the pick in selected, which OnClickGive requires. The purchase goes through
 * SendGiftController.BuyAndGive, so the request and its messages are the same as in the other gift
 * window.
 */
namespace Client;

/// <summary>The window in which the player buys the phoenix gift at a phoenix statue, and chooses who receives it.</summary>
public sealed class SendGiftFixController : UIPopWindow
{
    private const int giftId = GiftManager.GiftLovePhoenixId;

    public Text totalGoldCoin;
    public Text totalGiftCoin;
    public Image targetPlayerIcon;
    public Text targetPlayerBtnName;
    public Image giftIcon;
    public Text giftName;
    public Text giftPrice;

    private RoleData? selected;

    /// <summary>
    /// Read from the proto config on each access; 0 while there is no config for the gift.
    /// </summary>
    private static int Price => (int)(GiftManager.GetGiftProtoCfg(giftId)?.Price ?? 0);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var row = GiftManager.GetGiftLocalCfg(giftId);
        giftName.Value = row?.Name ?? "";
        giftPrice.Value = $"消耗{Price}金币";
        Util.LoadAndSetImageSprite(giftIcon, row?.Icon ?? "");
        // Hidden until OnChoose has a portrait to put in it.
        targetPlayerIcon.Object.IsActive = false;
        OnMoneyChanged();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, OnMoneyChanged);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "gift_world"));
    }

    public void OnChoose(RoleData? chosenPlayer)
    {
        // A null choice keeps the earlier recipient.
        if (chosenPlayer is null) return;
        selected = chosenPlayer;
        targetPlayerBtnName.Value = chosenPlayer.nick_name;
        targetPlayerIcon.Object.IsActive = true;
        Util.ShowHeadPic(targetPlayerIcon, chosenPlayer.avatar);
    }

    /// <summary>
    /// Passes the uid of the current recipient, or 0 if none is chosen yet.
    /// </summary>
    public void OnClickTargetName() => UIManager.Instance.ShowSubPopWindow(
        UIDef.UISendFKGiftFixedItem, args: new ChoosePlayerController.Arg(OnChoose, FetchPlayers, selected?.uid ?? 0));

    public void OnClickGive()
    {
        if (selected is not { } role)
        {
            Util.ShowFlyText("请先选择赠送的同伴");
            return;
        }
        if (!GiftManager.CheckGiftEffectsReady()) return;
        if (RechargeManager.Instance.CheckCoinAndrRecharge(Price, "GiftLovePhoenix")) return;
        if (GameManager.Instance.GetPlayer(role.uid) is not { } target)
        {
            Util.ShowFlyText($"{role.nick_name} 已不在线，请重新选择同伴");
            return;
        }
        SendGiftController.BuyAndGive(giftId, Price, target, 2);
        Close();
    }

    public void OnClickCancel() => Close();

    public void OnClickRecharge() => RechargeManager.Instance.OpenRechargeWindow("SendGiftFixController");

    /// <summary>Returns the members of the player's team or voice channel. In the stage scene, also returns everyone else.</summary>
    private static List<Player> FetchPlayers()
    {
        var (world, data) = (GameManager.Instance, DataManager.Instance);
        // A team takes precedence over the voice room. With neither, the list starts empty.
        var players = data.selfTeamID != 0 ? data.GetTeamPlayers(data.selfTeamID)
            : VoiceRoomManager.Instance.IsInVoiceMainRoom ? world.GetPlayers(VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList())
            : null;
        var found = (players ?? []).OfType<Player>();
        // Union skips players already in the list and keeps the order, so team or voice members
        // stay ahead of the others.
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.StageScene)
            found = found.Union(world.OtherPlayers.Values.OrderByFriends(player => player.playerData.uid));
        // True sorts above false, so the player whose uid equals CPId comes first. The sort is
        // stable: uids 7, 3, 9 with CPId 9 become 9, 7, 3.
        return [.. found.OrderByDescending(player => player.playerData.uid == data.CPId)];
    }

    private void OnMoneyChanged()
    {
        totalGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        totalGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }
}

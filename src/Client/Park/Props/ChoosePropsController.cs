using System.Globalization;

namespace Client;

/// <summary>Lets the player choose something to use, on somebody or just so.</summary>
public sealed class ChoosePropsController : UIPopWindow
{
    private const int OnSomebody = 1;
    private const int JustSo = 2;
    private const float UsualHideDistance = 15;

    public RowList list;
    public Text textGoldCoin;
    public Text textGiftCoin;
    public SceneObject targetPanel;
    public Image imageTarget;
    public Text textTargetName;

    private readonly List<ChoosePropsItemController> items = [];
    private long targetUID;
    private int currentIndex;
    private float m_StartTime;

    /// <param name="targetUid">On whom to use it; 0 for what needs nobody.</param>
    public static void Open(long targetUid) => UIManager.Instance.OpenPopWindow(targetUid == 0 ? UIDef.UIChooseProps : UIDef.UIChoosePropsWithTarget, args: targetUid);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        targetUID = arg is long uid ? uid : 0;
        targetPanel.IsActive = targetUID != 0;
        if (GameManager.Instance.GetPlayer(targetUID) is { } target)
        {
            Util.ShowHeadPic(imageTarget, target.playerData.avatar);
            textTargetName.Value = target.playerData.nick_name;
        }
        var type = targetUID == 0 ? JustSo : OnSomebody;
        var rows = TableManager.Instance.GetPropsList(row => row.UseInPark && row.TargetType == type) ?? [];
        list.Show(rows.Count, (row, index) =>
        {
            var item = row.Get<ChoosePropsItemController>()!;
            item.InitData(this, rows[index]);
            items.Add(item);
        });
        if (items.Count > 0) SelectAvatarItem(items[0]);
        ShowCoins();
        m_StartTime = World.Time.Now;
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, new Dictionary<string, string> { ["ui_name"] = targetUID == 0 ? "prop_no_target" : "prop_target" });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener(EventType.MoneyChanged, ShowCoins);
        EventDispatcher.Instance.RemoveListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    public void OnConfirm()
    {
        Close();
        if (currentIndex < items.Count) PropsManager.Instance.UseProp(items[currentIndex].PropID, 1, targetUID);
    }

    public void OnClickRecharge()
    {
        if (DataManager.Instance.CanRecharge) UIManager.Instance.OpenPopWindow(RechargeController.Template, args: new RechargeController.Arg { source = "ChooseProps" });
        else Util.ShowFlyText("功能已关闭", 2);
    }

    internal void SelectAvatarItem(ChoosePropsItemController item)
    {
        currentIndex = items.IndexOf(item);
        foreach (var other in items) other.Select(other == item);
    }

    /// <summary>Closes once the other player is too far away, unless they talk with each other.</summary>
    protected override void OnFrame()
    {
        if (World.Time.Now - m_StartTime <= 1) return;
        m_StartTime = World.Time.Now;
        if (GameManager.Instance.GetPlayer(targetUID) is not { } target || GameManager.Instance.selfPlayer is not { } self) return;
        var farthest = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.GiftHideDistance ?? UsualHideDistance;
        if (Vector3.Distance(target.playerData.position, self.playerData.position) > farthest
            && !ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(targetUID)) Close();
    }

    private void ShowCoins()
    {
        textGoldCoin.Value = DataManager.Instance.goldCoin.ToString(CultureInfo.InvariantCulture);
        textGiftCoin.Value = DataManager.Instance.giftCoin.ToString(CultureInfo.InvariantCulture);
    }

    private void OnPlayerExitScene(List<Player> left)
    {
        if (left.Exists(player => player.playerData.uid == targetUID)) Close();
    }
}

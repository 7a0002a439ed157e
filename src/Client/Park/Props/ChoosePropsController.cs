/*
 * Shows the props that can be used in the park and passes the chosen one to PropsManager. Open
 * picks one of two prefabs by whether there is a target, and OnOpened fills the rows, selects the
 * first and subscribes to events. A click on a row comes back through SelectAvatarItem, whose
 * index OnConfirm reads later. The window closes by itself when its target leaves the scene,
 * starts a duel or gets out of reach.
 */
namespace Client;

/// <summary>The window in which the player chooses a prop to use, such as a hammer to hit another player with.</summary>
public sealed class ChoosePropsController : UIPopWindow<ChoosePropsController.ArgsObject>
{
    /// <summary>
    /// OnOpened compares these values with TargetType in the props table, so they have to agree
    /// with its data.
    /// </summary>
    private const int WithTarget = 1;
    private const int WithoutTarget = 2;

    public RowList list;
    public Text textGoldCoin;
    public Text textGiftCoin;
    /// <summary>The face of the player on whom the prop will be used, or null if the props need no target.</summary>
    public Image? imageTarget;
    public Text? textTargetName;

    private readonly List<ChoosePropsItemController> items = [];
    private ArgsObject args = new();
    private int currentIndex;
    /// <summary>
    /// Time of the last reach check. It starts at the opening of the window, and OnFrame moves it
    /// forward with each check.
    /// </summary>
    private double m_StartTime;

    /// <param name="targetUid">The player on whom to use the prop, or 0 for props that need no target.</param>
    public static void Open(long targetUid) =>
        UIManager.Instance.OpenPopWindow(targetUid == 0 ? UIDef.UIChooseProps : UIDef.UIChoosePropsWithTarget, args: new ArgsObject
        {
            targetUID = targetUid,
            targetType = targetUid == 0 ? WithoutTarget : WithTarget,
        });

    protected override void OnOpened(ArgsObject? arg)
    {
        args = arg ?? args;
        if (GameManager.Instance.GetPlayer(args.targetUID) is { } target)
        {
            if (imageTarget is not null) Util.ShowHeadPic(imageTarget, target.playerData.avatar);
            if (textTargetName is not null) textTargetName.Value = target.playerData.nick_name;
        }
        // Keeps the props that are usable in the park and fit this form of the window. A null
        // result counts as an empty list.
        var rows = TableManager.Instance.GetPropsList(row => row.UseInPark && row.TargetType == args.targetType) ?? [];
        list.Show(rows, (row, prop) =>
        {
            var item = row.Get<ChoosePropsItemController>()!;
            item.InitData(this, prop);
            items.Add(item);
        });
        // With no rows, currentIndex stays 0 and the test 0 < 0 in OnConfirm keeps it from using a
        // prop.
        if (items.Count > 0) SelectAvatarItem(items[0]);
        ShowCoins();
        m_StartTime = World.Time.Now;
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        EventDispatcher.Instance.AddListener<long>(EventType.DuelStart, OnPlayerStartDuel);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", imageTarget is null ? "prop_no_target" : "prop_target"));
    }

    public void OnConfirm()
    {
        // The items and the arguments are still read after this call, so closing must not clear
        // them.
        Close();
        if (currentIndex < items.Count) PropsManager.Instance.UseProp(items[currentIndex].PropID, 1, args.targetUID);
    }

    public void OnClickRecharge() => RechargeManager.Instance.OpenRechargeWindow("ChooseProps");

    internal void SelectAvatarItem(ChoosePropsItemController item)
    {
        // The item has to be one from the list, because OnConfirm uses this index to look up the
        // prop.
        currentIndex = items.IndexOf(item);
        foreach (var other in items) other.SetSelected(other == item);
    }

    /// <summary>Closes the window when the target is out of reach.</summary>
    protected override void OnFrame()
    {
        // Limits the check to about once a second: opened at 10.0, the window first checks on a
        // frame after 11.0.
        if (World.Time.Now - m_StartTime <= 1) return;
        m_StartTime = World.Time.Now;
        // A player who isn't found doesn't match this pattern, so a window without a target stays
        // open.
        if (GameManager.Instance.GetPlayer(args.targetUID) is { IsInReach: false }) Close();
    }

    private void ShowCoins()
    {
        textGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        textGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }

    private void OnPlayerExitScene(List<Player> leavingPlayers)
    {
        if (leavingPlayers.Find(player => player.playerData.uid == args.targetUID) is not { } target) return;
        target.ShowLeftMessage();
        Close();
    }

    private void OnPlayerStartDuel(long duellistUid)
    {
        if (duellistUid == args.targetUID) Close();
    }

    public sealed class ArgsObject
    {
        public long targetUID;
        public int targetType;
    }
}

using System.Globalization;

namespace Client;

/// <summary>The screen over the world: sticks and buttons, name tags, and marks on what can be used.</summary>
public sealed partial class MainUI : UITopWindow
{
    public SceneObject playerTipLayer;
    public SceneObject interactiveTipLayer;
    public SceneObject joystickPanel;
    public SceneObject m_TopRightObj;
    public UICanvasControllerInput controls;
    public Text nameText;
    public Image headImage;
    public Text coinText;

    private readonly List<InteractiveTip> tips = [];

    /// <summary>The slowest frame since the last report, and when it was.</summary>
    [NotASetting]
    public float minFPS { get; set; } = float.MaxValue;

    [NotASetting]
    public float minFPSTime { get; private set; }

    public void SetGameInputs(GameInputs? inputs) => controls.gameInputs = inputs;

    public void AddPlayerTip(PlayerTip tip) => tip.Object.SetParent(playerTipLayer);

    public void RemovePlayerTip(PlayerTip tip) => tip.Object.SetParent(null);

    /// <summary>Marks a thing that the player can use.</summary>
    public void AddInteractiveTip(SceneObject target, string itemType)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIInteractiveTip)?.Get<InteractiveTip>() is not { } tip) return;
        tip.Object.SetParent(interactiveTipLayer);
        tip.InitData(target, itemType);
        tips.Add(tip);
    }

    public void ClearSceneItems()
    {
        foreach (var tip in tips) Util.DestroySceneObject(tip);
        tips.Clear();
    }

    public void OnClickLeave() => GameManager.Instance.ConfirmAndQuit();

    public void OnClickAvatar() => UIManager.Instance.OpenPopWindow("UI/ChooseAvatar/Prefabs/choose_avatar", args: new ChooseAvatarController.ArgsObject
    {
        canCancel = true,
        currentAvatar = DataManager.Instance.roleData?.avatar ?? 0,
        onSelectedCallback = GameManager.Instance.ChangeAvatar,
    });

    public void OnClickRecharge() =>
        UIManager.Instance.OpenPopWindow(RechargeController.Template, args: new RechargeController.Arg { source = "MainUI" });

    public void OnClickNotice() => UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);

    public override void OnOpened(object? arg)
    {
        ShowSelf(null);
        ShowCoins();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, ShowSelf);
    }

    protected override void OnDestroy()
    {
        if (EventDispatcher.CheckNull()) return;
        EventDispatcher.Instance.RemoveListener(EventType.MoneyChanged, ShowCoins);
        EventDispatcher.Instance.RemoveListener<RoleData>(EventType.AvatarChanged, ShowSelf);
    }

    protected override void OnFrame()
    {
        var delta = World.Time.UnscaledDelta;
        if (delta <= 0 || 1 / delta >= minFPS) return;
        minFPS = 1 / delta;
        minFPSTime = (float)World.Time.RealNow;
    }

    private void ShowCoins() => coinText.Value = DataManager.Instance.goldCoin.ToString(CultureInfo.InvariantCulture);

    private void ShowSelf(RoleData? changed)
    {
        if (DataManager.Instance.roleData is not { } role) return;
        nameText.Value = role.nick_name;
        Util.ShowHeadPic(headImage, role.avatar);
    }
}

namespace Client;

/// <summary>The controls on top of the 3D scene: joystick, buttons, name tags, and icons above things that the player can use.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed partial class MainUI : SingletonOnce<MainUI>
{
    public SceneObject playerTipLayer;
    public SceneObject interactiveTipLayer;
    public SceneObject joystickPanel;

    /// <summary>Shows which keys make the player walk.</summary>
    public SceneObject walkKeys;
    public UICanvasControllerInput canvasInput;
    public Text nameText;
    public Image headImage;
    public Text coinText;

    private readonly List<PlayerTip> playerTipList = [];

    public void SetGameInputs(GameInputs? inputs) => canvasInput.gameInputs = inputs;

    public void AddPlayerTip(PlayerTip tip)
    {
        if (playerTipList.Contains(tip)) return;
        playerTipList.Add(tip);
        tip.Object.SetParent(playerTipLayer);
    }

    public void RemovePlayerTip(PlayerTip tip)
    {
        if (playerTipList.Remove(tip)) Util.DestroySceneObject(tip);
    }

    /// <summary>Returns whether an emoji above someone's head covers a text in the scene.</summary>
    public bool IsCoveredByEmoji(Vector2 middle, Vector2 halfSize)
    {
        foreach (var tip in playerTipList)
            if (tip.tag.IsFeelingVisibleIn(middle, halfSize)) return true;
        return false;
    }

    protected override void OnStart()
    {
        StartMeasuringFrameRate();
        ShowNameAndPortrait(null);
        ShowCoins();
        UpdateLayout();
        AddEventListeners();
        ShowDebugPanel();
        InitMessageButton();
    }

    protected override void OnFrame() => MeasureFrameRate();

    /// <summary>Moves the icons above objects after the camera has moved. Otherwise, the icons would lag behind.</summary>
    protected override void OnAfterFrame()
    {
        iconPositions.Clear();
        foreach (var tip in interactiveTipMap.Values) tip.UpdateStateAndPosition(iconPositions);
    }

    private void AddEventListeners()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        events.AddListener<DefProto.Facility.Types.Type, DefProto.Facility.Types.Type>(EventType.ParkFacilityUpdate, UpdateFacilityState);
        events.AddListener(EventType.MoneyChanged, ShowCoins);
        events.AddListener<RoleData>(EventType.AvatarChanged, ShowNameAndPortrait);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener(EventType.ActivityRoleChanged, UpdateActivityBtns);
        events.AddListener(EventType.FeatureStateChange, FeatureStateChange);
        events.AddListener(EventType.SelfPlayerFennikSetPosition, SelfPlayerFennikSetPosition);
        events.AddListener<DefProto.PopUpBucketState>(EventType.ParkPopUpBucketSelfStateUpdate, UpdatePopUpBucketState);
        events.AddListener<bool>(EventType.ParkPopUpBucketAnimationCompleted, SetPopUpBucketButtonState);
    }

    /// <summary>Shows the sum of bought and won coins, because the player can spend both.</summary>
    private void ShowCoins() => coinText.Value = $"{DataManager.Instance.goldCoin + DataManager.Instance.giftCoin}";

    private void ShowNameAndPortrait(RoleData? changed)
    {
        if (DataManager.Instance.roleData is not { } role) return;
        nameText.Value = role.nick_name;
        Util.ShowHeadPic(headImage, role.avatar);
    }
}

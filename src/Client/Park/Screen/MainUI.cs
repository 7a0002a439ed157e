namespace Client;

/// <summary>The screen over the world: sticks and buttons, name tags, and marks on what can be used.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed partial class MainUI : SingletonOnce<MainUI>
{
    public SceneObject playerTipLayer;
    public SceneObject interactiveTipLayer;
    public SceneObject joystickPanel;

    /// <summary>The names of the keys to walk with.</summary>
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

    /// <summary>Whether somebody's feeling lies over letters in a part of the screen.</summary>
    /// <param name="half">From their middle to their corner.</param>
    public bool HasFeeling(Vector2 middle, Vector2 half)
    {
        foreach (var tip in playerTipList)
            if (tip.tag.IsFelt(middle, half)) return true;
        return false;
    }

    protected override void OnStart()
    {
        StartFrameCount();
        ShowSelf(null);
        ShowCoins();
        LayOut();
        Listen();
        ShowDebugPanel();
        StartMessages();
    }

    protected override void OnFrame() => CountFrame();

    /// <summary>The camera has moved by now, so the marks stand where it sees their things.</summary>
    protected override void OnAfterFrame()
    {
        markPlaces.Clear();
        foreach (var tip in interactiveTipMap.Values) tip.UpdateStateAndPosition(markPlaces);
    }

    private void Listen()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        events.AddListener<DefProto.Facility.Types.Type, DefProto.Facility.Types.Type>(EventType.ParkFacilityUpdate, UpdateFacilityState);
        events.AddListener(EventType.MoneyChanged, ShowCoins);
        events.AddListener<RoleData>(EventType.AvatarChanged, ShowSelf);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener(EventType.ActivityRoleChanged, UpdateActivityBtns);
        events.AddListener(EventType.FeatureStateChange, FeatureStateChange);
        events.AddListener(EventType.SelfPlayerFennikSetPosition, SelfPlayerFennikSetPosition);
        events.AddListener<DefProto.PopUpBucketState>(EventType.ParkPopUpBucketSelfStateUpdate, UpdatePopUpBucketState);
        events.AddListener<bool>(EventType.ParkPopUpBucketAnimationCompleted, SetPopUpBucketButtonState);
    }

    /// <summary>All that can be spent: prices take the coins that were won first.</summary>
    private void ShowCoins() => coinText.Value = $"{DataManager.Instance.goldCoin + DataManager.Instance.giftCoin}";

    private void ShowSelf(RoleData? changed)
    {
        if (DataManager.Instance.roleData is not { } role) return;
        nameText.Value = role.nick_name;
        Util.ShowHeadPic(headImage, role.avatar);
    }
}

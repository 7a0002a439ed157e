using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>What a player in a boat works with: one engine, the weapon, and the way home.</summary>
public sealed class UIBoatOperator : UITopWindow
{
    private const float HeldScale = 0.95f;
    private const float keepDuration = 0.5f;
    private const string SteeringShownKey = "BoatSteeringShown";
    private const int SteeringTime = 12000;

    /// <summary>So long after the last touch of the engines, a crew that was on its way home goes on.</summary>
    private const float LetGoTime = 2;

    private static readonly string[] gotoBaseTipContents = ["返航中", "返航中.", "返航中..", "返航中..."];

    public SceneObject WeaponUsingTipObj;
    public SceneObject GotoBaseTipObj;
    public Text GotoBaseTipText;
    public SceneObject SteeringTip;
    public Color Stage1Color;
    public Color Stage2Color;
    public Color Stage3Color;
    public SceneObject ForwardBtnObj;
    public SceneObject BackwardBtnObj;

    /// <summary>They turn the boat, as keys do.</summary>
    public SceneObject LeftBtnObj;
    public SceneObject RightBtnObj;
    public Color NormalColor = Color.White;
    public Color PressedColor = Color.White;
    public UIRect RankRootTrans;
    public float RankRootNormalY = 40;
    public float RankRootWithBlindBoxY = -159;
    public Image HpFillImage;
    public SceneObject WeaponBtnObj;
    public Image WeaponImg;

    private int MaxHp = 5;
    private int index;
    private float keepTimer;

    /// <summary>
    /// For how long nobody has steered since a key interrupted the player's way home; none while they want to stay. What the mate
    /// wants, the mate's own client sees to.
    /// </summary>
    private float? letGo;
    private bool keyForward;
    private bool keyBack;
    private bool keyLeft;
    private bool keyRight;

    private static DoubleBoatController? Sea => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController;

    private static bool currentInAttackState => Sea is { CurrentInAttackState: true };

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        WeaponBtnObj.IsActive = WeaponUsingTipObj.IsActive = GotoBaseTipObj.IsActive = false;
        SetBtnState(false, ForwardBtnObj);
        SetBtnState(false, BackwardBtnObj);
        SetBtnState(false, LeftBtnObj);
        SetBtnState(false, RightBtnObj);
        RankRootTrans.Offset = RankRootTrans.Offset with
        {
            Y = DataManager.Instance.GroupFeature is { NewBlindBox: 1 } ? RankRootWithBlindBoxY : RankRootNormalY
        };
        if (ClientSettings.Preferences.Get(SteeringShownKey, 0) == 0) TellHowToSteer();
        MaxHp = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.BoatMaxHp ?? MaxHp;
    }

    public override void Close() => OnClosed();

    public void OnForwardBtnDown() => Press(EOpCode.Forward, true, ForwardBtnObj);

    public void OnForwardBtnUp() => Press(EOpCode.Forward, false, ForwardBtnObj);

    public void OnBackBtnDown() => Press(EOpCode.Backward, true, BackwardBtnObj);

    public void OnBackBtnUp() => Press(EOpCode.Backward, false, BackwardBtnObj);

    public void OnLeftBtnDown() => Press(EOpCode.Left, true, LeftBtnObj);

    public void OnLeftBtnUp() => Press(EOpCode.Left, false, LeftBtnObj);

    public void OnRightBtnDown() => Press(EOpCode.Right, true, RightBtnObj);

    public void OnRightBtnUp() => Press(EOpCode.Right, false, RightBtnObj);

    public void ClickWeapon()
    {
        if (letGo is null)
        {
            TryBreakGotoBase();
        }
        else
        {
            // Who fights wants to stay.
            letGo = null;
            GameService.Instance.BoatGotoBase(false);
            Util.ShowFlyText("先不返航了，想回去再点“返航”", 2);
        }
        if (Sea is { } sea) sea.CurrentInAttackState = !sea.CurrentInAttackState;
    }

    public void QuitBoat()
    {
        if (Sea is { CurrentInGotoBase: true })
        {
            Util.ShowFlyText("当前正在返航中", 2);
            return;
        }
        // The question asks anew whether the boat goes home. Otherwise it would go on by itself after "留下".
        letGo = null;
        var question = UIManager.Instance.ShowSecondaryConfirm("", "是否返航提前离开海上冒险",
        [
            // At the left: when the boat lands just then, leaving the park is asked about in the same place, and leaving stands there.
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "留下", OnBtnClickAction = () => { } },
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "返航", OnBtnClickAction = GoHome },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
        AutoClose.When(question, () => GameManager.Instance.selfPlayer is not { IsInBoat: true } || Sea is { CurrentInGotoBase: true });
    }

    protected override void OnEnable()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<EWeapon>(EventType.SelfBoatWeaponChange, OnWeaponChange);
        events.AddListener<bool>(EventType.SelfBoatAttackStateChange, OnAttackStateUpdate);
        events.AddListener<bool>(EventType.SelfBoatGotoBaseStateChange, OnGotoBaseStateUpdate);
        events.AddListener<int>(EventType.SelfBoatHpChange, OnHpChange);
        events.AddListener(EventType.OnSelfQuitBoat, Leave);
        events.AddListener<Vector3>(EventType.TouchClick, OnTouchClick);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    protected override void OnDisable() => EventDispatcher.Forget(this);

    protected override void OnFrame()
    {
        UpdateGotoBaseTipText();
        GoOnHome();
        if (WeaponBtnObj.IsActive && World.Input.WasPressed(Key.Space) && World.Input.Focus is null && UIRoot.Front is null) ClickWeapon();
        ReadKey(ref keyForward, Key.W, Key.Up, OnForwardBtnDown, OnForwardBtnUp);
        ReadKey(ref keyBack, Key.S, Key.Down, OnBackBtnDown, OnBackBtnUp);
        ReadKey(ref keyLeft, Key.A, Key.Left, OnLeftBtnDown, OnLeftBtnUp);
        ReadKey(ref keyRight, Key.D, Key.Right, OnRightBtnDown, OnRightBtnUp);
    }

    /// <summary>On the first trip.</summary>
    private void TellHowToSteer()
    {
        ClientSettings.Preferences.Set(SteeringShownKey, 1);
        SteeringTip.IsActive = true;
        this.After(SteeringTime, () => SteeringTip.IsActive = false);
    }

    private void ReadKey(ref bool wasDown, Key key, Key other, Action down, Action up)
    {
        var isDown = World.Input.Steers(key) || World.Input.Steers(other);
        if (isDown == wasDown) return;
        wasDown = isDown;
        (isDown ? down : up)();
    }

    private void Press(EOpCode opcode, bool pressed, SceneObject button)
    {
        if (pressed && TryBreakGotoBase()) Util.ShowFlyText("松开后继续返航", 2);
        SetBtnState(pressed, button);
        GameService.Instance.UploadBoatOperator(opcode, pressed);
    }

    private void SetBtnState(bool hold, SceneObject button)
    {
        button.Transform.LocalScale = new Vector3(hold ? HeldScale : 1);
        button.Get<Image>()?.Color = hold ? PressedColor : NormalColor;
    }

    /// <summary>Whoever takes the controls steers.</summary>
    private static bool TryBreakGotoBase()
    {
        if (Sea is not { CurrentInGotoBase: true }) return false;
        GameService.Instance.BoatGotoBase(false);
        return true;
    }

    private void GoOnHome()
    {
        if (letGo is null || Sea is not { SelfBoat: { } boat, CurrentInGotoBase: false }) return;
        letGo = boat.IsSteered ? 0 : letGo + World.Time.Delta;
        if (letGo >= LetGoTime) GoHome();
    }

    private void GoHome()
    {
        letGo = 0;
        GameService.Instance.BoatGotoBase(true);
    }

    private void UpdateGotoBaseTipText()
    {
        if (Sea is not { CurrentInGotoBase: true }) return;
        keepTimer += World.Time.Delta;
        if (keepTimer < keepDuration) return;
        keepTimer -= keepDuration;
        index = (index + 1) % gotoBaseTipContents.Length;
        GotoBaseTipText.Value = gotoBaseTipContents[index];
    }

    private void OnWeaponChange(EWeapon weapon)
    {
        WeaponBtnObj.IsActive = weapon != EWeapon.NoneWeapon;
        if (DoubleBoatController.GetWeaponConfig(weapon) is { } row) Util.LoadAndSetImageSprite(WeaponImg, row.WeaponIcon);
    }

    private void OnAttackStateUpdate(bool enter) => WeaponUsingTipObj.IsActive = enter;

    private void OnGotoBaseStateUpdate(bool enter)
    {
        GotoBaseTipObj.IsActive = enter;
        if (!enter) return;
        (index, keepTimer) = (0, 0);
        GotoBaseTipText.Value = gotoBaseTipContents[0];
    }

    private void OnHpChange(int hp)
    {
        HpFillImage.Color = hp >= MaxHp ? Stage1Color : hp > 1 ? Stage2Color : Stage3Color;
        HpFillImage.Fill = (float)hp / MaxHp;
    }

    private void OnTouchClick(Vector3 screenPoint)
    {
        if (currentInAttackState) Sea!.RequestAttack(screenPoint);
    }

    private void OnExitScene(SceneType next) => Leave();

    private void Leave()
    {
        Close();
        Release();
    }
}

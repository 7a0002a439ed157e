/*
 * Turns buttons and keys into boat commands and shows the state of the player's boat. Button
 * handlers and keys both end in Press, which interrupts a trip home before it sends the steering.
 * The trip itself is driven by idleTime: StartTripHome sets it, ResumeTripHome counts it up while
 * the trip is interrupted, and using the weapon or asking to quit clears it. Weapon, aim, health
 * and trip displays follow events, which are heard only while the window is enabled.
 */
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>The on-screen controls for a player in a boat: their engine, the weapon, and the button for going home.</summary>
public sealed class UIBoatOperator : UITopWindow
{
    private const float HeldScale = 0.95f;
    /// <summary>
    /// Seconds that each step of the moving dots stays on screen.
    /// </summary>
    private const float keepDuration = 0.5f;
    private const string SteeringShownKey = "BoatSteeringShown";
    private const int SteeringTime = 12000;

    /// <summary>An interrupted trip home continues when the players haven't steered for this many seconds.</summary>
    private const float ResumeDelay = 2;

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

    /// <summary>The button that turns the boat left. Only players without a mouse see it.</summary>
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

    /// <summary>
    /// Used as it stands if the global config has no value.
    /// </summary>
    private int MaxHp = 5;
    private int index;
    private float keepTimer;

    /// <summary>Seconds without steering since the trip home was interrupted, or null if the player doesn't want to go home.</summary>
    private float? idleTime;
    /// <summary>
    /// These four remember whether a key was held in the previous frame, so that only changes are
    /// sent.
    /// </summary>
    private bool keyForward;
    private bool keyBack;
    private bool keyLeft;
    private bool keyRight;

    private static DoubleBoatController? Sea => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController;

    private static bool currentInAttackState => Sea is { CurrentInAttackState: true };

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // Hidden until the matching events arrive.
        WeaponBtnObj.IsActive = WeaponUsingTipObj.IsActive = GotoBaseTipObj.IsActive = false;
        SetBtnState(false, ForwardBtnObj);
        SetBtnState(false, BackwardBtnObj);
        SetBtnState(false, LeftBtnObj);
        SetBtnState(false, RightBtnObj);
        // The ranking moves to another height when the blind box feature is on for the player's
        // group.
        RankRootTrans.Offset = RankRootTrans.Offset with
        {
            Y = DataManager.Instance.GroupFeature is { NewBlindBox: 1 } ? RankRootWithBlindBoxY : RankRootNormalY
        };
        if (ClientSettings.Preferences.Get(SteeringShownKey, 0) == 0) ShowSteeringTip();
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
        // Null means that no trip home was requested here, so at most a running trip is
        // interrupted. Otherwise the wish to go home is dropped as well, or ResumeTripHome would
        // start the trip again after ResumeDelay.
        if (idleTime is null)
        {
            TryBreakGotoBase();
        }
        else
        {
            // Cancel the trip home, because a player who uses the weapon wants to stay at sea.
            idleTime = null;
            GameService.Instance.BoatGotoBase(false);
            Util.ShowFlyText("先不返航了，想回去再点“返航”", 2);
        }
        // Each click switches between aiming and not aiming.
        if (Sea is { } sea) sea.CurrentInAttackState = !sea.CurrentInAttackState;
    }

    public void QuitBoat()
    {
        if (Sea is { CurrentInGotoBase: true })
        {
            Util.ShowFlyText("当前正在返航中", 2);
            return;
        }
        // Don't resume the interrupted trip home, because the player may now choose to stay.
        idleTime = null;
        var question = UIManager.Instance.ShowSecondaryConfirm("", "是否返航提前离开海上冒险",
        [
            // Keep "go home" on the right, where the question about leaving the park has "stay". A late second click then can't make the
            // player leave.
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "留下", OnBtnClickAction = () => { } },
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "返航", OnBtnClickAction = StartTripHome },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
        // The question closes by itself once it no longer applies: the player is ashore or
        // missing, or the boat is already on its way home.
        AutoClose.When(question, () => GameManager.Instance.selfPlayer is not { IsInBoat: true } || Sea is { CurrentInGotoBase: true });
    }

    protected override void OnEnable()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<EWeapon>(EventType.SelfBoatWeaponChange, OnWeaponChange);
        events.AddListener<bool>(EventType.SelfBoatAttackStateChange, OnAttackStateUpdate);
        events.AddListener<bool>(EventType.SelfBoatGotoBaseStateChange, OnGotoBaseStateUpdate);
        events.AddListener<int>(EventType.SelfBoatHpChange, OnHpChange);
        // Leaving the boat closes the controls, as does leaving the scene.
        events.AddListener(EventType.OnSelfQuitBoat, CloseAndRelease);
        events.AddListener<Vector3>(EventType.TouchClick, OnTouchClick);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        UpdateGotoBaseTipText();
        ResumeTripHome();
        // Space acts as the weapon button, but only while that button is visible, no input has the
        // focus and no window is in front. Otherwise typing a space in a chat would toggle the
        // aim.
        if (WeaponBtnObj.IsActive && World.Input.WasPressed(Key.Space) && World.Input.Focus is null && UIRoot.Front is null) ClickWeapon();
        HandleSteeringKey(ref keyForward, Key.W, Key.Up, OnForwardBtnDown, OnForwardBtnUp);
        HandleSteeringKey(ref keyBack, Key.S, Key.Down, OnBackBtnDown, OnBackBtnUp);
        HandleSteeringKey(ref keyLeft, Key.A, Key.Left, OnLeftBtnDown, OnLeftBtnUp);
        HandleSteeringKey(ref keyRight, Key.D, Key.Right, OnRightBtnDown, OnRightBtnUp);
    }

    /// <summary>Shows how to steer, for a few seconds on the player's first trip.</summary>
    private void ShowSteeringTip()
    {
        ClientSettings.Preferences.Set(SteeringShownKey, 1);
        SteeringTip.IsActive = true;
        this.RunAfter(SteeringTime, () => SteeringTip.IsActive = false);
    }

    /// <summary>
    /// Calls a handler only when the state changes. Both keys count as one: if W is held and Up is
    /// pressed too, nothing is sent, and the release follows only when both are up.
    /// </summary>
    private void HandleSteeringKey(ref bool wasHeld, Key key, Key alternativeKey, Action onDown, Action onUp)
    {
        var isDown = World.Input.IsHeldForGame(key) || World.Input.IsHeldForGame(alternativeKey);
        if (isDown == wasHeld) return;
        wasHeld = isDown;
        (isDown ? onDown : onUp)();
    }

    private void Press(EOpCode opcode, bool pressed, SceneObject button)
    {
        // Only pressing interrupts the trip; a release never does. idleTime is left alone, so a
        // trip that the player asked for can resume later.
        if (pressed && TryBreakGotoBase()) Util.ShowFlyText("松开后继续返航", 2);
        SetBtnState(pressed, button);
        GameService.Instance.UploadBoatOperator(opcode, pressed);
    }

    private void SetBtnState(bool isHeld, SceneObject button)
    {
        // A held button shrinks to HeldScale and changes colour; a button without an Image only
        // changes size.
        button.Transform.LocalScale = new Vector3(isHeld ? HeldScale : 1);
        button.Get<Image>()?.Color = isHeld ? PressedColor : NormalColor;
    }

    /// <summary>
    /// Interrupts the automatic trip home when the player uses the controls. Returns false if the boat wasn't on its way home.
    /// </summary>
    private static bool TryBreakGotoBase()
    {
        if (Sea is not { CurrentInGotoBase: true }) return false;
        GameService.Instance.BoatGotoBase(false);
        return true;
    }

    private void ResumeTripHome()
    {
        // Counts only while a trip is wanted, the player is in a boat and the boat isn't already
        // going home.
        if (idleTime is null || Sea is not { SelfBoat: { } boat, CurrentInGotoBase: false }) return;
        // Steering restarts the wait. After 1.5 idle seconds, one steered frame sets it back to 0
        // and another 2 full seconds are needed.
        idleTime = boat.IsSteered ? 0 : idleTime + World.Time.Delta;
        if (idleTime >= ResumeDelay) StartTripHome();
    }

    private void StartTripHome()
    {
        // Zero marks the trip as wanted and restarts the count. If the trip doesn't begin,
        // ResumeTripHome therefore asks again after another ResumeDelay instead of in every frame.
        idleTime = 0;
        GameService.Instance.BoatGotoBase(true);
    }

    private void UpdateGotoBaseTipText()
    {
        if (Sea is not { CurrentInGotoBase: true }) return;
        keepTimer += World.Time.Delta;
        if (keepTimer < keepDuration) return;
        // Subtracting keeps the remainder, so the rhythm doesn't drift: 0.52 becomes 0.02, not 0.
        keepTimer -= keepDuration;
        // Wraps around, so index 3 is followed by 0.
        index = (index + 1) % gotoBaseTipContents.Length;
        GotoBaseTipText.Value = gotoBaseTipContents[index];
    }

    private void OnWeaponChange(EWeapon weapon)
    {
        WeaponBtnObj.IsActive = weapon != EWeapon.NoneWeapon;
        // A weapon without a config row leaves the previous icon in place.
        if (DoubleBoatController.GetWeaponConfig(weapon) is { } row) Util.LoadAndSetImageSprite(WeaponImg, row.WeaponIcon);
    }

    private void OnAttackStateUpdate(bool isAiming) => WeaponUsingTipObj.IsActive = isAiming;

    private void OnGotoBaseStateUpdate(bool isGoingHome)
    {
        GotoBaseTipObj.IsActive = isGoingHome;
        // The text is reset only when a trip begins, so the dots start from the first step each
        // time.
        if (!isGoingHome) return;
        (index, keepTimer) = (0, 0);
        GotoBaseTipText.Value = gotoBaseTipContents[0];
    }

    private void OnHpChange(int hp)
    {
        // With a maximum of 5, health 5 gives Stage1Color, 2 to 4 Stage2Color, and 1 or less
        // Stage3Color.
        HpFillImage.Color = hp >= MaxHp ? Stage1Color : hp > 1 ? Stage2Color : Stage3Color;
        // The cast prevents integer division: 3 of 5 fills 0.6 rather than 0.
        HpFillImage.Fill = (float)hp / MaxHp;
    }

    private void OnTouchClick(Vector3 screenPoint)
    {
        // A click is a shot only while aiming. The check also proves that Sea isn't null.
        if (currentInAttackState) Sea!.RequestAttack(screenPoint);
    }

    private void OnExitScene(SceneType next) => CloseAndRelease();

    private void CloseAndRelease()
    {
        Close();
        Release();
    }
}

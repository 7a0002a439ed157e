/*
 * Draws the state of the player's own duel from DuelDataManager and lets the player surrender.
 * OnOpened prepares the skills and places both players' displays; UpdateState then copies the
 * balloons and coins from DuelDataManager. While a round plays out, UpdateSkillImpact changes just
 * the panel's own balloon counts, so the display can follow the animation until the next
 * UpdateState. OnFrame keeps the displays in place and runs both the skill countdown and the
 * duel's clock.
 */
namespace Client;

/// <summary>Shows both players' balloons and coins, the remaining time and the skills during the player's own duel.</summary>
public sealed partial class UIDuelPanel : UITopWindow
{
    private const int DamageTime = 2000;

    public Text? TimeLimitText;
    public int MaxHP = 11;
    public Toggle[] SelfHp = [];
    public Toggle[] OtherHp = [];
    public UIRect SelfDataRoot;
    public UIRect OtherDataRoot;
    public Text SelfCoinText;
    public Text OtherCoinText;
    public UIDuelSkillDamageEffect SkillDamageEffectPrefab;

    /// <summary>
    /// The seconds part of the time last shown. It starts at -1, which no real value equals, so the
    /// first update writes the text.
    /// </summary>
    private int remainTime = -1;
    /// <summary>
    /// The Picture for which the displays were last placed. OnFrame places them again when it
    /// differs.
    /// </summary>
    private (Vector2 Size, float? View) lastPicture;

    /// <summary>
    /// The balloons shown for the player, which may differ from DuelDataManager's SelfHp between
    /// two calls of UpdateState.
    /// </summary>
    [NotASetting]
    public int CurrentSelfHp { get; private set; }

    [NotASetting]
    public int CurrentOtherHp { get; private set; }

    /// <summary>The window's size and the camera's field of view, which determine where the players appear on the screen.</summary>
    private (Vector2 Size, float? View) Picture => (World.Surface.Size, World.Visuals.MainCamera?.FieldOfView);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        InitSkillPanel();
        InitStatePanel();
        TimeLimitText?.Value = "00:00";
        // This object serves as a template: it stays hidden, and ShowSkillDamageEffect shows
        // copies of it.
        SkillDamageEffectPrefab.Object.IsActive = false;
    }

    /// <summary>Shows each player's balloons and coins above that player's head.</summary>
    public void InitStatePanel()
    {
        lastPicture = Picture;
        PlaceAbovePlayer(SelfDataRoot, GameManager.Instance.selfPlayer);
        PlaceAbovePlayer(OtherDataRoot, GameManager.Instance.GetPlayer(DuelDataManager.Instance.OtherUid));
    }

    public override void Close()
    {
        base.Close();
        OnClosed();
    }

    /// <summary>Asks the player whether they want to give up the duel.</summary>
    public void OnBackClick()
    {
        var question = UIManager.Instance.ShowSecondaryConfirm(
            "", "决斗正在进行中，是否选择投降？",
            [new() { BtnTxtInfo = "投降", OnBtnClickAction = () => GameService.Instance.DuelSurrender() }, new() { BtnTxtInfo = "留下" }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
        question?.m_SignTxt?.Value = "🏳️";
        // The question must not outlive the panel, or the player could still answer it after the
        // panel is gone.
        AutoClose.When(question, () => !IsAlive);
    }

    public void UpdateState()
    {
        var duel = DuelDataManager.Instance;
        (CurrentSelfHp, CurrentOtherHp) = (duel.SelfHp, duel.OtherHp);
        UpdateHpShow(true);
        UpdateHpShow(false);
        SelfCoinText.Value = duel.SelfCoin.ToString();
        OtherCoinText.Value = duel.OtherCoin.ToString();
    }

    /// <summary>
    /// Turns on the first toggles up to the count: with 3 balloons, toggles 0 to 2 are on and the
    /// rest are off.
    /// </summary>
    public void UpdateHpShow(bool isSelf)
    {
        var (balloons, count) = isSelf ? (SelfHp, CurrentSelfHp) : (OtherHp, CurrentOtherHp);
        for (var i = 0; i < balloons.Length; i++) balloons[i].IsOn = i < count;
    }

    /// <summary>Shows how many balloons a skill has taken from a player or given back.</summary>
    /// <param name="uid">The player whose balloons have changed.</param>
    /// <param name="balloonChange">The number of balloons. It is negative if they were lost.</param>
    public void UpdateSkillImpact(long uid, int balloonChange)
    {
        var isSelf = uid == DataManager.Instance.uid;
        // Changes of 0 and players outside this duel have nothing to show here.
        if (balloonChange == 0 || (!isSelf && uid != DuelDataManager.Instance.OtherUid)) return;
        // The count stays between 0 and MaxHP, but the effect below shows the full change: 10
        // balloons plus 3 gives 11, with a change of 3 displayed.
        if (isSelf) CurrentSelfHp = Math.Clamp(CurrentSelfHp + balloonChange, 0, MaxHP);
        else CurrentOtherHp = Math.Clamp(CurrentOtherHp + balloonChange, 0, MaxHP);
        UpdateHpShow(isSelf);
        ShowSkillDamageEffect((isSelf ? SelfDataRoot : OtherDataRoot).Offset, balloonChange);
    }

    public void ShowSkillDamageEffect(Vector2 uiPosition, int balloonChange)
    {
        var shown = SkillDamageEffectPrefab.Object.CopyTo(Object);
        // The copy is made from a hidden object, so it has to be switched on.
        shown.IsActive = true;
        shown.Get<UIDuelSkillDamageEffect>()!.SetDamage(balloonChange);
        shown.Get<UIRect>()!.Offset = uiPosition;
        shown.DestroyAfter(DamageTime);
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    /// <summary>
    /// Keeps a disabled panel from reacting to ExitScene; OnEnable registers it again.
    /// </summary>
    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (Picture != lastPicture) InitStatePanel();
        UpdateSelectSkillCountdown();
        UpdateEndTimeLimit();
    }

    /// <summary>
    /// Leaves the display where it is if there is no player or camera. Without a head object, the
    /// player's own position is used.
    /// </summary>
    private void PlaceAbovePlayer(UIRect root, Player? player)
    {
        if (player is null || World.Visuals.MainCamera is not { } camera) return;
        var head = player.GetAvatarHeadObj()?.Transform.Position ?? player.Transform.Position;
        var point = camera.ToScreen(head + Vector3.UnitY);
        // Keeps the whole display on the screen. On a surface 1000 wide, a display 200 wide may be
        // offset by at most 400 to either side.
        var maxOffset = (World.Surface.Size - root.Size) / 2;
        root.Offset = Vector2.Clamp(Get<UIRect>()!.FromSurface(new Vector2(point.X, point.Y)), -maxOffset, maxOffset);
    }

    private void UpdateEndTimeLimit()
    {
        if (TimeLimitText is null) return;
        // The time left in whole seconds, held at 0 once the duel's time is up. For example,
        // 125,000 ms gives 125, shown as 2:05.
        var left = Math.Max(0, DuelDataManager.Instance.DuelEndTimeStamp - TimeUtil.GetServerTimeStampToMilliseconds_FromCache()) / 1000;
        var seconds = (int)(left % 60);
        // Skips rewriting the text in frames where the seconds haven't changed.
        if (seconds == remainTime) return;
        remainTime = seconds;
        TimeLimitText.Value = $"{left / 60}:{seconds:00}";
    }

    private void OnExitScene(SceneType next)
    {
        Close();
        Release();
    }
}

namespace Client;

/// <summary>
/// A boat for two, who each work one engine. The client of one of them moves it for everybody; all others follow what they
/// hear of it.
/// </summary>
public sealed partial class Boat : AdvanceComponent, IHasInteractiveTip
{
    public int ID;
    public SoundSource? SeaSwellAudio;

    /// <summary>The wake, while the boat moves.</summary>
    public Particles? BoatMovePs;

    private Body body;
    private TableBoat_Ship? boatConfig;
    private Vector3 originPos;
    private Quaternion originRot;

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(Object, Global.TAG_Boat)];

    public string Name => boatConfig?.Name ?? "Unknown";

    public Color BoatMainColor { get; private set; } = Color.White;

    public Vector3 OriginPos => originPos;

    /// <summary>The server's view of the boat.</summary>
    public BoatData boatData { get; private set; } = new();

    /// <summary>Two players are known to sit in the boat.</summary>
    public bool IsBoating { get; private set; }

    /// <summary>The boat is sinking.</summary>
    public bool IsDeath { get; private set; }

    private static DoubleBoatController? Sea => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController;

    private static long OwnUid => DataManager.Instance.uid;

    public void StartBoating()
    {
        IsBoating = true;
        leftAcceleration = rightAcceleration = currentSpeed = 0;
        leftPlayerForward = leftPlayerBack = rightPlayerForward = rightPlayerBack = false;
        body.IsKinematic = false;
        syncDelta = SyncInterval;
    }

    /// <summary>Empty again, the boat lies at its mooring as in the beginning.</summary>
    public void QuitBoating()
    {
        DeathRoutine?.Stop();
        DeathRoutine = null;
        if (boatData.Hp < 1 && IsSelfBoat) TellWhoSankIt();
        IsBoating = IsSelfBoat = IsLeftPlayerInBoat = IsRightPlayerInBoat = IsDeath = false;
        UpShiftFactor = 1;
        ShowBare();
        RemoveShieldBuffEffect();
        RemoveDashEffect();
        ExitHitRotateState();
        ShowEngine(leftEngineAnim, 0);
        ShowEngine(rightEngineAnim, 0);
        body.IsKinematic = true;
        Transform.Position = originPos;
        Transform.Rotation = originRot;
        BoatMovePs?.Stop(clear: true);
        boatData = new BoatData();
    }

    protected override void OnCreate()
    {
        RightSeatTrans = FindPart("sit1 (1)");
        LeftSeatTrans = FindPart("sit2 (1)");
        WeaponTrans = FindPart("Weapon");
        Weapons = [.. Object.GetAllBelow<BoatWeapon>(inactiveToo: true)];
        (originPos, originRot) = (Transform.Position, Transform.Rotation);
        body = Get<Body>()!;
        body.IsKinematic = true;
        boatConfig = TableManager.Instance.GetBoat_ShipByID(ID);
        if (Color.TryParse(boatConfig?.ColorStr, null, out var color)) Paint(color);
        ShowBare();
        // No two rock alike.
        Object.Find("Afloat")?.Get<Animator>()?.Speed = 0.8f + 0.05f * ID;
    }

    protected override void OnEnable()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<DefProto.SCBoatOperatePush.Types.Data>(EventType.SelfBoatOperatorUpdate, OnPlayerOperatorUpdate);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    protected override void OnDisable() => EventDispatcher.Forget(this);

    protected override void OnFrame()
    {
        HitRotateStateUpdate();
        if (!IsBoating) return;
        DealInput();
        ShowMoving();
    }

    protected override void OnStep() => MoveUpdate();

    /// <summary>Whoever looks away hands the helm to their partner.</summary>
    protected override void OnAppPause(bool paused)
    {
        if (paused && IsSelfController) GameService.Instance.BoatTransferLeader();
    }

    private Transform FindPart(string name) => Object.FindBelow(name)?.Transform ?? Transform;

    /// <summary>Gives the hulls of all levels the boat's own colour.</summary>
    private void Paint(Color color)
    {
        BoatMainColor = StartColor = color;
        foreach (var model in BoatModels)
            if (model.Get<Model>() is { } hull) hull.Color = color;
    }

    private void ShowBare()
    {
        OnHpChange(0, false);
        OnLevelChange(1, false);
        HideWeapon(0);
    }

    private void TellWhoSankIt()
    {
        var text = $"您已被{Sea?.GetBoatByID(killerBoat)?.Name}击沉";
        GameManager.Instance.AskWhenFree(this, () => UIManager.Instance.ShowSecondaryConfirm(
            "", text, [new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "确定" }], UIMsgSecondaryConfirm.ShowBtnEnum.Blue)
            ?.m_SignTxt?.Value = "🌊");
    }

    private void AskToExit() => GameService.Instance.OnSendCSFacilityExit(FacilityType.Tboat, ID);
}

/*
 * Runs a boat's life from mooring to trip and back. OnCreate collects the parts and remembers the
 * mooring pose, StartBoating hands the body to physics, and QuitBoating clears the trip's state
 * and puts the boat back. During a trip, OnFrame handles the spin, input and effects, while OnStep
 * moves the boat. The body is kinematic at the mooring and also during a spin, when the rotation
 * is set directly.
 */
namespace Client;

/// <summary>A boat for two players in the park's sea battle. Each player controls one engine.</summary>
public sealed partial class Boat : AdvanceComponent, IHasInteractiveTip
{
    public int ID;
    public SoundSource? SeaSwellAudio;

    /// <summary>The wake behind the moving boat.</summary>
    public Particles? BoatMovePs;

    private Body body;
    private TableBoat_Ship? boatConfig;
    private Vector3 originPos;
    private Quaternion originRot;

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(Object, Global.TAG_Boat)];

    public string Name => boatConfig?.Name ?? "Unknown";

    public Color BoatMainColor { get; private set; } = Color.White;

    public Vector3 OriginPos => originPos;

    /// <summary>The boat's crew, position and health, as last known to the server.</summary>
    public BoatData boatData { get; private set; } = new();

    /// <summary>Whether two players are using the boat.</summary>
    public bool IsBoating { get; private set; }

    /// <summary>Whether the boat is sinking.</summary>
    public bool IsDeath { get; private set; }

    private static DoubleBoatController? Sea => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController;

    private static long OwnUid => DataManager.Instance.uid;

    public void StartBoating()
    {
        IsBoating = true;
        // Clears speed and input left over from an earlier trip, so that the boat starts at rest.
        leftAcceleration = rightAcceleration = currentSpeed = 0;
        leftPlayerForward = leftPlayerBack = rightPlayerForward = rightPlayerBack = false;
        body.IsKinematic = false;
        syncDelta = SyncInterval;
    }

    /// <summary>Resets the boat after a trip, and returns it to its mooring.</summary>
    public void QuitBoating()
    {
        // Stopped first, so that the sinking can't go on with a boat that is back at its mooring.
        DeathRoutine?.Stop();
        DeathRoutine = null;
        // Must come before IsSelfBoat is cleared and boatData is replaced, because both decide
        // whether the message appears.
        if (boatData.Hp < 1 && IsSelfBoat) ShowSunkMessage();
        IsBoating = IsSelfBoat = IsLeftPlayerInBoat = IsRightPlayerInBoat = IsDeath = false;
        UpShiftFactor = 1;
        ResetAppearance();
        RemoveShieldBuffEffect();
        RemoveDashEffect();
        // IsBoating is already false here, so this ends a spin without restoring its start
        // rotation or releasing the body to physics.
        ExitHitRotateState();
        AnimateEngine(leftEngineAnim, 0);
        AnimateEngine(rightEngineAnim, 0);
        body.IsKinematic = true;
        Transform.Position = originPos;
        Transform.Rotation = originRot;
        BoatMovePs?.Stop(clearParticles: true);
        // Starts again from 0 health and level 0, so that the values of the next trip count as
        // changes and are applied.
        boatData = new BoatData();
    }

    protected override void OnCreate()
    {
        // The part named sit1 is the right seat, and sit2 the left one.
        RightSeatTrans = FindPart("sit1 (1)");
        LeftSeatTrans = FindPart("sit2 (1)");
        WeaponTrans = FindPart("Weapon");
        // Includes inactive objects, because a hidden weapon is an inactive one. ResetAppearance
        // below needs this list to hide them.
        Weapons = [.. Object.GetAllBelow<BoatWeapon>(inactiveToo: true)];
        (originPos, originRot) = (Transform.Position, Transform.Rotation);
        body = Get<Body>()!;
        body.IsKinematic = true;
        boatConfig = TableManager.Instance.GetBoat_ShipByID(ID);
        if (Color.TryParse(boatConfig?.ColorStr, null, out var color)) PaintHulls(color);
        ResetAppearance();
        // Each boat rocks at its own speed. Otherwise, the moored boats would all move in unison.
        Object.Find("Afloat")?.Get<Animator>()?.Speed = 0.8f + 0.05f * ID;
    }

    protected override void OnEnable()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<DefProto.SCBoatOperatePush.Types.Data>(EventType.SelfBoatOperatorUpdate, OnPlayerOperatorUpdate);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        HitRotateStateUpdate();
        if (!IsBoating) return;
        DealInput();
        UpdateMovementEffects();
    }

    protected override void OnStep() => MoveUpdate();

    /// <summary>Hands the boat to the other player's client when this client is paused.</summary>
    protected override void OnAppPause(bool paused)
    {
        if (paused && IsSelfController) GameService.Instance.BoatTransferLeader();
    }

    /// <summary>
    /// Falls back to the boat's own transform, so a model that lacks the part still gives a usable
    /// place.
    /// </summary>
    private Transform FindPart(string name) => Object.FindBelow(name)?.Transform ?? Transform;

    private void PaintHulls(Color color)
    {
        // StartColor is set too, since the hull returns to it after a spin. Without a readable
        // colour in the table, both stay white.
        BoatMainColor = StartColor = color;
        foreach (var model in BoatModels)
            if (model.Get<Model>() is { } hull) hull.Color = color;
    }

    /// <summary>
    /// Leaves the boat with no balloons, the first model and no weapon. It passes false so that
    /// nothing bursts or flashes, and it doesn't touch boatData or send events.
    /// </summary>
    private void ResetAppearance()
    {
        OnHpChange(0, false);
        OnLevelChange(1, false);
        HideWeapon(0);
    }

    private void ShowSunkMessage()
    {
        // The text is built now rather than when the question is shown, so a later change of
        // killerBoat doesn't alter it.
        var text = $"您已被{Sea?.GetBoatByID(killerBoat)?.Name}击沉";
        GameManager.Instance.AskWhenFree(this, () => UIManager.Instance.ShowSecondaryConfirm(
            "", text, [new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "确定" }], UIMsgSecondaryConfirm.ShowBtnEnum.Blue)
            ?.m_SignTxt?.Value = "🌊");
    }

    private void RequestTripEnd() => GameService.Instance.OnSendCSFacilityExit(FacilityType.Tboat, ID);
}

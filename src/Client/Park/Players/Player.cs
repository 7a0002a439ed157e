using System.Collections;

namespace Client;

/// <summary>A player or resident in a scene: their character, and what the server has sent about them.</summary>
public abstract partial class Player : AdvanceComponent
{
    private const float Grab_Max_Distacne = 1.6f;
    protected const float Grab_Action_Time_Seconds = 1;
    private const float Default_Radius = 0.3f;
    private const float BeatBackSpeed = 8;
    private const float BeatBackTime = 0.5f;
    private const float DefaultReach = 15;

    private readonly List<(double End, float Ratio)> slowEffects = [];

    protected readonly float MoveSpeed = 4;
    protected readonly float SpeedChangeRate = 10;
    protected readonly float RotationSmoothTime = 0.12f;
    protected CapsuleCharacter _controller;
    protected float _speed;
    protected float _targetRotation;
    protected float _rotationVelocity;
    protected float _verticalVelocity;
    protected bool grounded;
    protected bool skipMoveUpdate;
    private readonly SharedFlag moved = new();
    private readonly SharedFlag collisionsOff = new();
    protected double lastGrabTime;
    protected Routine? gloveBeatBackRoutine;

    private readonly float jumpTimeout = 0.5f;
    private readonly float jumpHeight = 1.2f;
    private readonly float gravity = -15;
    private readonly float initVerticalVelocity = -4;
    private float _jumpTimeoutDelta;

    public bool isSelf { get; private protected set; }

    public PlayerData playerData { get; } = new();

    /// <summary>The direction in which the player wants to walk, as seen on the screen.</summary>
    [NotASetting]
    public Vector2 moveVector { get; set; }

    [NotASetting]
    public Vector2 lookVector { get; set; }

    [NotASetting]
    public bool jumpFlag { get; set; }

    [NotASetting]
    public PlayerTip? playerTip { get; private set; }

    /// <summary>When the character appeared, in milliseconds of server time.</summary>
    public long initTime { get; private set; }

    public int initJoinIndex { get; private set; }

    /// <summary>Whether the character always counts as standing on the ground, as in duels and ceremonies.</summary>
    public virtual bool forceGrounded => IsInDuel || IsInCpFlow;

    [NotASetting]
    public bool IsInDuel { get; set; }

    [NotASetting]
    public bool IsInDuelPunish { get; set; }

    /// <summary>Creates a character that doesn't belong to a player yet.</summary>
    public static Player createPlayerCharacter(bool isSelf, bool isSimple, int avatarIndex)
    {
        var thing = new SceneObject("player") { Tag = Global.TAG_PLAYER, Layer = Layer.GetOrCreate("Player") };
        var controller = thing.Add<CapsuleCharacter>();
        controller.Center = new Vector3(0, 0.65f, 0);
        controller.Radius = Default_Radius;
        controller.Height = 1.2f;
        Player player = isSelf ? thing.Add<SelfPlayer>() : thing.Add<OtherPlayer>();
        player._controller = controller;
        // In scenes with obstacles, the player's character must be able to find paths.
        if (player is SelfPlayer self
            && SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.MainScene or SceneType.StageScene)
            self.AgentInit();
        return player;
    }

    public virtual void InitData(bool ctrlByNet, DefProto.Player dat)
    {
        initTime = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        initJoinIndex = GameManager.Instance.debugPlayerJoinIndex;
        ApplyTransform(dat.Transform);
        ApplyState(dat.State);
        ApplyItems(dat.Item);
        playerData.avatar = dat.Avatar;
        playerData.nick_name = dat.NickName;
        playerData.uid = dat.Uid;
        playerData.titile = dat.Title;
        playerData.isMale = dat.IsMale;
        playerData.eliminateLevel = dat.EliminateLevel;
        SetAvatar(dat.Avatar, false);
        (_targetRotation, _speed, _verticalVelocity) = (playerData.rotation, playerData.speed, playerData.speedV);
        setPosition(playerData.position);
        Transform.LocalRotation = Angle.YawToRotation(playerData.rotation);
        Object.Name = isSelf ? "selfPlayer" : playerData.nick_name;
        if (isSelf) EventDispatcher.Instance.DispatchEvent(EventType.SelfPlayerFirstSetPosition);
        if (playerTip is null && ResourceManager.Instance.LoadSceneObject(UIDef.UIPlayerTip)?.Get<PlayerTip>() is { } tip)
        {
            playerTip = tip;
            tip.InitData(this);
            GameManager.Instance.mainUI?.AddPlayerTip(tip);
        }
        CreatePetDog(dat);
    }

    /// <summary>Applies an update from the server. The player's own position is left out, because this client knows it best.</summary>
    public virtual void UpdateData(DefProto.SyncPlayer dat)
    {
        if (!isSelf) ApplyTransform(dat.Transform);
        ApplyState(dat.State);
        ApplyItems(dat.Item);
        if (dat.Title.Length == 0) return;
        playerData.titile = dat.Title;
        playerTip?.SetPlayerTitle();
    }

    public void SetName(string name)
    {
        playerData.nick_name = name;
        playerTip?.SetPlayerTitle();
    }

    /// <summary>Tells the local player that this player has left.</summary>
    public void ShowLeftMessage() => Util.ShowFlyText($"{playerData.nick_name}离开了", 3);

    public void setPosition(Vector3 pos) => Transform.LocalPosition = pos;

    public abstract void ForceSetPosition(Vector3 pos);

    public abstract void ForceSetRotation(float rotation);

    /// <summary>Turns the character to a position at once.</summary>
    public void Face(Vector3 position) => ForceSetRotation(Angle.GetYaw(position - Transform.Position));

    /// <summary>The ride that the character is on. Only some rides set it, such as boats and cannons.</summary>
    public FacilityType OwnFacility { get; set; }

    public virtual bool IsInFacility() =>
        SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && ParkDataManager.Instance.IsInFacility(playerData.uid);

    /// <summary>Whether the character can't walk, whatever the player does.</summary>
    public virtual bool IsFrozen => !syncWithService;

    /// <summary>Whether the character can't be knocked back.</summary>
    protected virtual bool IsImmovable => !syncWithService;

    /// <summary>Knocks the character back after a punch with a boxing glove, and turns it to the attacker.</summary>
    public void BeatBackByGlove(Vector3 hitDir)
    {
        gloveBeatBackRoutine?.Stop();
        if (IsInFacility() || IsInDuel || IsInChair) return;
        ForceSetRotation(Angle.GetYaw(-hitDir));
        GloveAction();
        gloveBeatBackRoutine = StartRoutine(KnockBack(hitDir));
    }

    protected bool syncWithService => !moved.IsSet;

    /// <summary>Stops applying positions from the server, because something else moves the character.</summary>
    /// <param name="by">What moves the character, or null for a seat.</param>
    public void PauseSyncWithService(object? by = null) => moved.Set(by ?? this, true);

    public void ContinueSyncWithService(object? by = null)
    {
        moved.Set(by ?? this, false);
        if (syncWithService) OnSyncContinued();
    }

    /// <summary>Whether the character is sitting on something that carries it.</summary>
    public bool IsCarried { get; private set; }

    /// <summary>The ride or object that the character's seat belongs to, or null if they don't sit.</summary>
    public SceneObject? Carrier => !IsCarried ? null : isRideHorse ? Object.Parent : Object.Parent?.Parent;

    /// <summary>Attaches the character to a seat, which then carries it.</summary>
    public void SetHangingPoint(Transform parent)
    {
        IsCarried = true;
        Object.SetParent(parent.Object);
        Transform.ResetLocalTransform();
    }

    public void ClearHangingPoint()
    {
        IsCarried = false;
        Object.SetParent(GameManager.Instance.CharacterParent, keepPlace: true);
        Transform.LocalScale = Vector3.One;
    }

    /// <summary>Turns the character's collisions on or off.</summary>
    /// <param name="requester">The object that needs the collisions off. They stay off until no object needs this any more.</param>
    public void SetCollisionsEnabled(bool isEnabled, object requester)
    {
        collisionsOff.Set(requester, !isEnabled);
        _controller.Enabled = !collisionsOff.IsSet;
    }

    public float GetCurrentMaxSpeed()
    {
        slowEffects.RemoveAll(slow => slow.End <= World.Time.RealNow);
        var speed = MoveSpeed;
        foreach (var (_, ratio) in slowEffects) speed *= ratio;
        return speed;
    }

    public void SetSlowEffectInSeconds(float durationSeconds, float speedFactor) =>
        slowEffects.Add((World.Time.RealNow + durationSeconds, speedFactor));

    public virtual bool CanGrab()
    {
        var data = DataManager.Instance;
        if (data.activityRole == ActivityRole.Host && data.activityState == ActivityState.Gaming) return false;
        return SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene || ParkDataManager.Instance.IsEnableGrabBtnClick();
    }

    /// <summary>Grabs another player.</summary>
    /// <param name="targetUID">The player's uid, or 0 for the nearest one within reach.</param>
    public void Grab(long targetUID)
    {
        if (!CanGrab()) return;
        if (targetUID == 0) targetUID = GetGrabTarget();
        lastGrabTime = World.Time.RealNow;
        GameService.Instance.GrabPlayer(targetUID);
        ShowGrabAction(targetUID);
    }

    public void ShowGrabAction(long targetUID)
    {
        PlayTriggerAnim("Grab");
        if (isSelf)
        {
            SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/Ghost/Sound/Ghost_grab.wav");
            SetSlowEffectInSeconds(1, 0.5f);
        }
        if (targetUID < 1 || GameManager.Instance.GetPlayer(targetUID) is not { } target) return;
        Face(target.Transform.Position);
        target.StaggerWhenGrabbed();
        if (!target.isSelf) return;
        target.SetSlowEffectInSeconds(1, 0.5f);
        Util.ShowFlyText($"{playerData.nick_name}抓住了你！", 2);
    }

    public bool CheckOtherPlayerCanInteractable() =>
        !ShowRefusalIf(IsInDuel, "目标玩家正在决斗中") && !ShowRefusalIf(IsInDuelPunish, "目标玩家变形中，无法互动");

    /// <summary>
    /// Whether the local player can give this player something, because they are near each other or in the same voice room.
    /// </summary>
    public bool IsInReach =>
        GameManager.Instance.selfPlayer is not { } self
            || Vector3.Distance(playerData.position, self.playerData.position)
                <= (TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.GiftHideDistance ?? DefaultReach)
            || ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(playerData.uid);

    public bool CheckSelfCanInteractable() => !ShowRefusalIf(IsInDuelPunish, "变形期间不能进行互动!") && !ShowRefusalIf(IsInDuel, "决斗中，请稍后再试");

    protected virtual bool IsOnGround => _controller.IsGrounded;

    protected abstract void rotate();

    protected abstract void move();

    /// <summary>Runs when the character can move by itself again, for example after leaving a seat.</summary>
    protected virtual void OnSyncContinued() { }

    protected virtual void CheckInChairState() { }

    protected virtual void CheckParkPlayState() { }

    protected virtual void OnChangeAvatar() { }

    protected override void OnStart() => _jumpTimeoutDelta = jumpTimeout;

    protected override void OnFrame()
    {
        UpdateVerticalVelocity();
        grounded = forceGrounded || IsOnGround;
        footsteps?.DetectLanding(grounded || IsCarried);
        PlayJumpAnim(grounded);
        rotate();
        move();
        UpdateEffects();
        CheckInChairState();
        CheckParkPlayState();
    }

    protected override void OnDestroy()
    {
        DestoryPetDog();
        if (playerTip.IsAlive())
        {
            GameManager.Instance.mainUI?.RemovePlayerTip(playerTip);
            playerTip.Object.Destroy();
        }
    }

    protected virtual IEnumerator KnockBack(Vector3 hitDir)
    {
        for (var timer = 0f; timer < BeatBackTime; timer += World.Time.Delta)
        {
            yield return null;
            if (IsImmovable || IsInFacility() || IsInDuel) yield break;
            _controller.Move(hitDir * (BeatBackSpeed * World.Time.Delta));
        }
    }

    private static bool ShowRefusalIf(bool isRefused, string reason)
    {
        if (isRefused) Util.ShowFlyText(reason);
        return isRefused;
    }

    private void ApplyTransform(DefProto.PlayerTransform? transform)
    {
        if (transform is null) return;
        if (transform.Position is { } place) playerData.position = place;
        (playerData.rotation, playerData.speed, playerData.speedV) = (transform.Rotation, transform.Speed, transform.SpeedV);
    }

    private void ApplyState(DefProto.PlayerState? state)
    {
        if (state is null) return;
        (playerData.emoji, playerData.emojiEndTime, playerData.props) = (state.Emoji, state.EmojiDeadLine, state.Props);
    }

    private void ApplyItems(DefProto.PlayerItem? item)
    {
        if (item is not null) (playerData.appleNum, playerData.bugNum) = (item.AppleNum, item.BugNum);
    }

    private void UpdateVerticalVelocity()
    {
        var delta = World.Time.Delta;
        if (!grounded)
        {
            _jumpTimeoutDelta = jumpTimeout;
            jumpFlag = false;
            _verticalVelocity = Math.Max(_verticalVelocity + gravity * delta, -50);
            return;
        }
        if (_verticalVelocity <= 0) _verticalVelocity = initVerticalVelocity;
        if (jumpFlag && _jumpTimeoutDelta <= 0)
        {
            _verticalVelocity = MathF.Sqrt(jumpHeight * -2 * gravity);
            footsteps?.Jump();
        }
        if (_jumpTimeoutDelta >= 0) _jumpTimeoutDelta -= delta;
    }

    /// <summary>Returns the uid of the nearest player whom this one can grab, or 0 if there is none.</summary>
    private long GetGrabTarget()
    {
        var data = DataManager.Instance;
        var team = data.activityState == ActivityState.Gaming ? data.GetSelfTeamData() : null;
        var (nearest, found) = (Grab_Max_Distacne, 0L);
        foreach (var (uid, other) in GameManager.Instance.OtherPlayers)
        {
            if (team?.Players.Any(mate => mate.PlayerId == uid) == true) continue;
            var offset = other.Transform.Position - Transform.Position;
            var distance = offset.Length();
            if (distance >= nearest || Vector3.Dot(Maths.Normalize(offset), Transform.Forward) <= 0.5f) continue;
            (nearest, found) = (distance, uid);
        }
        return found;
    }
}

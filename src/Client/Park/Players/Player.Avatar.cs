/*
 * Loads the model for an avatar ID, puts it under the player's scene object and drives its
 * animator. SetAvatar and SetDuelPunishAvatar both look up a table row, download the model first
 * if it is incomplete, and hand it to SetModel, which replaces the old model and refreshes the
 * cached parts, the collision capsule and the animator. A new model knows nothing of the old one's
 * state, so SetAvatar then replays the remembered poses and shows the effects again. The animator
 * is null until the first model is set, and animator calls are skipped until then.
 */
namespace Client;

/// <summary>The model of a character, and its animations.</summary>
public abstract partial class Player
{
    private SceneObject? avatarHeadObj;
    private Footsteps? footsteps;
    /// <summary>
    /// The pose flags outlive the model, so that SetAvatar can replay the poses, and they tell
    /// SetPosture which poses to end.
    /// </summary>
    private bool isSitDown;
    private bool isRideHorse;
    private bool m_IsLie;

    protected Animator? _animator { get; private set; }

    public int avatarID { get; private set; }

    [NotASetting]
    public SceneObject? avatarObject { get; private set; }

    [NotASetting]
    public SceneObject? avatarFootObj { get; private set; }

    [NotASetting]
    public SceneObject? avatarFlagContainer { get; private set; }

    [NotASetting]
    public SceneObject? avatarBasketballObj { get; private set; }

    public float radius { get; private set; } = Default_Radius;

    [NotASetting]
    public Action? shootAction { get; set; }

    [NotASetting]
    public Action? shootIdleAction { get; set; }

    public bool IsPlaySitDownAnim => isSitDown;

    public bool IsPlayRideAnim => isRideHorse;

    /// <summary>
    /// Searched in the current model at every call, so the result changes as soon as SetModel
    /// assigns avatarObject.
    /// </summary>
    public SceneObject? TwoHandThrowPointObj => avatarObject?.FindBelow("Eliminate");

    public SceneObject? GetAvatarHeadObj() => avatarHeadObj;

    /// <summary>
    /// A head at 1.5 on a model scaled by 0.8 gives 1.2. Without a head, the height is 0.
    /// </summary>
    public float GetPlayerHeight() => avatarHeadObj is { } head ? head.Transform.LocalPosition.Y * avatarObject!.Transform.LocalScale.Y : 0;

    /// <summary>Shows the character with another avatar. An unknown ID gives them the first avatar.</summary>
    /// <param name="forceReload">Whether to load the model again even if the avatar is the same.</param>
    public void SetAvatar(int avatarID, bool forceReload)
    {
        // During a duel transformation, avatarID still holds the player's own avatar although
        // another model is visible, so bringing that avatar back needs forceReload.
        if (avatarObject is not null && this.avatarID == avatarID && !forceReload) return;
        // Stored before any early return, because the download callback compares against it and a
        // choice made while transformed must not be lost.
        playerData.avatar = this.avatarID = avatarID;
        // While the loser of a duel is transformed, don't show the new avatar yet.
        if (IsInDuelPunish) return;
        var table = TableManager.Instance;
        var row = table.GetAvatarByID(Util.FixAvatarID(avatarID)) ?? table.GetAvatarByID(Global.AvatarMinID);
        if (row?.Prefab is { } prefab && !AvatarDownloadController.Instance.CheckAvatarComplete(prefab))
        {
            AvatarDownloadController.Instance.DownloadAvatar(prefab, () =>
            {
                // The player may have left or chosen another avatar during the download. The
                // reload is forced because avatarID already equals this ID.
                if (IsAlive && this.avatarID == avatarID) SetAvatar(avatarID, true);
            });
            if (isSelf) Util.ShowFlyText("开始下载皮肤");
            // An existing model stays until the download ends. A character without one goes on, so
            // that the first avatar can stand in if this one doesn't load.
            if (avatarObject is not null) return;
        }
        var model = ResourceManager.Instance.LoadSceneObject(row?.Prefab ?? "")
            ?? ResourceManager.Instance.LoadSceneObject(table.GetAvatarByID(Global.AvatarMinID)?.Prefab ?? "");
        if (model is null) return;
        SetModel(model, row!.Radius);
        // The trail hangs on the player's object, not on the model, so it survives the change and
        // only needs the new height.
        UpdateTrailEffectPos();
        // The team is unchanged, so without forcing, SetGhostChaseFlag would return early and the
        // new model would have no flag.
        SetGhostChaseFlag(ghostCamp, true);
        if (isSitDown) PlaySitDownAnimation(true);
        if (isRideHorse) PlayRideAnimation(true);
        if (m_IsLie) PlayLieAnimation(true);
        if (hasChallengeCup) ShowChallengeCupEffect();
        if (runnerColor is { } color) ShowParkourMatchEffect(color);
        OnChangeAvatar();
    }

    /// <summary>Transforms the loser of a duel.</summary>
    /// <param name="transformationId">The ID of the transformation.</param>
    public void SetDuelPunishAvatar(int transformationId)
    {
        // Leaves avatarID and playerData.avatar alone, so the player's own choice is still known
        // afterwards.
        if (TableManager.Instance.GetDuelPunishAvatarByID(transformationId) is not { Prefab: { } prefab } row) return;
        if (!AvatarDownloadController.Instance.CheckAvatarComplete(prefab))
        {
            AvatarDownloadController.Instance.DownloadAvatar(prefab, () =>
            {
                // By the time the model is downloaded, the loser may have their own avatar again.
                if (IsAlive && IsInDuelPunish) SetDuelPunishAvatar(transformationId);
            });
            return;
        }
        if (ResourceManager.Instance.LoadSceneObject(prefab) is not { } model) return;
        SetModel(model, row.Radius);
        SoundManager.Instance.PlayEffectMusic(row.Sound ?? "", range: 20, position: Transform.Position);
        OnChangeAvatar();
    }

    /// <summary>
    /// OnFrame passes this every frame, so a new model gets it without a replay.
    /// </summary>
    public void PlayJumpAnim(bool isGrounded) => _animator?.SetBool("Grounded", isGrounded);

    public void PlaySitDownAnimation(bool sitDown)
    {
        isSitDown = sitDown;
        SetPoseAnimation("SitDown", sitDown);
    }

    public void PlayLieAnimation(bool isLie)
    {
        // Without an animator, neither the flag nor the capsule's IsLying changes.
        if (_animator is null) return;
        m_IsLie = _controller.IsLying = isLie;
        SetPoseAnimation("Lie", isLie);
    }

    public void PlayRideAnimation(bool ride)
    {
        isRideHorse = ride;
        SetPoseAnimation("RideHorse", ride);
    }

    /// <summary>Makes the character's face laugh, whatever the body is doing.</summary>
    public void Laugh(float seconds) => avatarObject?.GetBelow<Face>()?.Laugh(seconds);

    public void PlayDieAnimation() => PlayTriggerAnim("Die");

    public void ForcePlayIdleAnimation() => ForcePlayAnim("Idle", 0, 0);

    public void EnterBasketballIdle() => ForcePlayAnim("Basketball_idle", 0, 0);

    public void ExitBasketballIdle() => ForcePlayAnim("Movement", 0, 0);

    public void PlayBasketballShotAnim() => ForcePlayAnim("Basketball_shot", 0, 0);

    public void WinAction() => PlayTriggerAnim("Win");

    public void LoseAction() => PlayTriggerAnim("Lose");

    public void HammerAction() => PlayTriggerAnim("Hammer");

    public void GloveAction() => PlayTriggerAnim("Glove");

    public void Throw()
    {
        PlayTriggerAnim("ThrowInput");
        if (isSelf) SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/Eliminate/Sound/Throw.mp3");
    }

    public void ShowPickUpAction()
    {
        PlayTriggerAnim("PickUp");
        if (isSelf) SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/Eliminate/Sound/Eliminate.mp3");
    }

    public void PlayTriggerAnim(string triggerName) => _animator?.SetTrigger(triggerName);

    public void ResetTriggerAnim(string triggerName) => _animator?.ResetTrigger(triggerName);

    public void PlayBoolAnim(string animationName, bool isActive) => _animator?.SetBool(animationName, isActive);

    public void ForcePlayAnim(string animationName, int layer, float normalizedTime) =>
        _animator?.Play(animationName, layer, normalizedTime);

    public void Shoot() => shootAction?.Invoke();

    public void ShootIdle() => shootIdleAction?.Invoke();

    /// <summary>
    /// The animator gets half the speed, so walking at 4 sets 2.
    /// </summary>
    private protected void SetWalkAnimationSpeed(float speed) => _animator?.SetFloat("MoveSpeed", speed * 0.5f);

    private void SetPoseAnimation(string poseName, bool isActive)
    {
        _animator?.SetBool(poseName, isActive);
        // Cuts off whatever plays on layer 0 instead of waiting for a transition. SetPosture only
        // ends poses whose flag is set.
        if (!isActive) _animator?.Play("Movement", 0, 0);
    }

    private void SetModel(SceneObject model, float collisionRadius)
    {
        // Read before avatarObject changes, while the lookup still finds the old hands. The array
        // is a copy, because SetParent changes the children during the loop.
        var (oldModel, carried) = (avatarObject, TwoHandThrowPointObj?.Children.ToArray() ?? []);
        avatarObject = model;
        // Move the things that the character carries into the hands of the new model.
        foreach (var thing in carried) thing.SetParent(TwoHandThrowPointObj);
        // Must come after the move above, or the carried things would be destroyed with the old
        // model.
        Util.DestroySceneObject(oldModel);
        model.SetParent(Object);
        model.Transform.LocalPosition = default;
        model.Transform.LocalRotation = Quaternion.Identity;
        model.Add<AvatarObject>().Player = this;
        avatarHeadObj = model.Find("head");
        avatarFootObj = model.Find("foot");
        avatarFlagContainer = model.FindBelow("Flag");
        avatarBasketballObj = model.FindBelow("Basketball");
        radius = collisionRadius;
        // Needs the head found above, since the height is derived from it.
        var height = GetPlayerHeight();
        _controller.Radius = collisionRadius;
        _controller.Height = height;
        // Keeps the capsule's bottom 0.05 above the character's origin: a height of 1.2 puts the
        // center at 0.65, as in createPlayerCharacter.
        _controller.Center = new Vector3(0, height / 2 + 0.05f, 0);
        _animator = model.Get<Animator>();
        footsteps = model.Add<Footsteps>();
    }
}

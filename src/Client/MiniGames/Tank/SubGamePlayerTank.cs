/*
 * Moves the player's own tank by MoveVector, and the other player's tank along the server's
 * positions through MoveByNet. The trigger callbacks ask the server for touched props and keep the
 * list of ice tiles under the own tank, which MoveByLocal reads for extra speed and sliding.
 * UpdateData shows or removes the buff effects and stores the buff that stops the tank. IsSelfTank
 * must be set before InitData, which already depends on it.
 */
using DefProto;
using FaceTo = DefProto.TankBattle.Types.FaceTo;

namespace Client;

/// <summary>The tank of one of the two players in a tank battle.</summary>
public sealed class SubGamePlayerTank : SubGameTank, ITriggerListener
{
    private const string GetPropAudioPath = SubGameTankBattle.Folder + "Sound/GetBonus.wav";
    private const string SignEffectPath = SubGameTankBattle.Folder + "Effects/Cursor";
    private const string SelfProtectFXPath = SubGameTankBattle.Folder + "Tank/Thunder2";
    private const string OtherProtectFXPath = SubGameTankBattle.Folder + "Tank/Thunder";
    private const string StunFXPath = SubGameTankBattle.Folder + "Effects/stun";
    private const int ProtectBuff = 3;
    private const int TeammateHarmBuff = 6;
    private const float SignDuration = 5;
    private const float _iceEffectFactor = 1.2f;
    /// <summary>
    /// How long a slide on ice lasts after the player stops steering, in seconds.
    /// </summary>
    private const float _iceEffectKeepDuration = 0.5f;

    /// <summary>
    /// IDs of the ice tiles that the tank touches. It can touch several at once, so the ice effect
    /// ends when the last one is left.
    /// </summary>
    private readonly List<long> _collideIces = [];
    private SceneObject? _teammateHarmEffect;
    private SceneObject? _protectEffect;
    private bool _hasTeammateHarmBuff;
    private float _iceEffectKeepTimer;

    /// <summary>The direction in which the player is steering.</summary>
    [NotASetting]
    public Vector2 MoveVector { get; set; }

    [NotASetting]
    public bool IsSelfTank { get; set; }

    private bool _hasIceEffect => _collideIces.Count > 0;

    public override bool ControlBySelf() => IsSelfTank;

    public override void UpdateData(TankBattle.Types.Tank receivedTank)
    {
        base.UpdateData(receivedTank);
        // Runs for the own tank too, although the base method skips the server's position and
        // facing for it.
        UpdateBuff(receivedTank);
    }

    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (!_startRunning || !IsSelfTank || _subGame is not { TankCanAction: true }) return;
        if (other.Object.GetAbove<SubGameTankProp>() is { } prop)
        {
            // Only asks for the prop. Its object stays on the field until UpdateProps gets a push
            // that no longer lists it.
            GameService.Instance.TankBattleTakeProp(prop.Uid, _ => SoundManager.Instance.PlayEffectMusic(GetPropAudioPath));
            return;
        }
        if (GetIceTileUid(other) is { } ice && !_collideIces.Contains(ice)) _collideIces.Add(ice);
    }

    void ITriggerListener.OnTriggerExit(Collider other)
    {
        // Doesn't check whether tanks may act, so a tile left during a pause is still dropped.
        // Removing an ID that isn't listed does nothing.
        if (GetIceTileUid(other) is { } ice) _collideIces.Remove(ice);
    }

    protected override void OnInitData()
    {
        if (!IsSelfTank || ResourceManager.Instance.LoadSceneObject(SignEffectPath) is not { } sign) return;
        sign.Add<SubGameTankSignEffect>().Setup(Transform, SignDuration, new Vector3(0, 1, -0.5f));
    }

    protected override bool CanFire() => _startRunning;

    /// <summary>
    /// Stops at the reported position, without driving ahead of it as enemies do.
    /// </summary>
    protected override void MoveToTarget() => DriveToward(tankData.Position);

    protected override void OnStep()
    {
        if (!_startRunning || _subGame is not { TankCanAction: true }) return;
        if (!IsSelfTank)
        {
            MoveByNet();
            return;
        }
        // Moves first, so that a report that is due carries the position reached in this step.
        MoveByLocal();
        SyncPosition();
    }

    /// <summary>Plays the engine sound of the player's own tank. Other tanks are silent.</summary>
    protected override void OnFrame()
    {
        if (!IsSelfTank) return;
        var isOn = _subGame is { TankCanAction: true };
        _goAudioObj?.IsActive = isOn && _isMoving;
        _idleAudioObj?.IsActive = isOn && !_isMoving;
    }

    private static long? GetIceTileUid(Collider collider) =>
        collider.Object.GetAbove<SubGameTankMapItem>()?.ItemData is { ItemType: TankBattle.Types.MapItemType.Ice } ice ? ice.Uid : null;

    private void MoveByLocal()
    {
        // Tested first, so that the buff blocks both steering and sliding.
        if (_hasTeammateHarmBuff)
        {
            _isMoving = false;
        }
        else if (MoveVector.LengthSquared() >= 1e-10f)
        {
            _isMoving = true;
            // Refilled at each steered step, even off the ice, so a full slide is ready whenever
            // steering stops on ice.
            _iceEffectKeepTimer = _iceEffectKeepDuration;
            ChangeDirection(GetFacing(MoveVector));
            Turn();
            Drive(tankData.Speed * (_hasIceEffect ? _iceEffectFactor : 1));
        }
        else if (_hasIceEffect)
        {
            if (_iceEffectKeepTimer <= 0) return;
            Turn();
            // The slide slows down with the time left: at speed 2 with 0.25 of 0.5 seconds left,
            // it is 2 * 1.2 * 0.5 = 1.2 tiles per second.
            Drive(tankData.Speed * _iceEffectFactor * Math.Clamp(_iceEffectKeepTimer / _iceEffectKeepDuration, 0, 1));
            _iceEffectKeepTimer -= World.Time.Step;
        }
        else
        {
            _isMoving = false;
            // Even at speed 0, this call pushes the tank out of an enemy that it overlaps.
            Drive(0);
        }
    }

    /// <summary>
    /// The longer axis wins, and a tie goes to the horizontal one: (0.3, -0.8) gives down, and
    /// (0.5, 0.5) gives right.
    /// </summary>
    private static FaceTo GetFacing(Vector2 direction) => MathF.Abs(direction.Y) > MathF.Abs(direction.X)
        ? direction.Y > 0 ? FaceTo.Ftup : FaceTo.Ftdown
        : direction.X > 0 ? FaceTo.Ftright : FaceTo.Ftleft;

    private void UpdateBuff(TankBattle.Types.Tank receivedTank)
    {
        var isProtected = receivedTank.Buff.Any(buff => buff.Type == ProtectBuff);
        _hasTeammateHarmBuff = receivedTank.Buff.Any(buff => buff.Type == TeammateHarmBuff);
        ShowEffect(ref _protectEffect, isProtected, IsSelfTank ? SelfProtectFXPath : OtherProtectFXPath);
        ShowEffect(ref _teammateHarmEffect, _hasTeammateHarmBuff, StunFXPath);
    }

    /// <summary>
    /// Brings an effect in line with its buff. The loaded object is kept in the caller's field, so
    /// further updates with the same buff load nothing. If loading fails, the field stays null and
    /// the next update tries again.
    /// </summary>
    private void ShowEffect(ref SceneObject? effect, bool isActive, string effectPath)
    {
        if (!isActive)
        {
            Util.DestroySceneObject(effect);
            effect = null;
        }
        else if (effect is null && (effect = ResourceManager.Instance.LoadSceneObject(effectPath)) is { } made)
        {
            // Read before the parent changes and written back afterwards, so that the prefab's own
            // offset and rotation apply relative to look.
            var (place, turn) = (made.Transform.LocalPosition, made.Transform.LocalRotation);
            made.SetParent(look);
            (made.Transform.LocalPosition, made.Transform.LocalRotation) = (place, turn);
        }
    }
}

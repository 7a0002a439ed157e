/*
 * Holds what a player's own dog and other players' dogs share in the park: the capsule that moves
 * them, gravity, actions with their sounds, and the last synchronized movement data. On each
 * frame, OnFrame updates the vertical speed and then calls rotate and move, which the subclasses
 * implement. Subclasses read syncWithService and skipMoveUpdate to decide whether to move or send
 * anything. OnCreate must have added the capsule before ForceSetPosition or OnFrame runs.
 */
using DefProto;

namespace Client;

/// <summary>The base class of dogs that accompany their owners in the park.</summary>
public abstract class ParkPetDogBase : PetDogBase
{
    public const float Default_Radius = 0.36f;
    public const int NoAction = -1;

    private const int Bark = 1001;
    private const int Sniff = 1002;
    private const string BarkSound = "Assets/Art_Demo/Environment/PetHome/Sound/Dog_Bark.mp3";
    private const string SniffSound = "Assets/Art_Demo/Environment/PetHome/Sound/sniff.mp3";
    private const float SoundRange = 6;
    private const float Gravity = -15;
    private const float GroundedFallSpeed = -4;
    private const float MaxFallSpeed = -50;

    protected const float SpeedChangeRate = 10;
    protected const float RotationSmoothTime = 0.12f;

    protected CapsuleCharacter _controller { get; private set; } = null!;

    protected float _speed { get; set; }

    protected float _targetRotation { get; set; }

    protected float _verticalVelocity { get; set; }

    protected bool grounded { get; private set; } = true;

    protected PetDogUpdateData m_PetDogUpdateData { get; } = new();

    protected bool syncWithService { get; private set; } = true;

    protected bool skipMoveUpdate { get; set; }

    /// <summary>
    /// The base class may leave the dog without a model, and then there is nothing to align or to
    /// strip of colliders.
    /// </summary>
    public override void SetShowModel(PetAspect? modelData)
    {
        base.SetShowModel(modelData);
        if (modelObj is not { } model) return;
        model.Transform.LocalRotation = Quaternion.Identity;
        // Disable the colliders of the dog's parts. In the park, one collider for the whole dog is enough.
        foreach (var collider in model.GetAllBelow<Collider>(inactiveToo: true)) collider.Enabled = false;
    }

    public virtual void PlayBarking() => PlayActionAnimation("Barking", BarkSound);

    public virtual void PlaySmell() => PlayActionAnimation("ParkAction1", SniffSound);

    public void PlayParkActionEffectSound(TablePetActions action)
    {
        if (!string.IsNullOrEmpty(action.AudioPath))
            SoundManager.Instance.PlayEffectMusic(action.AudioPath, range: SoundRange, position: Transform.Position);
    }

    public virtual void UpdateData(SCPetUpdate update)
    {
        if (update.Transform is not { } transform) return;
        // A missing position keeps the previous one, while rotation and both speeds are
        // overwritten by every update that has a transform.
        if (transform.Position is { } place) m_PetDogUpdateData.position = place;
        (m_PetDogUpdateData.rotation, m_PetDogUpdateData.speed, m_PetDogUpdateData.speedV) =
            (transform.Rotation, transform.Speed, transform.SpeedV);
    }

    public virtual void PauseSyncWithService() => syncWithService = false;

    public virtual void ContinueSyncWithService() => syncWithService = true;

    /// <summary>
    /// Takes a position in the parent's space and converts it for the capsule, which is teleported
    /// in world space. The flag keeps the next move from adding to the jump.
    /// </summary>
    public virtual void ForceSetPosition(Vector3 position)
    {
        skipMoveUpdate = true;
        _controller.Teleport(Transform.Parent?.ToWorld(position) ?? position);
        _speed = 0;
    }

    protected abstract void rotate();

    protected abstract void move();

    protected override void OnCreate()
    {
        _controller = Object.Add<CapsuleCharacter>();
        _controller.Slope = 40;
        _controller.Step = 0.15f;
        _controller.Skin = 0.08f;
        // The centre lies 0.36 + 0.04 = 0.40 above the object's origin, so the radius of 0.36 ends
        // 0.04 above it.
        _controller.Center = new Vector3(0, Default_Radius + 0.04f, 0);
        _controller.Radius = Default_Radius;
        _controller.Height = 0;
    }

    protected override void OnFrame()
    {
        // On the ground the speed is held at -4, which keeps pressing the capsule down. In the air
        // it drops by 15 per second, so one second after leaving the ground it is -19, and it
        // stops falling further at -50.
        if (grounded && _verticalVelocity <= 0) _verticalVelocity = GroundedFallSpeed;
        else if (!grounded) _verticalVelocity = Math.Max(_verticalVelocity + Gravity * World.Time.Delta, MaxFallSpeed);
        // Read after the vertical speed is set, so that speed rests on the ground contact of the
        // frame before. Rotation comes before movement because a dog moves along its new heading.
        grounded = _controller.IsGrounded;
        rotate();
        move();
    }

    /// <summary>Plays an action other than walking or running, for example barking.</summary>
    /// <param name="onEnded">Runs when the action has ended.</param>
    protected void PlayParkAction(int action, Action? onEnded = null)
    {
        // Barking and sniffing go through the virtual methods, so an override also takes effect
        // here. Only actions found in the table run onEnded; an unknown id does nothing.
        if (action == Bark) PlayBarking();
        else if (action == Sniff) PlaySmell();
        else if (TableManager.Instance.GetPetActionsByID(action) is { } row) PlayActionAnimation(row, onEnded);
    }

    protected static int BarkID => Bark;

    protected static int SniffID => Sniff;

    private void PlayActionAnimation(TablePetActions row, Action? onEnded)
    {
        PlayParkActionEffectSound(row);
        // A held action is an animation flag that must be switched off again after AnimTime, while
        // a trigger fires once and needs a timer only if the caller waits for the end.
        var isHeld = row.TriggerType != (int)ActionTriggerType.Trigger;
        if (isHeld) PlayAnim(row.TriggerName, true);
        else PlayAnim(row.TriggerName);
        if (!isHeld && onEnded is null) return;
        this.RunAfter(row.AnimTime, () =>
        {
            if (isHeld) PlayAnim(row.TriggerName, false);
            onEnded?.Invoke();
        });
    }

    private void PlayActionAnimation(string trigger, string sound)
    {
        PlayAnim(trigger);
        SoundManager.Instance.PlayEffectMusic(sound, range: SoundRange, position: Transform.Position);
    }
}

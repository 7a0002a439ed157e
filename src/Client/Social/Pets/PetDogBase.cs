/*
 * Loads a dog's model, and gives subclasses its animations, turns and sounds. SetShowModel has to
 * come first, because it finds the Animator and the DogSkin, and the animation methods do nothing
 * without an Animator. TweenRotate only stores a turn, which advances when a subclass calls
 * TweenRotateUpdate in each frame. The gait flags decide whether a walk or run starts afresh, and
 * the sound fields remember a looping sound until it is stopped.
 */
using DefProto;

namespace Client;

/// <summary>The base class of all dogs. It shows the dog's model, and plays its animations and sounds.</summary>
public abstract class PetDogBase : AdvanceComponent
{
    private const int DefaultModelID = 1;
    private const int MaxMarks = 3;
    private const int SheetColumns = 4;

    private Animator? _animControl;
    private bool m_IsWalking;
    private bool m_IsRuning;
    private bool isTweening;
    private Quaternion startRot;
    private Quaternion targetRot;
    private float tweenTimer;
    private float tweenDuration;
    private bool IsPlayContinueEffectSound;
    private string? CurrentPlayEffectSoundPath;

    /// <summary>
    /// These numbers are compared with TriggerType in the action table, so they must keep matching
    /// it.
    /// </summary>
    public enum ActionTriggerType
    {
        Trigger = 0,
        Bool = 1,
    }

    [NotASetting]
    public SceneObject? modelObj { get; private set; }

    public PetAspect? DogModelData { get; private set; }

    /// <summary>
    /// Returns 0 while no dog has been set.
    /// </summary>
    public long DogModelDataUniqID => DogModelData?.Id ?? 0;

    [NotASetting]
    public SceneObject? ModelHeadObj { get; private set; }

    [NotASetting]
    public SceneObject? ModelBodyObj { get; private set; }

    [NotASetting]
    public SceneObject? ModelChinObj { get; private set; }

    [NotASetting]
    public SceneObject? ModelMouthObj { get; private set; }

    protected DogSkin? skinRender { get; private set; }

    protected Animator? AnimControl => _animControl;

    protected bool HasAnimControl => _animControl is not null;

    /// <summary>Loads the model for a dog's breed and markings, unless that dog is already shown.</summary>
    public virtual void SetShowModel(PetAspect? modelData)
    {
        // Null keeps the current dog. The same dog is loaded again only if its model is missing,
        // so a failed load is retried on the next call.
        if (modelData is null || (modelObj is not null && DogModelDataUniqID == modelData.Id)) return;
        DogModelData = modelData;
        Util.DestroySceneObject(modelObj);
        var table = TableManager.Instance;
        var usual = table.GetPetShowByID(DefaultModelID);
        // An unknown breed uses the row of breed 1, and a model that can't be loaded is replaced
        // by that breed's model below.
        var row = table.GetPetShowByID(modelData.PetId) ?? usual;
        modelObj = ResourceManager.Instance.LoadSceneObject(row?.ModelPath ?? "")
            ?? ResourceManager.Instance.LoadSceneObject(usual?.ModelPath ?? "");
        if (modelObj is not { } model) return;
        model.SetParent(Object);
        model.Transform.LocalPosition = Vector3.Zero;
        // PetDog relies on this half turn when it rotates the object away from the point that the
        // dog should face.
        model.Transform.LocalRotation = Angle.YawToRotation(180);
        (ModelHeadObj, ModelBodyObj) = (model.FindBelow("Head"), model.FindBelow("Body"));
        (ModelChinObj, ModelMouthObj) = (model.FindBelow("Chin"), model.FindBelow("Mouth"));
        _animControl = model.GetBelow<Animator>();
        skinRender = model.GetBelow<DogSkin>();
        // The skin must be found first, because this does nothing without it.
        SetDogMeshShow(modelData);
    }

    public void SetDogMeshShow(PetAspect modelData)
    {
        if (skinRender is not { } skin) return;
        // Skip shape 0, which PetDog uses for the eyelids. Blend[0] goes to shape 1, so a skin
        // with 4 shapes takes at most 3 values.
        for (var i = 0; i < modelData.Blend.Count && i < skin.ShapeCount - 1; i++) skin.SetShapeWeight(i + 1, modelData.Blend[i]);
        for (var i = 0; i < modelData.Tattoos.Count && i < MaxMarks; i++)
        {
            var mark = modelData.Tattoos[i].Id;
            // The mark's number gives its column and row on a sheet with 4 columns: mark 6 is in
            // column 2, row 1, counted from 0.
            skin.SetCoatMark($"_Info{i + 1}", new System.Numerics.Vector4(0, 0, mark % SheetColumns, mark / SheetColumns));
        }
    }

    /// <summary>
    /// Fires a trigger. The overload with a bool sets a state that lasts until it is switched off.
    /// An empty name is ignored, so a table row may leave it out.
    /// </summary>
    public void PlayAnim(string? name)
    {
        if (!string.IsNullOrEmpty(name)) _animControl?.SetTrigger(name);
    }

    public void PlayAnim(string? name, bool on)
    {
        if (!string.IsNullOrEmpty(name)) _animControl?.SetBool(name, on);
    }

    /// <param name="immediately">Whether to start the animation without a transition from the previous one.</param>
    public void PlayWalkAnim(bool walk, bool immediately) => PlayGait("Walk", walk, immediately, ref m_IsWalking, ref m_IsRuning);

    public void PlayRunAnim(bool run, bool immediately) => PlayGait("Run", run, immediately, ref m_IsRuning, ref m_IsWalking);

    public void TweenRotate(Quaternion target, float duration)
    {
        if (Transform.Rotation == target) return;
        (startRot, targetRot, tweenTimer, tweenDuration, isTweening) = (Transform.Rotation, target, 0, duration, true);
    }

    public void TweenRotateUpdate()
    {
        if (!isTweening) return;
        tweenTimer += World.Time.Delta;
        // Limit the share to 1, so that a long frame ends the turn at the target instead of going
        // past it.
        var share = Math.Clamp(tweenTimer / tweenDuration, 0, 1);
        Transform.Rotation = Quaternion.Slerp(startRot, targetRot, share);
        isTweening = share < 1;
    }

    public void PlayActionEffectSound(TablePetActions? config)
    {
        // An action without a sound returns before the fields change, so a loop that is still
        // playing can be stopped later.
        if (string.IsNullOrEmpty(config?.AudioPath)) return;
        SoundManager.Instance.PlayEffectMusic(config.AudioPath, config.ContinuePlay);
        (IsPlayContinueEffectSound, CurrentPlayEffectSoundPath) = (config.ContinuePlay, config.AudioPath);
    }

    /// <summary>Stops the sound of the current action if it plays in a loop.</summary>
    public void StopActionEffectSound()
    {
        // A sound that doesn't loop is left to finish by itself.
        if (!IsPlayContinueEffectSound) return;
        IsPlayContinueEffectSound = false;
        // PetDog also calls this when it is disabled, so check that the sound manager still
        // exists.
        if (!SoundManager.CheckNull()) SoundManager.Instance.StopEffectMusic(CurrentPlayEffectSoundPath!);
    }

    protected void StopTweenRotate() => isTweening = false;

    /// <summary>
    /// Sets the gait's parameter and, for an immediate start, jumps straight to its animation. isOn
    /// remembers that jump: a second PlayRunAnim(true, true) doesn't restart the run, but it does
    /// after PlayRunAnim(false, false) or after a walk has begun.
    /// </summary>
    private void PlayGait(string name, bool on, bool immediately, ref bool isOn, ref bool isOtherOn)
    {
        if (_animControl is not { } animator) return;
        animator.SetBool(name, on);
        if (!on)
        {
            isOn = false;
            return;
        }
        isOtherOn = false;
        // A start with a transition leaves isOn unset, so a later immediate call can still jump to
        // the animation.
        if (!immediately || isOn) return;
        animator.Play(name);
        isOn = true;
    }
}

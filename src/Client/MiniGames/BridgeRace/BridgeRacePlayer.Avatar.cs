/*
 * Loads a racer's model and keeps references to its attachment points and animators, which the
 * brick, buff and podium code uses. SetAvatar fills them in, and until it has succeeded they are
 * null and the animation calls do nothing. It can be called again during a race, as it moves the
 * carried bricks to the new model.
 */
namespace Client;

/// <summary>Controls how a racer in the bridge race looks.</summary>
public abstract partial class BridgeRacePlayer
{
    private const int DefaultAvatar = 1;

    private SceneObject? avatarObject;
    private SceneObject? avatarBackContainer;
    private SceneObject? avatarCupContainer;
    private SceneObject? buffEffectContainer;
    private Animator? _anim;
    /// <summary>
    /// Sits on the model's "Man" child and plays the flicker of an invincible racer, while _anim on
    /// the root plays the other animations.
    /// </summary>
    private Animator? _subAnim;
    private SceneObject? cupObject;

    /// <summary>Returns the object on the racer's back that holds their bricks.</summary>
    public SceneObject? GetBackNode() => avatarBackContainer;

    public void SetAvatar(int avatarID)
    {
        if (ResourceManager.Instance.LoadSceneObject($"{SubGameBridgeRace.Folder}Man{avatarID}") is not { } loaded)
        {
            // Falls back once: if model 7 is missing, model 1 is tried. If that is missing too,
            // the racer keeps the current model, and the check prevents endless recursion.
            if (avatarID != DefaultAvatar) SetAvatar(DefaultAvatar);
            return;
        }
        // Destroyed only at the end, after the bricks have left its back node, so that they don't
        // go with it.
        var old = avatarObject;
        avatarObject = loaded;
        loaded.ChangeParent(Object, reset: false);
        loaded.Transform.LocalPosition = default;
        loaded.Transform.LocalRotation = Quaternion.Identity;
        avatarBackContainer = loaded.FindChild("ndBack");
        avatarCupContainer = loaded.FindChild("GobletPoint");
        buffEffectContainer = loaded.FindChild("Buff");
        _anim = loaded.Get<Animator>();
        _subAnim = loaded.FindChild("Man")?.Get<Animator>();
        _anim?.SetBool("Grounded", true);
        foreach (var brick in brickList) brick.Object.SetParent(avatarBackContainer);
        Util.DestroySceneObject(old);
    }

    /// <summary>Puts the racer on the podium after the race.</summary>
    public void SetHangingPoint(Transform podiumPlace) => Object.ChangeParent(podiumPlace.Object, reset: true);

    public void ClearHangingPoint()
    {
        // Keeps the racer where they stand on the podium. The scale is then reset, because keeping
        // the place can leave one that made up for the podium's.
        Object.SetParent(subGame?.CharacterParent, keepPlace: true);
        Transform.LocalScale = Vector3.One;
    }

    public void PlayCelebrateAnimation(int animationNumber)
    {
        // Other numbers are ignored.
        if (animationNumber is 1 or 2) _anim?.SetBool($"Celebrate{animationNumber}", true);
    }

    public void LookUpAtCamera() => _anim?.SetBool("LookUp", true);

    /// <summary>Puts the cup for a rank into the racer's hand.</summary>
    /// <param name="rank">The rank, or 0 to take the cup away.</param>
    public void AddCupInHand(int rank)
    {
        // The previous cup goes first, so that repeated calls don't leave two in the hand.
        Util.DestroySceneObject(cupObject);
        cupObject = rank < 1 ? null : ResourceManager.Instance.LoadSceneObject($"{SubGameBridgeRace.Folder}RewardCup{rank}");
        cupObject.ChangeParent(avatarCupContainer, reset: true);
    }

    public void SetNameTipOffsetY(float offsetY)
    {
        if (playerTip.IsAlive()) playerTip.SetExtraOffsetY(offsetY);
    }
}

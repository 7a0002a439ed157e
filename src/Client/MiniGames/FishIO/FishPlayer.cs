using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>A fish that a player controls.</summary>
public sealed class FishPlayer : FishBase
{
    private const float Loudness = 0.8f;

    private SubGameVirtualJoystick? joystick;

    [NotASetting]
    public bool IsSelf { get; private set; }

    [NotASetting]
    public bool IsTeamMate { get; private set; }

    private protected override bool CanTurbo => true;

    public override bool ControlBySelf() => IsSelf;

    public override void Init(Fish data)
    {
        IsSelf = data.PlayerId == DataManager.Instance.uid;
        IsTeamMate = data.PlayerId == FormTeamDataManager.Instance.PartnerUid;
        base.Init(data);
        if (!IsSelf || World.FindFirst<SubGameVirtualJoystick>() is not { } found) return;
        joystick = found;
        SoundManager.Instance.Play("splash");
        // If the player is already holding the space key, the new fish swims faster from the beginning.
        Turbo(World.Input.IsHeldForGame(Key.Space));
        found.joystickOutputEvent += HandleInput;
        found.doubleClickEvent.Add(OnDoubleClick);
        found.releaseEvent.Add(OnReleaseJoystick);
    }

    /// <summary>Steers the fish with the joystick. When the player lets go of the joystick, the fish keeps its direction.</summary>
    public void HandleInput(Vector2 joystickDirection)
    {
        if (joystickDirection.LengthSquared() >= 1e-10f) moveDirection = Maths.Normalize(joystickDirection);
    }

    public void OnDoubleClick() => Turbo(true);

    public void OnReleaseJoystick()
    {
        if (turboIsOn) Turbo(false);
    }

    public override void OnKillFish()
    {
        if (!IsSelf) return;
        PlatformCompatManager.Instance.Vibrate(1);
        SoundManager.Instance.PlayEffectMusic(SubGameFishIO.KillFishAudioPath, volume: Loudness);
    }

    public override void OnTakeProp(int propType)
    {
        if (IsSelf && TableManager.Instance.GetFishIO_PropsByID(propType)?.TakeAudioPath is { Length: > 0 } sound)
            SoundManager.Instance.PlayEffectMusic(sound, volume: Loudness);
    }

    private protected override void OnEnergyUseOut()
    {
        if (IsSelf) Util.ShowFlyText("能量耗尽!!!");
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!IsSelf) return;
        // The space key makes the fish swim faster, because keyboard players can't double-tap the joystick.
        if (World.Input.WasPressed(Key.Space) && World.Input.IsHeldForGame(Key.Space)) Turbo(true);
        if (World.Input.WasReleased(Key.Space)) Turbo(false);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (!joystick.IsAlive()) return;
        joystick.joystickOutputEvent -= HandleInput;
        joystick.doubleClickEvent.Remove(OnDoubleClick);
        joystick.releaseEvent.Remove(OnReleaseJoystick);
    }
}

namespace Client;

/// <summary>Shows the bubble around a fish with a shield, and the rings of a fish with a speed boost.</summary>
public abstract partial class FishBase
{
    private const int FlickerTime = 2000;

    private SceneObject? shieldGo;
    private SceneObject? speedUpGo;
    private bool shieldFlickerOn;

    private void ShowShieldEffect()
    {
        if (shieldGo.IsAlive() || !effectPoint.IsAlive()) return;
        shieldGo = LoadFishPart(Folder + "Prefabs/Blister.prefab", effectPoint);
        shieldGo?.Add<KeepRotation>().SetKeepRotation(Quaternion.Identity);
        shieldFlickerOn = false;
    }

    private void RemoveShieldEffect()
    {
        Util.DestroySceneObject(shieldGo);
        shieldGo = null;
        shieldFlickerOn = false;
    }

    private void ShowSpeedUpEffect()
    {
        if (!speedUpGo.IsAlive() && effectPoint.IsAlive()) speedUpGo = LoadFishPart(Folder + "Prefabs/Rings.prefab", effectPoint);
    }

    private void RemoveSpeedUpEffect()
    {
        Util.DestroySceneObject(speedUpGo);
        speedUpGo = null;
    }

    /// <summary>Makes the bubble flicker during the last two seconds of the shield.</summary>
    private void UpdateShieldEffect()
    {
        if (shieldFlickerOn || !shieldGo.IsAlive() || shieldEndTime - TimeUtil.GetServerTimeStampToMilliseconds() is < 1 or > FlickerTime)
            return;
        shieldFlickerOn = true;
        shieldGo.GetBelow<Animator>()?.Play("Flicker");
    }
}

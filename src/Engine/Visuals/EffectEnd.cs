namespace Engine;

/// <summary>What becomes of an effect's object when its last particle is gone.</summary>
public enum EffectEnd
{
    Stay,
    SwitchOff,
    Destroy,
}

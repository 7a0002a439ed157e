namespace Engine;

/// <summary>What happens to the object of a particle effect after the last particle has disappeared.</summary>
public enum EffectEnd
{
    Stay,
    SwitchOff,
    Destroy,
}

namespace Client;

/// <summary>Hammers, gloves and other things that players use on each other.</summary>
public sealed partial class PropsManager : Singleton<PropsManager>, IOnClear
{
    public void ShowPropInstantEffect(long from, long target, int prop, int amount) { }

    public void OnClear() { }
}

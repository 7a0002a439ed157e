namespace Client;

/// <summary>Hears from the clip of a box that it is open.</summary>
public sealed class JewelBoxAnim : Component
{
    public void OpenAnimEnd() => Object.GetAbove<JewelBox>()?.OpenAnimEnd();
}

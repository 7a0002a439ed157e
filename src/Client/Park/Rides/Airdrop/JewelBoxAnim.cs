namespace Client;

/// <summary>Tells a treasure box when its opening animation has ended.</summary>
public sealed class JewelBoxAnim : Component
{
    public void OpenAnimEnd() => Object.GetAbove<JewelBox>()?.OpenAnimEnd();
}

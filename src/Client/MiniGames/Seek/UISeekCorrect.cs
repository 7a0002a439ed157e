namespace Client;

/// <summary>The mark on something that was found.</summary>
public sealed class UISeekCorrect : Component
{
    private const int ShownTime = 1000;

    protected override void OnStart() => Object.DestroyAfter(ShownTime);
}

namespace Client;

/// <summary>A mark that appears for a moment where an item was found.</summary>
public sealed class UISeekCorrect : Component
{
    private const int ShownTime = 1000;

    protected override void OnStart() => Object.DestroyAfter(ShownTime);
}

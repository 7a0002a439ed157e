namespace Client;

/// <summary>What a friend has just written, at the upper edge of whatever the player does; a click answers.</summary>
public sealed class LetterStrip : TimedText
{
    private const float Duration = 8;

    public Text words;
    public Text deed;

    private Action? onClick;

    /// <summary>The newest takes the place of the one before.</summary>
    public static void Show(string words, string deed, Action onClick)
    {
        if (UIRoot.Instance.m_Notices is not { } layer || ResourceManager.Instance.LoadSceneObject(UIDef.UILetterStrip) is not { } loaded)
            return;
        foreach (var before in layer.GetAllBelow<LetterStrip>()) before.Object.Destroy();
        loaded.SetParent(layer);
        // What waits for an answer stands above what only passes.
        loaded.ChildIndex = 0;
        var strip = loaded.Get<LetterStrip>()!;
        strip.onClick = onClick;
        strip.words.Value = words;
        strip.deed.Value = deed;
        strip.SetDuration(Duration);
    }

    public void OnClickDeed()
    {
        DestroySelf();
        onClick?.Invoke();
    }
}

namespace Client;

/// <summary>A notice with a button at the top of the screen, for example to answer a new private message.</summary>
public sealed class LetterStrip : TimedText
{
    private const float Duration = 8;

    public Text words;
    public Text deed;

    private Action? onClick;

    /// <summary>Shows a notice, which replaces the previous one.</summary>
    /// <param name="buttonText">The text on the button.</param>
    /// <param name="onClick">Runs when the player clicks the button.</param>
    public static void Show(string message, string buttonText, Action onClick)
    {
        if (UIRoot.Instance.m_Notices is not { } layer || ResourceManager.Instance.LoadSceneObject(UIDef.UILetterStrip) is not { } loaded)
            return;
        foreach (var previous in layer.GetAllBelow<LetterStrip>()) previous.Object.Destroy();
        loaded.SetParent(layer);
        // Put this notice above the others, because it is the only one that players can answer.
        loaded.ChildIndex = 0;
        var strip = loaded.Get<LetterStrip>()!;
        strip.onClick = onClick;
        strip.words.Value = message;
        strip.deed.Value = buttonText;
        strip.SetDuration(Duration);
    }

    public void OnClickDeed()
    {
        DestroySelf();
        onClick?.Invoke();
    }
}

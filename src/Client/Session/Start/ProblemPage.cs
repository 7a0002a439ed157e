namespace Client;

/// <summary>Says why the game can't begin, and what else the player may do.</summary>
public sealed class ProblemPage : Component
{
    public Text words;
    public Button another;

    /// <summary>The player has read it.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The player opens another window instead.</summary>
    public bool WantsAnother { get; private set; }

    public void Show(string text, bool canOpenAnother)
    {
        words.Value = text;
        another.Object.IsActive = canOpenAnother;
    }

    public void OnClickAnother() => IsDone = WantsAnother = true;

    public void OnClickClose() => IsDone = true;
}

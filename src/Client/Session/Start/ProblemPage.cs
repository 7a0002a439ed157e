namespace Client;

/// <summary>Tells the player why the game can't start, and what they can do instead.</summary>
public sealed class ProblemPage : Component
{
    public Text words;
    public Button goOn;
    public Text way;

    /// <summary>Whether the player has closed the page.</summary>
    public bool IsDone { get; private set; }

    public bool HasChosenAlternative { get; private set; }

    /// <param name="alternativeLabel">The label of a second button, which continues in another way. Null hides the button.</param>
    public void Show(string problem, string? alternativeLabel)
    {
        words.Value = problem;
        way.Value = alternativeLabel ?? "";
        goOn.Object.IsActive = alternativeLabel is not null;
    }

    public void OnClickGoOn() => IsDone = HasChosenAlternative = true;

    public void OnClickClose() => IsDone = true;
}

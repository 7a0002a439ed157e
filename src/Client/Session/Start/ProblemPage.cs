namespace Client;

/// <summary>Says why the game can't begin, and what else the player may do.</summary>
public sealed class ProblemPage : Component
{
    public Text words;
    public Button goOn;
    public Text way;

    /// <summary>The player has read it.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The player takes the other way.</summary>
    public bool GoesOn { get; private set; }

    /// <param name="other">Where the player can go on; none for nowhere.</param>
    public void Show(string text, string? other)
    {
        words.Value = text;
        way.Value = other ?? "";
        goOn.Object.IsActive = other is not null;
    }

    public void OnClickGoOn() => IsDone = GoesOn = true;

    public void OnClickClose() => IsDone = true;
}

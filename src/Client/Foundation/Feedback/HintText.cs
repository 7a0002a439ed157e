namespace Client;

/// <summary>A short message that floats up and disappears.</summary>
public sealed class HintText : TimedText
{
    public Text? m_Text;

    public void ShowText(string description)
    {
        if (m_Text is { } text) text.Value = description;
    }
}

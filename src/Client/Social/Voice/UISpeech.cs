/*
 * Hands typed text to AsrManager as if it had been heard, from the button or the Enter key, and
 * empties the field each time.
 */
namespace Client;

/// <summary>Takes typed words in the place of spoken ones.</summary>
public sealed class UISpeech : UITopWindow
{
    public InputField input;

    public void OnClickSay()
    {
        var phrase = input.Value;
        input.Value = "";
        if (phrase.Length > 0) AsrManager.Instance.Hear(phrase);
    }

    public override void Close()
    {
        OnClosed();
        Release();
    }

    /// <summary>Enter says it.</summary>
    protected override void OnAfterFrame()
    {
        // Empty input is ignored, and so is Enter while something holds the focus.
        if (World.Input.Focus is not null || !World.Input.Frame.Strokes.Contains(Key.Enter) || input.Value.Length == 0) return;
        OnClickSay();
        input.Focus();
    }
}

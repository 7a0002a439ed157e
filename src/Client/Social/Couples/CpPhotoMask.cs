namespace Client;

/// <summary>The names on the picture of a couple, with a camera that sees nothing else.</summary>
public sealed class CpPhotoMask : Component
{
    public TextInWorld p1NameText;
    public TextInWorld p2NameText;
    public TextInWorld oneNameText;
    public Camera uiCamera;

    public void UpdateName(string p1Name, string p2Name, string oneName) =>
        (p1NameText.Text, p2NameText.Text, oneNameText.Text) = (p1Name, p2Name, oneName);
}

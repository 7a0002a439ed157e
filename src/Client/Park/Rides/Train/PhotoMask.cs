namespace Client;

/// <summary>What is written over the pictures of a ride: who took part.</summary>
public sealed class PhotoMask : Component
{
    public TextInWorld p1NameText;
    public TextInWorld p2NameText;
    public TextInWorld oneNameText;
    public Camera uiCamera;

    public void UpdateName(string p1Name, string p2Name, string oneName) =>
        (p1NameText.Text, p2NameText.Text, oneNameText.Text) = (p1Name, p2Name, oneName);
}

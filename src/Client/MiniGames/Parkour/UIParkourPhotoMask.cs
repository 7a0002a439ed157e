namespace Client;

/// <summary>The names, the time and the title that are drawn over the photo at the finish of a parkour race.</summary>
public sealed class UIParkourPhotoMask : Component
{
    public TextInWorld p1NameText;
    public TextInWorld p2NameText;
    public TextInWorld oneNameText;
    public TextInWorld m_TimeTxt;
    public TextInWorld m_Title;
    public Camera uiCamera;

    public void UpdateName(string leftName, string rightName, string separator, string time, string title) =>
        (p1NameText.Text, p2NameText.Text, oneNameText.Text, m_TimeTxt.Text, m_Title.Text) = (leftName, rightName, separator, time, title);
}

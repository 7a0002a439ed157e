namespace Client;

/// <summary>A member of a team in the result.</summary>
public sealed class UIFishIOSettleRankItemPlayer : Component
{
    private const int NameLength = 10;

    public Image? HeadIcon;
    public Text? NameText;

    private readonly FishHeadPicture picture = new();

    public void SetData(string url, string name)
    {
        if (HeadIcon is { } icon) picture.Show(icon, url);
        NameText?.Value = Util.GetAbbreviationName(name, NameLength);
    }
}

namespace Client;

/// <summary>A member of a team in the result.</summary>
public sealed class UIFishIOSettleRankItemPlayer : Component
{
    private const int NameLength = 10;

    public Image? HeadIcon;
    public Text? NameText;

    public void SetData(string url, string name)
    {
        FormTeamDataManager.Instance.ShowHeadPic(HeadIcon, url);
        NameText?.Value = Util.GetAbbreviationName(name, NameLength);
    }
}

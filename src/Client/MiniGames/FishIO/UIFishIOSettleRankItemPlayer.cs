namespace Client;

/// <summary>A team member in the ranking after a match in the fish arena.</summary>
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

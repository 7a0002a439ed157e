namespace Client;

/// <summary>A team member in the ranking after a match in the fish arena.</summary>
public sealed class UIFishIOSettleRankItemPlayer : Component
{
    private const int NameLength = 10;

    public Image? HeadIcon;
    public Text? NameText;

    public void SetData(string photoUrl, string playerName)
    {
        FormTeamDataManager.Instance.ShowHeadPic(HeadIcon, photoUrl);
        NameText?.Value = Util.GetAbbreviationName(playerName, NameLength);
    }
}

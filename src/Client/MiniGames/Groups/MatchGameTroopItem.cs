/*
 * Shows the players of one team in rows copied from a template. SetData stores the team's data and
 * fills the rows, and later CommonTeamUpdate events for that team fill them again from
 * CommonTeamController. The component listens only while it is enabled.
 */
namespace Client;

/// <summary>Shows a team's members and free places in the panel of a match group.</summary>
public sealed class MatchGameTroopItem : Component
{
    public Text? m_TroopTitileTxt;
    public PlayerItem m_PlayerItemTemplate;

    private readonly List<PlayerItem> m_PlayerItemList = [];
    private MatchGameTroopItemData? m_MatchGameTroopItemData;

    public void SetData(MatchGameTroopItemData? data)
    {
        if (data is null) return;
        m_MatchGameTroopItemData = data;
        m_TroopTitileTxt?.Value = data.TitleInfo;
        SetPlayerInfo(data.PlayerList);
    }

    public void SetPlayerInfo(List<long> playerUids)
    {
        var template = m_PlayerItemTemplate.Object;
        template.IsActive = false;
        // Existing rows are reused, so only missing ones are copied. Without data the comparison
        // with null is false and nothing is copied.
        while (m_PlayerItemList.Count < m_MatchGameTroopItemData?.PlayerNum)
        {
            var copy = template.CopyTo(template.Parent);
            copy.IsActive = true;
            m_PlayerItemList.Add(copy.Get<PlayerItem>()!);
        }
        // A place without a player gets uid 0. With two rows and the list [7], the rows get 7 and
        // 0.
        foreach (var (index, item) in m_PlayerItemList.Index()) item.SetPlayerData(playerUids.ElementAtOrDefault(index));
    }

    public void OnClickInvite() => m_MatchGameTroopItemData?.InviteAction?.Invoke();

    public void OnTeamUpdate(long teamID)
    {
        if (m_MatchGameTroopItemData?.TeamID == teamID && CommonTeamController.Instance.GetTeamByTeamID(teamID) is { } team)
            SetPlayerInfo(team.PlayerIDs);
    }

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener<long>(EventType.CommonTeamUpdate, OnTeamUpdate);
        // Catch up on changes that were made while the component was disabled.
        if (m_MatchGameTroopItemData is { } data) OnTeamUpdate(data.TeamID);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    public sealed class MatchGameTroopItemData
    {
        public string TitleInfo = "";
        public List<long> PlayerList = [];
        public Action? InviteAction;
        public int PlayerNum;
        public long TeamID;
    }
}

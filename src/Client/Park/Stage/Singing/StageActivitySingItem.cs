namespace Client;

/// <summary>A singer in the results of a singing contest, with their votes, fireworks, bouquets and grade.</summary>
public sealed class StageActivitySingItem : Component
{
    public Image head;
    public Text m_TitileTxt;
    public Text m_CurrentVoteTxt;
    public Text m_CurrentFireworkTxt;
    public Text bouquets;
    public Text grade;

    public void Show(long singerUid, StageSingActivityData data)
    {
        var player = GameManager.Instance.GetPlayer(singerUid)?.playerData;
        m_TitileTxt.Value = player?.nick_name ?? "";
        if (player is not null) Util.ShowHeadPic(head, player.avatar);
        m_CurrentVoteTxt.Value = $"当前票数{data.CurrentVote}";
        m_CurrentFireworkTxt.Value = $"烟花{data.CurrentFirework}";
        bouquets.Value = $"花束{data.Bouquets}";
        grade.Value = data.Grade is { } points ? $"{points}分" : "";
    }
}

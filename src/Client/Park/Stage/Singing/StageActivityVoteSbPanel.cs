namespace Client;

/// <summary>A window where the contest host votes for a singer.</summary>
public sealed class StageActivityVoteSbPanel : StagePlayersPanel
{
    public Text m_RemainingVoteTxt;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ShowRemainingVotes();
    }

    public void OnClickVote()
    {
        if (!HasSelectedSinger()) return;
        // Ignore double clicks, because they would use up two votes.
        World.Ui.CausingButton?.IgnoreClicksWhile(() => false);
        Util.ShowFlyText(Contest.TryVoteFor(SelectedUid) ? $"已投给 {SelectedName}" : "您已经进行过投票了", HintTime);
        ShowRemainingVotes();
    }

    private void ShowRemainingVotes() => m_RemainingVoteTxt.Value = $"剩余票数 {Contest.RemainingVotes}";
}

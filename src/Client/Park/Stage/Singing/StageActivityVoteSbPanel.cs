namespace Client;

/// <summary>A window where the contest host votes for a singer.</summary>
public sealed class StageActivityVoteSbPanel : StagePlayersPanel
{
    public Text m_RemainingVoteTxt;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ShowRemaining();
    }

    public void OnClickVote()
    {
        if (!HasSelectedSinger()) return;
        // Make the button ignore double clicks. Other buttons do so until the server answers, but votes aren't sent to the server.
        World.Ui.CausingButton?.IgnoreClicksWhile(() => false);
        Util.ShowFlyText(Contest.Vote(SelectedUid) ? $"已投给 {SelectedName}" : "您已经进行过投票了", HintTime);
        ShowRemaining();
    }

    private void ShowRemaining() => m_RemainingVoteTxt.Value = $"剩余票数 {Contest.RemainingVotes}";
}

namespace Client;

/// <summary>
/// Asks players who start a park from another computer whether they are its former owner, or a friend who has taken it over.
/// </summary>
public static class ParkOwnerQuestion
{
    private static IHostApp Host => ClientSettings.Current.HostApp;

    /// <returns>Whether the player must answer first. Only in this case, the callback runs after the answer.</returns>
    public static bool AskIfNeeded(Action onAnswered)
    {
        if (Host.PossibleOwnerName is not { } name) return false;
        UIManager.Instance.ShowMsgBox($"这座乐园是{name}的。\n你就是{name}吗？", "不是|就是我", button =>
        {
            if (button is 0) Answer(false);
            else UIManager.Instance.ShowMsgBox(
                $"那就接着当{name}：形象、金币、伙伴和信都还在。\n没点错吧？", "没错|点错了", sure => Answer(sure is 0 ? true : null));
        });
        return true;

        void Answer(bool? isFormerOwner)
        {
            if (isFormerOwner is { } answer) Host.AnswerOwnerQuestion(answer);
            // Former owners keep the name that they had in this park.
            if (isFormerOwner is true) HostAppInfo.Instance.nick_name = name;
            onAnswered();
        }
    }
}

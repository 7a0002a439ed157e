namespace Client;

/// <summary>
/// Asks whether the player is the former owner of a park that comes from another computer. They may also be a friend who has taken over the
/// park.
/// </summary>
public static class ParkOwnerQuestion
{
    private static IHostApp Host => ClientSettings.Current.HostApp;

    /// <summary>Asks the question if necessary. If it isn't, returns false without running the callback.</summary>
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

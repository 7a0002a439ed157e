/*
 * Receives the account and current nickname as RenameData, and sends the edited text to the server
 * when the player confirms. The window closes once the server accepts the nickname. After a
 * refusal it stays open with the text, so the player can change it.
 */
namespace Client;

/// <summary>Lets the player give a friend a nickname, which only the player sees.</summary>
public sealed class UIRenamePanel : UISubPopWindow<UIRenamePanel.RenameData>
{
    public InputField input;

    private string account = "";

    protected override void OnOpened(RenameData? arg)
    {
        if (arg is not { } data) return;
        account = data.Account;
        input.Value = data.NoteName;
        input.Focus();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "social_remark"), ("param1", account));
    }

    public void OnClickEnsure()
    {
        var notes = input.Value;
        var session = SocialSessionDataManager.Instance.GetDataUid(account);
        var fields = new Dictionary<string, string> { ["ui_name"] = "social_remark", ["param1"] = session?.Name ?? "", ["param2"] = notes };
        // The previous nickname is tracked only if there was one, so a missing param3 means a
        // first nickname.
        if (session?.PersonInfo?.Notes is { Length: > 0 } before) fields["param3"] = before;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, fields);
        GameService.Instance.OnCSSocialFriendNotes(account, notes, () =>
        {
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("ui_name", "remark"));
            // The reply may arrive after the player has closed the window, so only a living one is
            // closed.
            if (IsAlive) Close();
            Util.ShowFlyText("修改成功");
        }, (code, message) => Util.ShowFlyText(code == "OBE-019" || message == "uncomfortable content" ? "不可使用违禁词汇！" : "修改失败"));
    }

    public sealed class RenameData
    {
        public string Account = "";

        /// <summary>The friend's current nickname, or an empty string.</summary>
        public string NoteName = "";
    }
}

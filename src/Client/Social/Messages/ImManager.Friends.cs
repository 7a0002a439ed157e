using DefProto;

namespace Client;

/// <summary>Sends and answers friend requests, and lets the player block others.</summary>
public sealed partial class ImManager
{
    /// <summary>Opens the private conversation with a friend, or sends a friend request to anyone else.</summary>
    public void Meet(long uid)
    {
        GameService.Instance.RequestFriendship(uid, reply =>
        {
            if (!reply.IsFriend)
            {
                Util.ShowFlyText("已发送好友申请", HintTime * 2);
                return;
            }
            // Remove the other player's friend request, because both are friends now.
            if (!GameManager.CheckNull()) GameManager.Instance.RemoveQuestions<ImFriendRequest>(push => push.Uid == uid);
            UISocialize.Open(reply.Account);
        }, (code, _) => Util.ShowFlyText(RefusalTexts.GetInviteeRefusal(code) ?? "暂时无法添加好友", HintTime * 2));
    }

    /// <summary>
    /// Returns whether the player has blocked someone. Always returns false in the player's own park, so that they can still ban blocked
    /// players.
    /// </summary>
    public static bool IsBlocked(long uid) => !DataManager.Instance.ownsPark && DataManager.Instance.banList.Contains(uid);

    /// <summary>
    /// Asks for confirmation before the player blocks someone. In the player's own park, this also bans them from the park.
    /// </summary>
    public static void AskToBlock(string playerName, Action onConfirmed)
    {
        var effect = DataManager.Instance.ownsPark
            ? "TA会离开你的乐园，不能再进来\n和TA同一网络的新面孔，也要你放行\n想让TA回来：点💌，再点TA旁边的“⋯”"
            : "拉黑后对方将无法进入您的语音频道\n拉黑无法撤销，请谨慎操作！";
        UIManager.Instance.ShowSecondaryConfirm(
            "", $"是否确定拉黑玩家{playerName}?\n{effect}",
            [new() { BtnTxtInfo = "算了" }, new() { BtnTxtInfo = "拉黑", OnBtnClickAction = onConfirmed }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
    }

    /// <summary>
    /// Shows a friend request. In a mini-game, this is only a short notice, because the server repeats the request later.
    /// </summary>
    internal void OnFriendRequestReceived(ImFriendRequest push)
    {
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.Normal)
            GameManager.Instance.AskWhenFree(push, () => ShowFriendRequest(push));
        // Begin with what it's about, because there may be no room for all of a long name.
        else LetterStrip.Show($"好友申请：{push.Name}", "接受", () => GameService.Instance.AnswerFriendRequest(push.Uid, true));
    }

    private static void ShowFriendRequest(ImFriendRequest push)
    {
        SoundManager.Instance.Play("invitation");
        UIManager.Instance.ShowSecondaryConfirm("好友申请", $"{push.Name} 想和你成为好友",
        [
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "算了", OnBtnClickAction = Decline },
            new UIMsgSecondaryBtnItem.SecondaryItemData
            {
                BtnTxtInfo = "接受", OnBtnClickAction = () => GameService.Instance.AnswerFriendRequest(push.Uid, true)
            },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, Decline);

        // Closing the window counts as declining. Otherwise, the same request would appear again in the next scene.
        void Decline() => GameService.Instance.AnswerFriendRequest(push.Uid, false);
    }

    internal void OnNewFriend(ImNewFriend push)
    {
        Util.ShowFlyText($"{push.Name} 成为了你的好友", 2);
        SoundManager.Instance.Play("friend");
        FetchSessions();
    }
}

using DefProto;

namespace Client;

/// <summary>How players become friends.</summary>
public sealed partial class ImManager
{
    /// <summary>Who else asks, while the player is asked something already.</summary>
    private readonly Queue<ImFriendRequest> asking = [];
    private UIMsgSecondaryConfirm? question;

    /// <summary>Writes to somebody who is a friend, and asks all others to become one.</summary>
    public void Meet(long uid)
    {
        if (IsOff) return;
        GameService.Instance.AskFriend(uid, reply =>
        {
            if (reply.IsFriend) UIManager.Instance.OpenPopWindow(UIDef.UISocialize, args: reply.Account);
            else Util.ShowFlyText("已发送好友申请", HintTime * 2);
        }, (_, _) => Util.ShowFlyText("暂时无法添加好友", HintTime * 2));
    }

    internal void OnFriendAsked(ImFriendRequest push)
    {
        if (IsOff) return;
        asking.Enqueue(push);
        if (!question.IsAlive()) ShowNextQuestion();
    }

    /// <summary>One after the other.</summary>
    private void ShowNextQuestion()
    {
        if (!asking.TryDequeue(out var request)) return;
        SoundManager.Instance.Play("invitation");
        question = UIManager.Instance.ShowSecondaryConfirm("好友申请", $"{request.Name} 想和你成为好友",
        [
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "算了", OnBtnClickAction = () => Answer(false) },
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "接受", OnBtnClickAction = () => Answer(true) },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, ShowNextQuestion);

        void Answer(bool accepts)
        {
            GameService.Instance.AnswerFriend(request.Uid, accepts);
            ShowNextQuestion();
        }
    }

    internal void OnNewFriend(ImNewFriend push)
    {
        if (IsOff) return;
        Util.ShowFlyText($"{push.Name} 成为了你的好友", 2);
        SoundManager.Instance.Play("friend");
        FetchSessions();
    }
}

/*
 * Opens the couple confirmation window in the gallery with made-up details, once without a vow and
 * once with the player's own vow filled in. Both go through Open, which sets up players and park
 * state before the window appears.
 */
using DefProto;

namespace Gallery;

public sealed class UICpConfirmSample : Sample
{
    public void ShowWithoutVow() => Open(new SCCoupleLevelDetail { TargetUid = 2, Price = 1314, AntiCpText = "写下你的宣言，等对方也写好，你们就是CP啦！" });

    public void ShowSentVow() => Open(new SCCoupleLevelDetail
    {
        TargetUid = 2,
        AntiCpText = "写下你的宣言，等对方也写好，你们就是CP啦！",
        HasMySwearWords = true,
        MySwearWords = "往后的每一趟摩天轮，都想和你一起坐。你负责发光，我负责给你撑伞，晴天一起散步，雨天一起听歌。",
    });

    private static void Open(SCCoupleLevelDetail detail)
    {
        Crowd.AddPlayers(2);
        // The pending couple state names player 1 as inviter and payer and player 2 as invitee,
        // which matches the TargetUid of 2 in both samples.
        ParkDataManager.Instance.UpdateFacilityStatePush(
            new SCFacilityStatePush { BecomeCouple = new BecomeCoupleState { InviterUid = 1, InviteeUid = 2, PayUid = 1 } });
        UIManager.Instance.OpenPopWindow(UIDef.UICpComfirm, args: detail);
    }
}

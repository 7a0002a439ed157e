namespace Client;

/// <summary>Who was chosen to come along on a ride. While choosing, the player stands still.</summary>
internal static class RidePartner
{
    /// <summary>What those read who have nobody to invite.</summary>
    public const string HowToMeet = "\n走到别人身边聊起来，就能邀请他们啦～";

    private const float HintTime = 2;

    /// <summary>The one who was chosen, if they can come; else the player hears why not and may go on.</summary>
    public static Player? Find(SelfPlayer self, List<long>? chosen)
    {
        if (!self.IsAlive()) return null;
        if (chosen is not [var uid, ..])
        {
            self.UnFreeze();
            return null;
        }
        if (GameManager.Instance.GetPlayer(uid) is not { } partner)
        {
            Refuse(self, "同伴已不在线，请重新选择同伴", HintTime);
            return null;
        }
        if (partner.CheckOtherPlayerCanInteractable()) return partner;
        self.UnFreeze();
        return null;
    }

    public static void Refuse(SelfPlayer self, string reason, float seconds)
    {
        Util.ShowFlyText(reason, seconds);
        if (self.IsAlive()) self.UnFreeze();
    }
}

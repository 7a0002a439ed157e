namespace Client;

/// <summary>Who was chosen to come along on a ride.</summary>
internal static class RidePartner
{
    /// <summary>What those read who have nobody to invite.</summary>
    public const string HowToMeet = "\n走到别人身边站一会儿，就能邀请他们啦～";

    private const float HintTime = 2;

    /// <summary>The one who was chosen, if they can come; else the player hears why not.</summary>
    public static Player? Find(List<long>? chosen)
    {
        if (chosen is not [var uid, ..]) return null;
        if (GameManager.Instance.GetPlayer(uid) is { } partner) return partner.CheckOtherPlayerCanInteractable() ? partner : null;
        Util.ShowFlyText("同伴已不在线，请重新选择同伴", HintTime);
        return null;
    }
}

namespace Client;

/// <summary>Finds the player or resident whom the local player has chosen as a companion for a ride.</summary>
internal static class RideCompanion
{
    /// <summary>A hint for players who have no one to invite. It tells them to stand near other people for a while.</summary>
    public const string HowToMeetHint = "\n走到别人身边站一会儿，就能邀请他们啦～";

    private const float HintTime = 2;

    /// <summary>Returns the chosen companion if they are available. Otherwise, tells the player why not, and returns null.</summary>
    public static Player? FindAvailableCompanion(List<long>? chosenUids)
    {
        if (chosenUids is not [var uid, ..]) return null;
        if (GameManager.Instance.GetPlayer(uid) is { } companion) return companion.CheckOtherPlayerCanInteractable() ? companion : null;
        Util.ShowFlyText("同伴已不在线，请重新选择同伴", HintTime);
        return null;
    }
}

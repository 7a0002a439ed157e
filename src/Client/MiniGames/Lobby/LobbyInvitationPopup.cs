using DefProto;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Client;

/// <summary>Asks the player whether they want to join a friend in the lobby of a mini-game.</summary>
public static class LobbyInvitationPopup
{
    public static void ShowNextInvitation()
    {
        if (DataManager.Instance.LobbyInvitation is not { } invitation) return;
        DataManager.Instance.RemovePendingInvitation(invitation);
        Show(invitation);
    }

    public static void Show(SCUserSceneInvite invitation)
    {
        var game = (SubGameType)invitation.Scene.Id;
        SoundManager.Instance.Play("invitation");
        ShowQuestion(invitation, $"{invitation.InviterName}邀请您前往{SubGameManager.GetGameName(game)}", "立即前往", "稍等一下", asSpectator: false);
    }

    /// <param name="asSpectator">Whether the player would come as a spectator.</param>
    private static void ShowQuestion(SCUserSceneInvite invitation, string question, string yesText, string noText, bool asSpectator)
    {
        ShowQuestion(
            invitation, question, yesText, noText,
            () => GameService.Instance.AnswerLobbyInvitation(
                invitation.InviterUid, true, place => JoinInviter(invitation, place), asSpectator),
            () => Decline(isFinal: asSpectator), () => Decline(isFinal: true), () => invitation.IsOver, () =>
                DataManager.Instance.RestorePendingInvitation(invitation));

        // Unless the player declines for good, they can still accept the invitation later.
        void Decline(bool isFinal) => GameService.Instance.AnswerLobbyInvitation(invitation.InviterUid, false, asSpectator: isFinal);
    }

    /// <summary>Takes the player to the inviter's lobby. If there is no seat, offers to watch the game or to open another lobby.</summary>
    private static void JoinInviter(SCUserSceneInvite invitation, Place offeredPlace)
    {
        var game = (SubGameType)invitation.Scene.Id;
        if (offeredPlace == Place.Free) GoToLobby(game);
        else if (offeredPlace != Place.WithYou)
        {
            var reason = invitation.InviterName + offeredPlace switch
            {
                Place.Full or Place.Watch => "那里已经坐满了，",
                Place.Playing or Place.WatchRound => "那里已经开始了，",
                _ => "已经不在那里了，",
            };
            if (offeredPlace is Place.Watch or Place.WatchRound)
                ShowQuestion(invitation, reason + "要去观战吗？", "去观战", "留在这里", asSpectator: true);
            else ShowQuestion(invitation, reason + "要另开一局吗？", "另开一局", "留在这里", () => GoToLobby(game));
        }
    }

    /// <summary>Takes the player to the lobby of a game, unless they must stay for a contest.</summary>
    private static void GoToLobby(SubGameType game)
    {
        if (GameManager.IsNeededInContest) ActivityManager.Instance.ShowWhyPlayerMustStay();
        else SubGameNavigation.GoToLobby(game);
    }

    /// <summary>
    /// Shows a question with two buttons. The question closes when the player's own round begins, or when the inviter joins the player's
    /// lobby.
    /// </summary>
    private static void ShowQuestion(
        SCUserSceneInvite invitation, string question, string yesText, string noText, Action onYes, Action? onNo = null,
        Action? onClosed = null,
        Func<bool>? isOver = null, Action? onCleared = null)
    {
        var box = UIManager.Instance.ShowSecondaryConfirm(
            "", question,
            [new() { BtnTxtInfo = yesText, OnBtnClickAction = onYes }, new() { BtnTxtInfo = noText, OnBtnClickAction = onNo }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, onClosed);
        AutoClose.When(box, () => isOver?.Invoke() == true
            || FormTeamDataManager.Instance is { IsSearching: true } or { IsInGame: true }
            || FormTeamDataManager.Instance.GetPlayerDataByUid(invitation.InviterUid) is not null, onCleared);
    }
}
